#include "game/community/boards/Competitions.h"
#include "game/core/text/Translations.h"
#include "game/garage/economy/Wallet.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"
#include "tests/support/OpenGarage.h"
#include "tests/support/RunningServices.h"

namespace {

/// A button or text of a page, and where it lies on the screen.
struct Part {
    const Object* object;
    Rect place; // pixels
};

/// Those that don't move with a list.
template <class Widget>
std::vector<Part> PartsOf(const Object& page) {
    std::vector<Part> parts;
    for (const Widget* const widget : page.GetAllInChildren<Widget>(Object::Include::OnlyActive)) {
        const Object& object = widget->object;
        const UICamera* const camera = UICamera::Of(object);
        if (!camera || camera->window || !widget->IsEnabled()) continue;
        const Rect box = widget->Box();
        const Vector2 low = camera->ToScreen(object.ToWorld({box.low.x, box.low.y, 0}));
        parts.push_back({&object, {low, camera->ToScreen(object.ToWorld({box.high.x, box.high.y, 0}))}});
    }
    return parts;
}

bool IsWithin(const Object* part, const Object* whole) {
    while (part && part != whole) part = part->Parent();
    return part;
}

bool Overlap(const Part& a, const Part& b) {
    constexpr float slack = 3; // pixels
    const bool belong = IsWithin(a.object, b.object) || IsWithin(b.object, a.object);
    return !belong && std::min(a.place.high.x, b.place.high.x) > std::max(a.place.low.x, b.place.low.x) + slack &&
           std::min(a.place.high.y, b.place.high.y) > std::max(a.place.low.y, b.place.low.y) + slack;
}

void ExpectRoom(const Object& page) {
    for (const UILabel* const label : page.GetAllInChildren<UILabel>(Object::Include::OnlyActive)) {
        CAPTURE(label->text);
        CHECK_FALSE(label->Block().isCut);
        CHECK_FALSE(label->Block().breaksWords);
    }
    std::vector<Part> buttons = PartsOf<UITouch>(page), texts = PartsOf<UILabel>(page);
    std::erase_if(buttons, [](const Part& part) { return !part.object->Get<UITouch>()->takesFocus; });
    std::erase_if(texts, [](const Part& part) { return part.object->Get<UILabel>()->text.empty(); });
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        const Part& button = buttons[i];
        CAPTURE(button.object->Path());
        const Rect& place = button.place;
        CHECK((place.low.x >= 0 && place.low.y >= 0 && place.high.x <= UICamera::screenSize.x &&
               place.high.y <= UICamera::screenSize.y));
        std::vector<Part> others = texts;
        others.insert(others.end(), buttons.begin(), buttons.begin() + std::ptrdiff_t(i));
        for (const Part& other : others) {
            CAPTURE(other.object->Path());
            CHECK_FALSE(Overlap(button, other));
        }
    }
}

} // namespace

TEST_CASE("the pages have room for all languages on all screens, and nothing lies on a button") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    OpenGarage(ann);
    for (const Stored<int>& riches : {Wallet::money, Wallet::stars}) riches = 1'000'000;

    for (const char* const name : {"ProfilePage",
                                   "FriendsProfile",
                                   "Achievements",
                                   "stats_gui",
                                   "best_results",
                                   "BadgesGUI",
                                   "ProfileCarsGui",
                                   "ProfileRewardsGui",
                                   "ProfileFilmsGui",
                                   "PlateShop",
                                   "UI Root (2D)(Number plates)",
                                   "BuyAvatar",
                                   "FlagPage",
                                   "BuyNos",
                                   "BuySmoke",
                                   "BuyEffect",
                                   "CarInfo",
                                   "garage/Garages",
                                   "VideoCars",
                                   "Bundles",
                                   "garage/DirectorGarage",
                                   "replay/ReplayHistory",
                                   "AboutPage",
                                   "Credit",
                                   "PrivacyPolicy",
                                   "Support",
                                   "DedarOvurBoard",
                                   "CompetitionBoard",
                                   "select_mode_gui",
                                   "select_track_gui",
                                   "select_difficulty_gui",
                                   "online_multiplayer_menu",
                                   "online_rooms",
                                   "online_servers",
                                   "online_CreateGame",
                                   "settings/Wheel",
                                   "AdminPanel",
                                   "UI Root (2D)(settings)",
                                   "gifts/Window",
                                   "inbox/Inbox",
                                   "clubs/Clubs"})
        for (const LanguageCode language : {LanguageCode::EN, LanguageCode::AR, LanguageCode::ES})
            for (const Vector2& size :
                 {Vector2(960, 720), Vector2(1280, 720), Vector2(1680, 720), Vector2(720, 1280)}) {
                const std::string where = Text(name, " in ", NameOf(language), " on ", size.x, 'x', size.y);
                CAPTURE(where);
                UICamera::screenSize = size;
                Translations::SwitchLanguageTo(language);
                const Ref<Object> page = GuiManager::PushGui(std::string(name));
                REQUIRE(page);
                ann.game.Run(30); // it comes softly
                ExpectRoom(*page);
                for (Tab* const tab : page->GetAllInChildren<Tab>(Object::Include::OnlyActive)) {
                    CAPTURE(tab->object.name);
                    tab->object.Send("OnClick");
                    ann.game.Run(30);
                    ExpectRoom(*page);
                }
                page->DestroyNow();
                GuiManager::ClearGui();
            }
    UICamera::screenSize = {1280, 720};
    UIArea::rightToLeft = false;
    ann.ExpectErrors(); // the services know nothing of her yet
}
