/*
 * Lists other games with icon, texts and a link to open or share. The page loads the games and
 * their icons once, at the start, and the list then asks for its rows through UpdateItems, where
 * each row is filled from the entry's game and icon.
 */
#include "game/ui/menus/MoreGamesPage.h"

#include "game/core/text/Translations.h"
#include "game/ui/menus/Contact.h"

static const Register<MoreGamesButton> registerButton;
static const Register<MoreGamesPage> registerPage;
static const Register<MoreGamesRow> registerRow;

void MoreGamesPage::Describe(Description<MoreGamesPage>& page) {
    page.Fields<&MoreGamesPage::list>();
    page.Messages<&MoreGamesPage::UpdateItems>();
}

static TexturePtr IconOf(const MoreGames::Game& game) {
    // A file that can't be loaded yields a null picture instead of ending the whole page, and Show
    // then hides the icon.
    try {
        return std::make_shared<Texture>(Image::Load(game.IconFile()));
    } catch (const std::exception&) { // it has none
        return nullptr;
    }
}

void MoreGamesPage::OnStart() {
    games = MoreGames::Known();
    // One icon is added for each game, null ones included, so that both lists share their indices.
    // They must be complete before the list is filled, as UpdateItems reads both by entry.
    std::ranges::transform(games.data, std::back_inserter(icons), IconOf);
    list->DoFilling(int(games.data.size()));
}

void MoreGamesPage::UpdateItems(int) {
    list->FillRows([this](Object& row, int entry) {
        row.Get<MoreGamesRow>()->Show(games.data[std::size_t(entry)], icons[std::size_t(entry)]);
    });
}

void MoreGamesRow::Describe(Description<MoreGamesRow>& row) {
    row.Fields<&MoreGamesRow::icon, &MoreGamesRow::title, &MoreGamesRow::description, &MoreGamesRow::share>();
    row.Messages<&MoreGamesRow::OnClick, &MoreGamesRow::Share>();
}

void MoreGamesRow::Show(const MoreGames::Game& game, const TexturePtr& picture) {
    // Without an Arabic title the row stays English as a whole, the description included.
    const bool isArabic = Translations::CurrentLanguage() == LanguageCode::AR && !game.ar_title.empty();
    // Only the exact text "false" holds a game back; an empty value counts as released.
    const bool isReleased = game.is_released != "false";
    icon->object.SetActive(bool(picture));
    icon->texture = picture;
    // The name is kept before "Coming soon" is added to the title, so an invitation contains the
    // bare name.
    title->text = name = isArabic ? game.ar_title : game.eng_title;
    if (!isReleased) title->text += " · " + Translations::Get("Coming soon");
    description->text = isArabic ? game.ar_description : game.eng_description;
    // A game still to come gets no link, even if its data has one, and so no share button.
    link = isReleased ? game.link : "";
    share->SetActive(!link.empty());
}

void MoreGamesRow::OnClick() { OpenOutside(link); }

void MoreGamesRow::Share() { CopyInvitation(Translations::Get("Hey ... Play") + ' ' + name, link); }
