#pragma once

#include "game/core/data/Catalogue.h"

struct GameChoice;

/// A place to drive in, as the menus list it.
struct TrackData {
    static constexpr const char *table = "trackslist", *kind = "TrackData";

    std::string name;         // of its scene; what is stored and sent
    std::string readableName; // the key of a text
    std::string icon;         // its picture
    std::string trackPrefab;  // the template of its button in the menus
    std::string RoomType;     // "Free" for places without a goal
    int maxPlayers = 6;
    bool isSnow = false; // cars hold badly there

    static void Describe(Description<TrackData>& track);
};

class TrackListData : public Catalogue<TrackData> {
public:
    static constexpr const char* FootballArena = "SoccerRizid"; // needs two teams, so nobody gets there by chance

    static std::string GetRandom();           // for a quick game; football only when there is nothing else
    static std::string GetRandomFreeTracks(); // to roam about in
    static std::string GetNextTrack(std::string_view after); // when a room changes places; after the last the first
    static std::string getTrackReadableName(std::string_view scene); // empty when there is none
};

/// A way to play.
struct ModeData {
    static constexpr const char *table = "modesList", *kind = "ModeData";

    std::string name, readableName, icon; // as of a track
    std::string logicType = "time";       // as in GameChoice; who drives freely chooses no difficulty

    std::string track; // where it is played, when there is only one such place

    static void Describe(Description<ModeData>& mode);
};
using ModeListData = Catalogue<ModeData>;

std::string NameOf(const GameChoice& choice); // as the player calls this way to play
