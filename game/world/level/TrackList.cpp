/*
 * Registers the tables of tracks, modes and rules, and answers what menus and rooms ask of them: a
 * random track, the one that follows another, and the words for a way to play. The track functions
 * read the catalogue at each call and hand out strings of their own, so callers hold nothing that
 * points into the table. Readable names are keys: NameOf translates them, while
 * getTrackReadableName returns the bare key.
 */
#include "game/world/level/TrackList.h"

#include "game/core/GameChoice.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/QuickPlay.h"
#include "platform/base/Random.h"

static const RegisterTable<std::vector<TrackData>> registerTracks(TrackData::table);
static const RegisterTable<std::vector<ModeData>> registerModes(ModeData::table);

void TrackData::Describe(Description<TrackData>& track) {
    using T = TrackData;
    track.Fields<&T::name, &T::readableName, &T::icon, &T::trackPrefab, &T::RoomType, &T::maxPlayers, &T::isSnow>();
}

void ModeData::Describe(Description<ModeData>& mode) {
    mode.Fields<&ModeData::name, &ModeData::readableName, &ModeData::icon, &ModeData::logicType, &ModeData::track>();
}

/// One of those that a condition holds for, else of all.
template <class Condition>
static std::string RandomAmong(const std::vector<TrackData>& tracks, const Condition& condition) {
    std::vector<std::string> names;
    for (const TrackData& track : tracks)
        if (condition(track)) names.push_back(track.name);
    // Filled with every track when none fits the condition, so the result is empty only when the
    // table is.
    if (names.empty())
        for (const TrackData& track : tracks) names.push_back(track.name);
    return names.empty() ? "" : names[std::size_t(Random::Below(int(names.size())))];
}

std::string TrackListData::GetRandom() {
    return RandomAmong(All(), [](const TrackData& track) { return track.name != FootballArena; });
}

std::string TrackListData::GetRandomFreeTracks() {
    return RandomAmong(All(),
                       [](const TrackData& track) { return track.RoomType == "Free" && track.name != FootballArena; });
}

std::string TrackListData::GetNextTrack(std::string_view after) {
    const std::vector<TrackData>& tracks = All();
    if (tracks.empty()) return std::string(after);
    const TrackData* const current = GetDataOf(after);
    // The position comes from subtracting addresses, so the record must lie in this same vector.
    // After the last of four tracks this gives (3 + 1) % 4 = 0; without a record it begins at 0
    // too.
    std::size_t next = current ? std::size_t(current - tracks.data() + 1) % tracks.size() : 0;
    // One step is enough to pass the football track. When it is the only one, (0 + 1) % 1 leads
    // back to it.
    if (tracks[next].name == FootballArena) next = (next + 1) % tracks.size();
    return tracks[next].name;
}

std::string TrackListData::getTrackReadableName(std::string_view scene) {
    const TrackData* const track = GetDataOf(scene);
    // The name is compared once more, so a record of another name yields an empty text and not a
    // wrong one.
    return track && track->name == scene ? track->readableName : "";
}

namespace {

struct GameLogicTypeData {
    static constexpr const char *table = "gameLogicTypeList", *kind = "GameLogicTypeData";

    std::string name, readableName; // as in GameChoice; the key of a text

    static void Describe(Description<GameLogicTypeData>& type) {
        type.Fields<&GameLogicTypeData::name, &GameLogicTypeData::readableName>();
    }
};
using GameLogicTypeListData = Catalogue<GameLogicTypeData>;
const RegisterTable<std::vector<GameLogicTypeData>> registerTypes(GameLogicTypeData::table);

} // namespace

std::string NameOf(const GameChoice& choice) {
    const bool isMatch = choice.gameLogicType == "multiplayer"; // whatever was played alone before
    const ModeData* const mode = ModeListData::GetDataOf(choice.gameMode);
    const std::string name = isMatch ? OnlineGame::NameOf(choice.roomType)
                             : mode  ? Translations::Get(mode->readableName)
                                     : "";
    // An empty name, from a missing mode or an empty text, falls through to the name of the rules.
    if (!name.empty()) return name;
    const GameLogicTypeData* const rules = GameLogicTypeListData::GetDataOf(choice.gameLogicType);
    return Translations::Get(rules ? rules->readableName : "Free roam");
}
