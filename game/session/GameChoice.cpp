#include "game/session/GameChoice.h"

#include "game/core/text/Translations.h"
#include "game/world/level/TrackList.h"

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
    if (const ModeData* const mode = isMatch ? nullptr : ModeListData::GetDataOf(choice.gameMode))
        return Translations::Get(mode->readableName);
    const GameLogicTypeData* const rules = GameLogicTypeListData::GetDataOf(choice.gameLogicType);
    return Translations::Get(rules ? rules->readableName : "Free roam");
}
