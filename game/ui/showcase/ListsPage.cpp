/*
 * Tries out a list of ten thousand entries and the wiring of inputs and buttons. The list asks for
 * its rows through UpdateItems, and the other messages write what they were given into labels.
 */
#include "game/ui/showcase/ListsPage.h"

static const Register<ListsPage> registerPage;

void ListsPage::Describe(Description<ListsPage>& page) {
    using P = ListsPage;
    page.Fields<&P::list, &P::input, &P::answer, &P::chosen>();
    page.Messages<&P::UpdateItems, &P::Greet, &P::Explain, &P::ShowChosen>();
}

/// "12,345"
static std::string WithCommas(int number) {
    std::string text = std::to_string(number);
    // From the right, so that places still to come don't shift: 1234567 gets a comma at 4, then at
    // 1, and is "1,234,567".
    for (int at = int(text.size()) - 3; at > 0; at -= 3) text.insert(std::size_t(at), ",");
    return text;
}

void ListsPage::UpdateItems(int) {
    list->FillRows([](Object& row, int entry) {
        row.FindChild("Label")->Get<UILabel>()->text = Text("Driver ", WithCommas(entry + 1));
        // The last entry, 9999, still has 30,097 XP.
        row.FindChild("Value")->Get<UILabel>()->text = Text(WithCommas(1'000'000 - entry * 97), " XP");
    });
}

void ListsPage::Greet() {
    answer->object.SetActive(true);
    answer->text = "Hello, " + input->text + "!";
}

void ListsPage::Explain() { answer->text = "All that lists and buttons can do. This line goes after three seconds."; }

void ListsPage::ShowChosen(const std::vector<std::string>& places) {
    chosen->text = "You may be sent to";
    // Compares addresses and not texts, so a later place with the first one's name still gets a
    // comma.
    for (const std::string& place : places) chosen->text += (&place == &places.front() ? ": " : ", ") + place;
}
