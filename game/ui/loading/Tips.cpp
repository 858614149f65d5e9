#include "game/ui/loading/Tips.h"

#include "game/core/ApplicationConfig.h"
#include "game/ui/widgets/Fades.h"
#include "platform/device/Preferences.h"

static const Register<Tips> registerTips;

void Tips::OnEnable() {
    if (!ApplicationConfig::ShowInGameHelp()) return object.SetActive(false);
    CycleImages& tips = *object.Get<CycleImages>();
    tips.imageIndex = Preferences::Get("currentTip", -1);
    tips.NextImage();
    Preferences::Set("currentTip", tips.imageIndex);
}
