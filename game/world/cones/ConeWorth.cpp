#include "game/world/cones/ConeWorth.h"

#include "game/core/text/LocalizeContainer.h"
#include "game/session/GameManager.h"
#include "game/world/cones/ItemsDesc.h"

static const Register<ConeWorth> registerConeWorth;

void ConeWorth::OnEnable() {
    const ItemsDesc::allItems* const cone = ItemsDesc::getItem(item);
    const bool isRace = GameManager::choice.gameLogicType == "race"; // which has no cones
    for (const char* const count : {"Taken", "TakenText"})
        if (Object* const shown = object.Parent()->FindChild(count)) shown->SetActive(!isRace);
    if (!cone || isRace || GameManager::choice.gameMode == "Vantrel") return;
    LocalizeContainer& text = *object.Get<LocalizeContainer>();
    text.key.key = Text("_s", cone->itemkeyValue + 1, "s_ _tseconds a conet_");
    text.SwitchLanguage();
}
