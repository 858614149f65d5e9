#pragma once

#include "game/framework/ui/ChosenChild.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UIWidget.h"

namespace framework {

using ::TabButtonsGroup;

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
