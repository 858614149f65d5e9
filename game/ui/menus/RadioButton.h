#pragma once

#include "platform/scene/Component.h"

/// Switches the scene's music as RadioChanger does, and shows its icon.
class RadioButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<RadioButton>& button) { button.Messages<&RadioButton::OnClick>(); }
    void OnFrame() override;
};
