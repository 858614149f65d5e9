#pragma once

#include "game/core/data/Catalogue.h"

/// A place to drive in, as the menus list it.
struct TrackData {
    static constexpr const char *table = "trackslist", *kind = "TrackData";

    std::string name; // of its scene
    std::string readableName, icon, trackPrefab;
    std::string RoomType; // "Free" for places without a goal
    int maxPlayers = 0;

    static void Describe(Description<TrackData>& track);
};
using TrackListData = Catalogue<TrackData>;

/// A way to play.
struct ModeData {
    static constexpr const char *table = "modesList", *kind = "ModeData";

    std::string name, readableName, icon;

    static void Describe(Description<ModeData>& mode);
};
using ModeListData = Catalogue<ModeData>;
