#pragma once

#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UIInput.h"

/// The scene "Lists" shows a long list and what screens are wired from, to see and to try.
class ListsPage final : public Component {
public:
    Ref<BetterList> list;
    Ref<UIInput> input;
    Ref<UILabel> answer, chosen;

    void UpdateItems(int first);
    void Greet();
    void Explain();
    void ShowChosen(const std::vector<std::string>& places);

    static void Describe(Description<ListsPage>& page);
    void OnStart() override { list->DoFilling(10'000); }
};
