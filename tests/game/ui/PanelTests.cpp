#include "game/ui/widgets/Fades.h"
#include "game/ui/widgets/Panels.h"
#include "game/ui/widgets/ScreenshotFader.h"
#include "game/ui/widgets/Tabs.h"
#include "game/ui/widgets/Themes.h"
#include "game/ui/widgets/TimerGUI.h"

#include "game/core/scene/TimerUtil.h"
#include "game/core/text/Translations.h"
#include "platform/animation/Animation.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIPlate.h"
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
    void End() { heard.push_back(-1); }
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
    object.SetActive(false);
    TimerUtil::DelayFramesCall(1, [&] { tab.SetText("Faster!"); });
    paused.screen.game.Run();
    CHECK(object.IsActive());
    CHECK(object.Get<UIArea>()->offset.y == doctest::Approx(24)); // no glimpse of it before it comes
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
    CHECK(AudioClipLink{"greeting"}.Load());
    GraphicTheme::SetCurrent("Default");
    CHECK_FALSE(AudioClipLink{"greeting"}.Load()); // no other theme's
    GraphicTheme::SetCurrent("Fancy");
    image.picture = "";
    Translations::SwitchLanguageTo(LanguageCode::EN);
    CHECK(image.picture == "themes/Fancy/badge"); // another language may have its own
    Preferences::Remove("CurrentTheme");
}

TEST_CASE("a themed mark on a button shows what happens to that") {
    const TestFolder data;
    TestScreen screen;
    Object& button = *Object::Spawn("ui/Plate", Object::Spawn("ui/Page"));
    const UITexture& mark = *Object::Spawn("ui/New", &button)->Get<UITexture>();
    screen.game.Run();
    CHECK(mark.picture == "themes/Default/badge");
    for (const auto& [message, on, picture] : {std::tuple("OnHover", true, "badges:pointed"),
                                               {"OnPress", true, "badges:pressed"},
                                               {"OnPress", false, "badges:pointed"},
                                               {"OnHover", false, "badge"}}) {
        button.Send(message, on);
        screen.game.Run();
        CHECK(mark.picture == std::string("themes/Default/") + picture);
    }
    button.Get<UIButton>()->isEnabled = false; // which has no picture of its own
    screen.game.Run();
    CHECK(mark.picture == "themes/Default/badge");
}

TEST_CASE("a countdown shows whole seconds, colours the last ones and ends once") {
    const struct {
        double duration, passed;
        const char *minutes, *seconds;
        bool isWhite;
    } cases[] = {{90, 29.6, "01", "00", true}, {90, 30.4, "01", "00", true}, {90, 71, "00", "19", true},
                 {90, 80, "00", "10", false},  {600, 0, "10", "00", true},   {90, 95, "00", "00", false}};
    TestScreen screen;
    Object& object = Object::Create("Countdown");
    TimerGUI& timer = object.Add<TimerGUI>();
    timer.minutesLabel = Object::Create("Minutes", &object).Add<UILabel>();
    timer.secondsLabel = Object::Create("Seconds", &object).Add<UILabel>();
    IndexListener& listener = object.Add<IndexListener>();
    timer.OnTimeFinished.Listen(listener, &IndexListener::End);
    for (const auto& [duration, passed, minutes, seconds, isWhite] : cases) {
        CAPTURE(passed);
        timer.duration = duration;
        timer.ResumeTimer(passed);
        screen.game.Run();
        CHECK(timer.minutesLabel->text == minutes);
        CHECK(timer.secondsLabel->text == seconds);
        CHECK((timer.secondsLabel->color == Color::White) == isWhite);
    }
    screen.game.Run(5);
    CHECK(listener.heard == std::vector{-1});
}

TEST_CASE("a row of labels lights up one after the other") {
    const struct {
        float progress;
        std::vector<float> alphas;
        Color preview;
    } cases[] = {{0, {0, 0}, Color(1, 0, 0)},
                 {25, {0.5f, 0}, Color(1, 0, 0)},
                 {75, {1, 0.5f}, Color(0, 1, 0)},
                 {140, {1, 1}, Color(0, 1, 0)}};
    TestScreen screen;
    NewsLoading& row = Object::Create("Loading").Add<NewsLoading>();
    row.animate = false;
    row.colorPreview = Object::Create("Preview").Add<UILabel>();
    for (const Color& color : {Color(1, 0, 0), Color(0, 1, 0)}) {
        UILabel& label = Object::Create("Dot").Add<UILabel>();
        label.color = color;
        row.children.emplace_back(label);
    }
    for (const auto& [progress, alphas, preview] : cases) {
        CAPTURE(progress);
        row.progress = progress;
        screen.game.Run();
        CHECK(row.children[0]->color.a == doctest::Approx(alphas[0]));
        CHECK(row.children[1]->color.a == doctest::Approx(alphas[1]));
        CHECK(row.colorPreview->color == preview);
    }
}

TEST_CASE("a label that fades is seen whole again whenever it is told to") {
    TestScreen screen;
    UILabel& label = Object::Create("Name").Add<UILabel>();
    UILabelFade& fade = label.object.Add<UILabelFade>();
    screen.game.Run();
    for (int i = 0; i < 2; ++i) {
        fade.StartFade();
        screen.game.Run(100); // two seconds
        CHECK(label.color == Color::White);
    }
    screen.game.Run(110);
    CHECK(label.color.a == 0);
}
