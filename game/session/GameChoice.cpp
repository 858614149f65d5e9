#include "game/session/GameChoice.h"

#include "game/core/text/Translations.h"
#include "game/world/level/TrackList.h"

std::string NameOf(const GameChoice& choice) {
    if (choice.gameLogicType == "multiplayer") return Translations::Get("Multiplayer");
    const std::vector<ModeData>& modes = ModeListData::All();
    auto mode = std::ranges::find(modes, choice.gameMode, &ModeData::name);
    if (mode == modes.end()) mode = std::ranges::find(modes, choice.gameLogicType, &ModeData::logicType);
    return Translations::Get(mode == modes.end() ? "Free roam" : mode->readableName);
}
