#include "game/session/actions/GameSessionUtil.h"

#include "game/core/DataCompressor.h"
#include "game/core/text/Translations.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Debug.h"

std::string GameSessionUtil::SecondsToTimeString(float seconds) {
    const int whole = TruncateToInt(seconds);
    return Text(whole / 60, ":", whole % 60);
}

std::string GameSessionUtil::Padded(std::string time) {
    const std::size_t colon = time.find(':');
    return colon + 2 == time.size() ? time.insert(colon + 1, 1, '0') : time;
}

std::string GameSessionUtil::toTimeString(float seconds) {
    return (seconds <= 5 ? "[FF0000]" : "[FFFFFF]") + SecondsToTimeString(seconds);
}

std::string GameSessionUtil::NameOf(const GameChoice& choice) {
    if (choice.gameLogicType == "multiplayer") return Translations::Get("Multiplayer");
    const std::vector<ModeData>& modes = ModeListData::All();
    auto mode = std::ranges::find(modes, choice.gameMode, &ModeData::name);
    if (mode == modes.end()) mode = std::ranges::find(modes, choice.gameLogicType, &ModeData::logicType);
    return Translations::Get(mode == modes.end() ? "Free roam" : mode->readableName);
}
