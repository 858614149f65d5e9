#include "game/world/level/TrackList.h"

#include "platform/base/Table.h"

#include <strings.h>

void TrackData::Describe(Description<TrackData>& track) {
    using T = TrackData;
    track.Fields<&T::name, &T::readableName, &T::icon, &T::trackPrefab, &T::RoomType, &T::maxPlayers>();
}

void ModeData::Describe(Description<ModeData>& mode) {
    mode.Fields<&ModeData::name, &ModeData::readableName, &ModeData::icon>();
}

template <class Data>
static const Data* At(const std::vector<Data>& all, int index, std::string_view kind) {
    if (index >= 0 && index < static_cast<int>(all.size())) return &all[static_cast<std::size_t>(index)];
    Debug::LogError(kind, index < 0 ? " index less than 0" : " index is out of range");
    return nullptr;
}

const std::vector<TrackData>& TrackListData::All() { return Table<std::vector<TrackData>>("trackslist"); }
const TrackData* TrackListData::GetDataAt(int index) { return At(All(), index, "TrackData"); }

const TrackData* TrackListData::GetDataOf(std::string_view name) {
    for (const TrackData& track : All())
        if (track.name.size() == name.size() && strncasecmp(track.name.data(), name.data(), name.size()) == 0)
            return &track;
    return nullptr;
}

const std::vector<ModeData>& ModeListData::All() { return Table<std::vector<ModeData>>("modesList"); }
const ModeData* ModeListData::GetDataAt(int index) { return At(All(), index, "ModeData"); }
