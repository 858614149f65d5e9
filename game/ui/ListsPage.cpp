/*
 * Fills the rows of a long list with made-up drivers on demand, and answers the page's buttons
 * with a line of text.
 */
#include "game/ui/ListsPage.h"

static const Register<ListsPage> registerPage;

void ListsPage::Describe(Description<ListsPage>& page) {
    using P = ListsPage;
    page.Fields<&P::list, &P::input, &P::answer>();
    page.Messages<&P::UpdateItems, &P::Greet, &P::Explain>();
}

void ListsPage::UpdateItems(int) {
    list->FillRows([](Object& row, int entry) {
        row.FindChild("Label")->Get<UILabel>()->text = Text("Driver ", entry + 1);
        // Entries count from 0: the first shows 1000000 XP, entry 100 shows 990300, and the last
        // of 10000 still 30097.
        row.FindChild("Value")->Get<UILabel>()->text = Text(1'000'000 - entry * 97, " XP");
    });
}

void ListsPage::Greet() {
    answer->object.SetActive(true);
    answer->text = "Hello, " + input->text + "!";
}

void ListsPage::Explain() { answer->text = "All that lists and buttons can do. This line goes after three seconds."; }
