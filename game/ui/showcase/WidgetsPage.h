#pragma once

#include "game/ui/widgets/RecycledList.h"

/// The scene "Widgets" shows every part of the interface, to see and to try in three languages. This one fills its long
/// list and writes where a touch stick stands; all else is wired in the scene.
class WidgetsPage final : public Component {
public:
    Ref<BetterList> list;

    void UpdateItems(int first);
    void ShowStick(const Vector2& position); // of the one that was moved

    static void Describe(Description<WidgetsPage>& page);
    void OnStart() override { list->DoFilling(10'000); }
};
