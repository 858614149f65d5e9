#pragma once

#include <vector>

/// A cone that somebody took in a match.
struct RizidOnlineConeCollect {
    bool CollectedByMe = false;
    int PlayerCount = 0; // in the room at that time

    float GetRank() const { return CollectedByMe ? 100.0f : 0.0f; }
};

/// How a player did among others: his share of the cones.
struct RizidOnlineMatch {
    std::vector<RizidOnlineConeCollect> PlayConeCollected;

    /// 0 to 100; 50 as long as no cone was taken.
    float GetRank() const {
        if (PlayConeCollected.empty()) return 50;
        float sum = 0;
        for (const RizidOnlineConeCollect& cone : PlayConeCollected) sum += cone.GetRank();
        return sum / static_cast<float>(PlayConeCollected.size());
    }
};
