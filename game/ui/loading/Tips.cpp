#include "game/ui/loading/Tips.h"

#include "game/core/ApplicationConfig.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UILabel.h"

static const Register<Tips> registerTips;

void Tips::Describe(Description<Tips>& component) { component.Fields<&Tips::tips>(); }

void Tips::OnEnable() {
    if (!ApplicationConfig::ShowInGameHelp()) return object.SetActive(false);
    const int next = Preferences::Get("currentTip", -1) + 1;
    const int current = next >= 0 && next < int(tips.size()) ? next : 0;
    Preferences::Set("currentTip", current);
    for (int i = 0; i < int(tips.size()); ++i) tips[std::size_t(i)]->object.SetActive(i == current);
}
