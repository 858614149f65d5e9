#include "game/ui/widgets/Panels.h"
#include "game/ui/widgets/ScreenshotFader.h"
#include "game/ui/widgets/Tabs.h"
#include "game/ui/widgets/Themes.h"

#include "game/core/text/Translations.h"
#include "platform/animation/Animation.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

Object& AddArea(std::string name, Object& parent, Vector2 size = {100, 100}) {
    Object& object = Object::Create(std::move(name), &parent);
    object.Add<UIArea>().size = size;
    return object;
}

/// A page whose time stands still, as in a paused game.
struct PausedPage {
    PausedPage() {
        time.Set(0);
        screen.game.Run();
    }
    void Wait(float seconds) { screen.game.Run(int(std::lround(seconds / Time::PhysicsStep))); }

    TestScreen screen;
    TimeScale time;
    Object& page = *Object::Spawn("ui/Page");
};

class IndexListener final : public Component {
public:
    std::vector<int> heard;
    void Hear(int index) { heard.push_back(index); }
};

} // namespace

TEST_CASE("panels of all kinds come and go while the game is paused") {
    struct Case {
        const char* name;
        HUDAnimController& (*add)(Object&);
    };
    const Case cases[] = {
        {"fades", [](Object& object) -> HUDAnimController& { return object.Add<ActiveHUDController>(); }},
        {"slides", [](Object& object) -> HUDAnimController& { return object.Add<MetroPanelHUD>(); }},
        {"its children slide",
         [](Object& object) -> HUDAnimController& {
             AnimatedPanelHUD& panel = object.Add<AnimatedPanelHUD>();
             panel.children = {&AddArea("First", object), &AddArea("Second", object)};
             return panel;
         }},
        {"plays a clip",
         [](Object& object) -> HUDAnimController& {
             AnimationClip clip;
             clip.name = "show";
             clip.length = 0.4f;
             object.Add<Animation>().clips = {clip};
             AnimatedActiveHUDController& panel = object.Add<AnimatedActiveHUDController>();
             panel.showAnimation = "show";
             return panel;
         }},
    };
    PausedPage paused;
    for (const Case& now : cases) {
        CAPTURE(now.name);
        Object& object = AddArea(now.name, paused.page);
        object.SetActive(false);
        HUDAnimController& panel = now.add(object);
        const auto isInPlace = [&] {
            const UIPanel* const fade = object.Get<UIPanel>();
            bool isThere = object.Get<UIArea>()->offset.Length() < 0.01f && (!fade || fade->alpha == 1);
            for (const Object* child : object.Children()) isThere &= child->Get<UIArea>()->offset.Length() < 0.01f;
            return isThere;
        };
        for (int round = 0; round < 2; ++round) {
            object.SetActive(true); // whoever does it
            CHECK(panel.IsVisible());
            paused.Wait(0.3f);
            CHECK(isInPlace());
            panel.SetVisible(false);
            CHECK(!panel.IsVisible());
            paused.Wait(0.1f);
            CHECK(object.IsActive());
            paused.Wait(0.2f);
            CHECK(!object.IsActive());
            CHECK(isInPlace());
        }
        panel.SetVisible(true);
        paused.page.SetActive(false);
        panel.SetVisible(false); // nobody sees it go
        paused.page.SetActive(true);
        CHECK(!object.IsActive());
    }
}

TEST_CASE("a panel slides in from its edge") {
    PausedPage paused;
    for (const auto& [edge, outside] : {std::pair(EntryPosition::Up, Vector2(0, 720)),
                                        {EntryPosition::Right, {1280, 0}},
                                        {EntryPosition::Down, {0, -720}},
                                        {EntryPosition::Left, {-1280, 0}}}) {
        Object& object = AddArea("Panel", paused.page);
        object.SetActive(false);
        object.Add<MetroPanelHUD>().entryPosition = edge;
        object.SetActive(true);
        CHECK(object.Get<UIArea>()->offset == outside);
    }
}

TEST_CASE("a text at an edge comes out when it is new or clicked on, and goes by itself") {
    PausedPage paused;
    Object& object = AddArea("Tip", paused.page, {200, 40});
    ActiveText& tab = object.Add<ActiveText>();
    tab.text = Object::Create("Text", &object).Add<UILabel>();
    tab.arrow = Object::Create("Arrow", &object);
    tab.visibleDuration = 2;
    tab.SetText("Faster!");
    paused.Wait(1.9f);
    CHECK(object.Get<UIArea>()->offset == Vector2());
    CHECK(tab.arrow->LocalRotation().ToEuler().z == doctest::Approx(180));
    paused.Wait(0.5f);
    CHECK(!tab.IsVisible());
    CHECK(object.Get<UIArea>()->offset.y == doctest::Approx(24)); // 60 % of its height
    CHECK(tab.arrow->LocalRotation().ToEuler().z == doctest::Approx(0));
    object.Send("OnClick");
    CHECK(tab.IsVisible());
    tab.SetText("");
    CHECK(!object.IsActive());
}

TEST_CASE("pages fade into one another") {
    TestScreen screen;
    Object& tabs = Object::Create("Tabs");
    tabs.Add<TabSelect>();
    Object& pages = *Object::Spawn("ui/Page");
    std::vector<Object*> page;
    for (const char* name : {"First", "Second"}) {
        page.push_back(&Object::Create(name, &pages));
        Object::Create(name, &tabs).Add<Tab>().activateObjects = {page.back()};
    }
    const auto open = [&](std::size_t number, int frames) {
        tabs.Children()[number]->Send("OnClick");
        screen.game.Run(frames);
    };
    open(0, 20);
    CHECK(page[0]->IsActive());
    CHECK_FALSE(page[1]->IsActive());
    open(1, 4);
    CHECK(page[0]->Get<UIPanel>()->alpha + page[1]->Get<UIPanel>()->alpha == doctest::Approx(1));
    open(0, 20); // back before it was there
    CHECK(page[0]->Get<UIPanel>()->alpha == 1);
    CHECK_FALSE(page[1]->IsActive());
}

TEST_CASE("of a group's buttons one is chosen, by a click or by code") {
    TestScreen screen;
    Object& bar = Object::Create("Kinds");
    TabButtonsGroup& kinds = bar.Add<TabButtonsGroup>();
    kinds.StartIndex = 1;
    IndexListener& listener = bar.Add<IndexListener>();
    kinds.onIndexChanged.Listen(listener, &IndexListener::Hear);
    for (int i = 0; i < 3; ++i) Object::Spawn("ui/Choice", &bar);
    screen.game.Run();
    const auto checkChosen = [&](int chosen) {
        CHECK(kinds.Index() == chosen);
        for (int i = 0; i < 3; ++i)
            CHECK((bar.Children()[std::size_t(i)]->GetInChildren<UIPlate>()->look == "chosen") == (i == chosen));
    };
    checkChosen(1);
    for (const int chosen : {1, 2, 2, 0}) {
        bar.Children()[std::size_t(chosen)]->Send("OnClick");
        checkChosen(chosen);
    }
    kinds.SetIndex(2);
    checkChosen(2);
    CHECK(listener.heard == std::vector{1, 2, 0, 2});
}

TEST_CASE("the last picture fades out over what comes next, also while the game is paused or in another scene") {
    TestScreen screen;
    TimeScale time;
    time.Set(0);
    screen.Picture();
    const Ref<ScreenShotFader> fader = ScreenShotFader::Create(0.2f, true);
    UITexture& picture = *fader->object.GetInChildren<UITexture>();
    REQUIRE(screen.display->takeNextPicture); // the frame that is being made is the last one
    Scene::Load("EmptyScene");
    std::exchange(screen.display->takeNextPicture, nullptr)(Image(1280, 720));
    screen.game.Run(5);
    REQUIRE(fader);
    CHECK(picture.object.IsActive());
    CHECK(fader->object.Get<UIPanel>()->alpha == doctest::Approx(0.5));
    screen.game.Run(6);
    CHECK(!fader);
}

TEST_CASE("a themed picture is looked for from the nearest place to the usual one, and follows the theme") {
    const TestFolder data;
    TestScreen screen;
    UITexture& image = Object::Create("Badge").Add<UITexture>();
    ImageTheme& themed = image.object.Add<ImageTheme>();
    themed.sprite.path = "badge";
    themed.doLoad();
    CHECK(image.picture == "themes/Default/badge");
    GraphicTheme::SetCurrent("Fancy");
    CHECK(image.picture == "themes/Fancy/badge");

    Translations::SwitchLanguageTo(LanguageCode::AR);
    const struct {
        const char *theme, *language;
        std::vector<std::string> places;
    } cases[] = {
        {"", "", {"Fancy/AR", "Fancy", "Default/AR", "Default/EN", "Default"}},
        {"", "~", {"Fancy", "Fancy", "Default/AR", "Default/EN", "Default"}},
        {"Default", "", {"Default/AR", "Default"}},
        {"Fancy", "EN", {"Fancy/EN", "Fancy", "Default/AR", "Default"}},
    };
    for (const auto& [theme, language, expected] : cases) {
        std::vector<std::string> places;
        for (const std::string& place : expected) places.push_back("themes/" + place + "/badge");
        CHECK(AssetLink::Places("badge", theme, language) == places);
    }
    CHECK(AssetLink{"badges", "pressed"}.Picture() == "themes/Fancy/badges:pressed");
    CHECK(AssetLink{"nothing"}.Picture() == "");
    image.picture = "";
    Translations::SwitchLanguageTo(LanguageCode::EN);
    CHECK(image.picture == "themes/Fancy/badge"); // another language may have its own
    Preferences::Remove("CurrentTheme");
}
