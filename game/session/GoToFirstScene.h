#pragma once

#include "platform/scene/Component.h"

/// The way out of a level, back to the garage.
class GoToFirstScene : public Component {
public:
    static void Leave();

    void OnPress(bool isPressed);

    static void Describe(Description<GoToFirstScene>& button) { button.Messages<&GoToFirstScene::OnPress>(); }
};
