#pragma once

#include "platform/scene/Component.h"

/// The scene "Widgets" shows every part of the interface, to see and to try in three languages. This one writes where a
/// touch stick stands; all else is wired in the scene.
class WidgetsPage final : public Component {
public:
    void ShowStick(const Vector2& position); // of the one that was moved

    static void Describe(Description<WidgetsPage>& page) { page.Messages<&WidgetsPage::ShowStick>(); }
};
