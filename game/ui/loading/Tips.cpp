/*
 * Each time the object is enabled, the next tip is shown and its index is saved in Preferences, so
 * the sequence goes on after a restart. Tips about cones are dropped unless the coming game uses
 * them.
 */
#include "game/ui/loading/Tips.h"

#include "game/core/ApplicationConfig.h"
#include "game/session/GameManager.h"
#include "game/ui/widgets/Fades.h"
#include "platform/device/Preferences.h"

static const Register<Tips> registerTips;

static bool AreConesAhead() {
    const GameChoice& game = GameManager::choice;
    return game.gameLogicType == "time" || (game.gameLogicType == "multiplayer" && game.roomType.empty());
}

void Tips::OnEnable() {
    if (!ApplicationConfig::Instance().showInGameHelp) return object.SetActive(false);
    CycleImages& tips = *object.Get<CycleImages>();
    // The filter below erases from allImages itself, so the complete list is copied once and put
    // back each time. Without that, a cone tip dropped for one game would be missing in later
    // ones.
    if (all.empty()) all = tips.allImages;
    tips.allImages = all;
    for (const Ref<Object>& tip : aboutCones) {
        tip->SetActive(false);
        if (!AreConesAhead()) std::erase(tips.allImages, tip);
    }
    tips.imageIndex = Preferences::Get("currentTip", -1);
    tips.NextImage();
    Preferences::Set("currentTip", tips.imageIndex);
}
