#pragma once

#include "game/ui/widgets/RecycledList.h"

/// The scene "Widgets" shows every part of the interface, to see and to try in three languages. This one writes where a
/// touch stick stands; all else is wired in the scene.
class WidgetsPage final : public Component {
public:
    void ShowStick(const Vector2& position); // of the one that was moved

    static void Describe(Description<WidgetsPage>& page) { page.Messages<&WidgetsPage::ShowStick>(); }
};

/// Fills its list with ten thousand drivers.
class ManyDrivers final : public Component {
public:
    Ref<BetterList> list;

    void UpdateItems(int first);

    static void Describe(Description<ManyDrivers>& drivers);
    void OnStart() override { list->DoFilling(10'000); }
};
