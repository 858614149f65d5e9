/*
 * Passes a click on to the shared radio and mirrors its icon; without a radio neither does
 * anything.
 */
#include "game/ui/menus/RadioButton.h"

#include "game/core/audio/Radio.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/ui/UITexture.h"

static const Register<RadioButton> registerRadioButton;

void RadioButton::OnClick() {
    if (!RadioChanger::instance) return;
    // Comes before Says(), so that the label tells the new state.
    RadioChanger::instance->OnClick();
    Dialogs::ShowCustomLabelMessage(RadioChanger::instance->Says(), ColorNamed("plate"), 1.5f);
}

void RadioButton::OnFrame() {
    if (RadioChanger::instance) object.FindChild("Icon")->Get<UITexture>()->picture = RadioChanger::instance->Icon();
}
