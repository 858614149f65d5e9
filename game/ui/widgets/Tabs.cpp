/*
 * Lets the player choose one of several pages, in two ways. A clicked Tab sends itself in an
 * "Activate" message to its parent, where TabSelect closes the other tabs beneath it and opens
 * that one. TabButtonsGroup instead knows its buttons by their position among its children, and
 * raises onIndexChanged with the new position.
 */
#include "game/ui/widgets/Tabs.h"

#include "game/ui/widgets/Fades.h"
#include "platform/ui/UIControls.h"

static const Register<Tab> registerTab;
static const Register<TabSelect> registerTabs;
static const Register<TabButtonsGroup> registerGroup;

void Tab::Describe(Description<Tab>& tab) {
    tab.Fields<&Tab::activateOnStart, &Tab::activateObjects>();
    tab.Messages<&Tab::OnClick>();
}

void Tab::OnEnable() {
    if (activateOnStart) OnClick();
}

void Tab::OnClick() {
    if (object.Parent()) object.Parent()->Send("Activate", this, Object::Receiver::Required);
}

void Tab::Show(bool open) {
    UIPlate::ShowChosen(object, open);
    for (const Ref<Object>& part : activateObjects) FadeInOutWidgets::showHideGO(part.Get(), open, 0.16f);
}

void TabSelect::Describe(Description<TabSelect>& tabs) { tabs.Messages<&TabSelect::Activate>(); }

void TabSelect::Activate(Tab* newOne) {
    chosen = newOne;
    for (Tab* tab : object.GetAllInChildren<Tab>())
        if (tab != newOne) tab->Show(false);
    if (newOne) newOne->Show(true); // last, for pages may share objects
}

void TabButtonsGroup::Describe(Description<TabButtonsGroup>& tabs) {
    tabs.Fields<&TabButtonsGroup::StartIndex>();
    tabs.Messages<&TabButtonsGroup::ChooseTab>();
}

void TabButtonsGroup::OnStart() {
    for (const Object* button : object.Children()) button->Get<UIButton>()->message = "ChooseTab";
    // SetIndex ignores an index that is already set, so it goes back to -1 first. An earlier
    // choice of 2 is thus applied and raised again here, in place of StartIndex.
    const int first = std::exchange(index, -1); // somebody may have chosen already
    SetIndex(first < 0 ? StartIndex : first);
}

void TabButtonsGroup::ChooseTab() { SetIndex(PressedAmong(object)); }

void TabButtonsGroup::SetIndex(int newIndex) {
    // The index is already the new one when listeners hear of it, and a listener that sets the
    // same one again ends here.
    if (std::exchange(index, newIndex) == newIndex) return;
    for (int i = 0; i < int(object.Children().size()); ++i)
        UIPlate::ShowChosen(*object.Children()[std::size_t(i)], i == index);
    onIndexChanged.Raise(index);
}

int PressedAmong(const Object& buttons) {
    const auto& all = buttons.Children();
    // A sender that isn't a direct child gives the number of children, one past the last index.
    return int(std::ranges::find(all, &UIControl::Sender()->object) - all.begin());
}
