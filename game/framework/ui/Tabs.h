#pragma once

#include "game/framework/ui/ChosenChild.h"
#include "platform/scene/Event.h"
#include "platform/ui/UIControls.h"

namespace framework {

/// A bar of buttons of which one is chosen: its plate is white, and it does nothing. Who shows the pages listens:
///
///     tabs->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
///
/// in OnCreate, so as to hear of the first one as well.
class TabButtonsGroup final : public ChosenChild<UIButton> {
public:
    int StartIndex = 0;
    Event<int> onIndexChanged;

    void ChooseTab(); // the button that tells this

    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<TabButtonsGroup>& tabs);

protected:
    void IndexChanged() override;

private:
    void UpdateButtons();

    std::size_t buttonCount = 0;
};

/// Shows the child at its index and hides the others.
class TabPagesGroup final : public ChosenChild<UIArea> {
public:
    float AlphaSpeed = 0; // of the change from one to the next, a second of game time; 0: at once

    Object* CurrentPage() const; // none when the index is outside

    void OnStart() override;

    static void Describe(Description<TabPagesGroup>& pages);

protected:
    void IndexChanged() override;

private:
    void UpdatePages();
    Routine CrossFade();

    int lastIndex = -1;
};

} // namespace framework
