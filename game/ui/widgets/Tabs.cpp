#include "game/ui/widgets/Tabs.h"

#include "platform/ui/UIPlate.h"

static const Register<Tab> registerTab;
static const Register<TabSelect> registerTabs;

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
    for (const Ref<Object>& part : activateObjects)
        if (part) part->SetActive(open);
}

void TabSelect::Describe(Description<TabSelect>& tabs) { tabs.Messages<&TabSelect::Activate>(); }

void TabSelect::Activate(Tab* newOne) {
    chosen = newOne;
    for (Tab* tab : object.GetAllInChildren<Tab>())
        if (tab != newOne) tab->Show(false);
    if (newOne) newOne->Show(true); // last, for pages may share objects
}
