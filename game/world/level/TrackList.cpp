#include "game/world/level/TrackList.h"

static const RegisterTable<std::vector<TrackData>> registerTracks(TrackData::table);
static const RegisterTable<std::vector<ModeData>> registerModes(ModeData::table);

void TrackData::Describe(Description<TrackData>& track) {
    using T = TrackData;
    track.Fields<&T::name, &T::readableName, &T::icon, &T::trackPrefab, &T::RoomType, &T::maxPlayers>();
}

void ModeData::Describe(Description<ModeData>& mode) {
    mode.Fields<&ModeData::name, &ModeData::readableName, &ModeData::icon>();
}
