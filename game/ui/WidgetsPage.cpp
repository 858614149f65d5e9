/*
 * Switches between the pages of a sample screen, marks the chosen plate among its neighbours, and
 * translates the labels and input hints below it in place. The tabs reach ShowPage by name, and
 * the language buttons reach SetLanguage, which keeps the first text of each id as the key for
 * later translations.
 */
#include "game/ui/WidgetsPage.h"

#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIInput.h"

static const Register<WidgetsPage> registerPage;

void WidgetsPage::Describe(Description<WidgetsPage>& page) {
    using P = WidgetsPage;
    page.Messages<&P::ShowControls, &P::ShowLists, &P::ShowDriving, &P::ShowStick, &P::Choose, &P::English, &P::Arabic,
                  &P::Spanish, &P::OpenDialog, &P::CloseDialog>();
}

/// White is the chosen one.
static void Mark(const Object& chosen) {
    // Plates are compared by address, so of all children of the same parent just this one is
    // marked, and the mark of the one before goes.
    for (const Object* plate : chosen.Parent()->Children()) UIPlate::ShowChosen(*plate, plate == &chosen);
}

void WidgetsPage::Choose() {
    if (const Object* chosen = UICamera::Selected()) Mark(*chosen);
}

void WidgetsPage::ShowPage(const std::string& name) {
    for (const char* page : {"Controls", "Lists", "Driving"})
        object.FindChild(std::string(page) + "Page")->SetActive(name == page);
    for (const char* elsewhere : {"Languages", "Continue"}) object.FindChild(elsewhere)->SetActive(name != "Driving");
    Mark(*object.FindChild("Tabs/" + name));
}

void WidgetsPage::SetLanguage(LanguageCode language) {
    Translations::SwitchLanguageTo(language);
    const auto translate = [&](std::uint64_t id, std::string& text) {
        // try_emplace stores a text only when its id is new, so going from Arabic to Spanish looks
        // up the stored text again and not the Arabic one.
        text = Translations::Get(english.try_emplace(id, text).first->second);
    };
    for (UILabel* label : object.GetAllInChildren<UILabel>()) translate(label->Id(), label->text);
    for (UIInput* input : object.GetAllInChildren<UIInput>()) translate(input->Id(), input->hint);
}

void WidgetsPage::ShowStick(const Vector2& position) {
    // Rounds instead of cutting off: 0.996 shows as 100 and -0.256 as -26.
    const auto percent = [](float way) { return int(std::round(way * 100)); };
    const Object& stick = UIControl::Sender()->object;
    stick.FindChild("Value")->Get<UILabel>()->text = Text(percent(position.x), ", ", percent(position.y), " %");
}

void WidgetsPage::OpenDialog() { object.FindChild("Dialog")->SetActive(true); }
void WidgetsPage::CloseDialog() { object.FindChild("Dialog")->SetActive(false); }
