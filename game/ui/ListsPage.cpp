#include "game/ui/ListsPage.h"

#include "platform/base/Numbers.h"
#include "platform/ui/UILabel.h"

static const Register<ListsPage> registerPage;

void ListsPage::Describe(Description<ListsPage>& page) {
    page.Fields<&ListsPage::list>();
    page.Messages<&ListsPage::UpdateItems>();
}

void ListsPage::UpdateItems(int) {
    list->FillRows([](Object& row, int entry) {
        row.FindChild("Label")->Get<UILabel>()->text = Text("Driver ", entry + 1);
        row.FindChild("Value")->Get<UILabel>()->text = Text(1'000'000 - entry * 97, " XP");
    });
}
