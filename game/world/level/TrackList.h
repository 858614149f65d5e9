#pragma once

#include "platform/base/Describe.h"

#include <string>
#include <string_view>
#include <vector>

/// A place to drive in, as the menus list it.
struct TrackData {
    std::string name; // of its scene
    std::string readableName, icon, trackPrefab;
    std::string RoomType; // "Free" for places without a goal
    int maxPlayers = 0;

    static void Describe(Description<TrackData>& track);
};

/// All tracks, in the order of the menus. What isn't there is logged where an index was asked for, and reads as null.
class TrackListData {
public:
    static const std::vector<TrackData>& All();
    static const TrackData* GetDataAt(int index);
    static const TrackData* GetDataOf(std::string_view name); // whatever the case of its letters
};

/// A way to play.
struct ModeData {
    std::string name, readableName, icon;

    static void Describe(Description<ModeData>& mode);
};

class ModeListData {
public:
    static const std::vector<ModeData>& All();
    static const ModeData* GetDataAt(int index);
};
