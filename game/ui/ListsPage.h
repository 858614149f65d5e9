#pragma once

#include "game/ui/widgets/RecycledList.h"

/// The scene "Lists" shows a long list and the buttons and fields that screens are wired from, to see and to try.
class ListsPage final : public Component {
public:
    Ref<BetterList> list;

    void UpdateItems(int first);

    static void Describe(Description<ListsPage>& page);
    void OnStart() override { list->DoFilling(10'000); }
};
