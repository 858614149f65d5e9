#pragma once

#include "platform/scene/Object.h"

class NetworkRigidbody;

/// The cars on a slope of loose sand. It holds back those that drive up, the less the farther they have come, and flies
/// about them.
class LooseSand {
public:
    struct Slope {
        Vector3 foot, up; // where it begins, and the way to its top
        float drag = 0;   // added to a car's at its foot
        float range = 1;  // metres from there to where it lets go
    };
    /// In each step, for all cars; `isThere` tells which places lie on the slope.
    void Hold(const Slope& slope, const std::function<bool(const Vector3&)>& isThere);

private:
    void Hold(NetworkRigidbody& car, const Slope& slope);
    void LetGo(const NetworkRigidbody& car); // also of one that wasn't there

    struct Held {
        Ref<NetworkRigidbody> car;
        Ref<Object> dust;
    };
    std::vector<Held> held;
};

/// A car with it climbs dunes better than others, or worse: these values count for it instead of the sand's own.
class DuneClimb : public Component {
public:
    float DunesDrag = 1, dunesPowerRange = 200;

    static void Describe(Description<DuneClimb>& car) {
        car.Fields<&DuneClimb::DunesDrag, &DuneClimb::dunesPowerRange>();
    }
};

/// A dune to play on, inside the BoxCollider on its object, whose forward leads up. Its sand is as loose as that of the
/// great ones, and the player reads how long he has been there; but it has neither start nor end.
class DunesTrigger : public Component {
public:
    float DunesDrag = 2, dunesPowerRange = 200;

    static void Describe(Description<DunesTrigger>& dune);
    void OnFrame() override;
    void OnPhysicsStep() override;

private:
    LooseSand sand;
    float entered = -1; // by the player, on the session's clock
    std::string shown;  // how long he has been there
};
