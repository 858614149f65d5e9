#include "game/core/text/Localizers.h"
#include "game/framework/ui/CanvasTools.h"
#include "game/framework/ui/ScreenshotFader.h"

#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

using namespace framework;

TEST_CASE("texts are styled, measured and aligned") {
    struct Case {
        const char* text;
        bool bold, italic;
        const char* styled;
    };
    for (const Case& now : {Case{"Go", false, false, "Go"},
                            {"Go", true, false, "<b>Go</b>"},
                            {"Go", false, true, "<i>Go</i>"},
                            {"Go", true, true, "<b><i>Go</i></b>"},
                            {"", true, true, ""}})
        CHECK(UIUtil::Styling(now.text, now.bold, now.italic) == now.styled);
    CHECK(UIUtil::Styling("Go", Color(1, 0, 0), true, true) == "<b><i><color=#FF0000FF>Go</color></i></b>");

    const TestFolder data;
    TestScreen screen;
    const Vector2 one = UIUtil::GetTextSize("Faster", "text"), two = UIUtil::GetTextSize("Fast\r\nFaster", "text");
    CHECK(one.x == doctest::Approx(UIUtil::GetTextWidth("Faster", "text") + 4));
    CHECK(two == Vector2(one.x, one.y * 2));

    UILabel& label = Object::Create("Label").Add<UILabel>();
    for (const auto& [before, right, left] : {std::tuple(UIPivot::TopLeft, UIPivot::TopRight, UIPivot::TopLeft),
                                              {UIPivot::Right, UIPivot::Right, UIPivot::Left},
                                              {UIPivot::Bottom, UIPivot::Bottom, UIPivot::Bottom}}) {
        label.pivot = before;
        UIUtil::RightAlightText(label);
        CHECK(label.pivot == right);
        UIUtil::LeftAlightText(label);
        CHECK(label.pivot == left);
    }

    UIUtil::SetText(label.object, "First");
    CHECK(label.text == "First");
    label.object.Add<UITextLocalizer>();
    Translations::SwitchLanguageTo(LanguageCode::AR);
    UIUtil::SetText(label.object, "Yes");
    CHECK(label.text == "نعم");
    Preferences::Remove("Language");
}

TEST_CASE("areas are flipped, and found on the screen") {
    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    Object& object = Object::Create("Area", &page);
    UIArea& area = object.Add<UIArea>();
    area.from = {0.1f, 0};
    area.to = {0.3f, 0.5f};
    screen.game.Run(2);
    const auto checkPlace = [&](float left) {
        const Rect place = UIUtil::GetScreenRect(object);
        CHECK(place.low.x == doctest::Approx(left));
        CHECK(place.low.y == doctest::Approx(360));
        CHECK(place.high.x == doctest::Approx(left + 256));
        CHECK(place.high.y == doctest::Approx(720));
    };
    checkPlace(128);
    UIUtil::FlipAnchorHorizontaly(area);
    CHECK(area.from.x == doctest::Approx(0.7));
    CHECK(area.to.x == doctest::Approx(0.9));
    screen.game.Run(2);
    checkPlace(896);
    CHECK(UIUtil::GetScreenRect(Object::Create("Nothing")) == Rect());

    object.Add<UITouch>();
    screen.game.Run(2);
    screen.Pointer(InputEvent::Kind::PointerMove, 1000, 600);
    CHECK(UIUtil::IsPointerOverSceneObject());
    screen.Pointer(InputEvent::Kind::PointerMove, 100, 100);
    CHECK(!UIUtil::IsPointerOverSceneObject());

    Camera& camera = Object::Create("Camera").Add<Camera>();
    const Vector2 middle = UIUtil::WorldToCanvasPosition(page, camera, {0, 0, 10});
    CHECK(middle.x == doctest::Approx(0));
    CHECK(middle.y == doctest::Approx(0));
    CHECK(UIUtil::WorldToCanvasPosition(page, camera, {1, 1, 10}).y > 10);
}

TEST_CASE("a picture shows its middle in any proportions") {
    TestScreen screen;
    UITexture& image = Object::Create("Image").Add<UITexture>();
    image.texture = std::make_shared<Texture>(Image(200, 100));
    for (const auto& [ratio, width, height] : {std::tuple(1.0f, 0.5f, 1.0f), {2.0f, 1.0f, 1.0f}, {4.0f, 1.0f, 0.5f}}) {
        UIUtil::SetUVRectAscpectRatio(image, ratio);
        CHECK(image.part.Size() == Vector2(width, height));
        CHECK(image.part.Middle() == Vector2(0.5f, 0.5f));
    }
}

TEST_CASE("the player's wish for a keyboard on the screen is remembered") {
    const TestFolder data;
    TestScreen screen;
    Preferences::Remove("AllowTouchKeyboard");
    CHECK(!TouchKeyboardToggle::AllowTouchKeyboard());
    Object& object = Object::Create("Switch");
    UICheckbox& toggle = object.Add<UICheckbox>();
    object.Add<TouchKeyboardToggle>();
    screen.game.Run();
    CHECK(!toggle.isChecked);
    object.Send("OnClick");
    screen.game.Run();
    CHECK(Preferences::Get("AllowTouchKeyboard") == 1);
    Preferences::Remove("AllowTouchKeyboard");
}

TEST_CASE("a picture that outlives its scene is still of that scene") {
    TestScreen screen;
    screen.Picture();
    const Ref<ScreenShotFader> fader = ScreenShotFader::Create(0.2f, true);
    CHECK(screen.display->takeNextPicture); // the frame that is being made is the last one
    Scene::Load("EmptyScene");
    std::exchange(screen.display->takeNextPicture, nullptr)(Image(1280, 720));
    screen.game.Run(5);
    REQUIRE(fader);
    CHECK(fader->object.GetInChildren<UITexture>()->object.IsActive());
}

TEST_CASE("a panel that is hidden already is not shown by hiding it") {
    TestScreen screen;
    Object& panel = Object::Create("Panel");
    UIUtil::SetFadeEnable(panel, true);
    panel.SetActive(false);
    UIUtil::SetFadeEnable(panel, false);
    CHECK(!panel.IsActive());
    UIUtil::SetFadeEnable(panel, true);
    CHECK(panel.IsActive());
    UIUtil::SetFadeEnable(panel, false);
    CHECK(panel.IsActive()); // it still fades
    screen.game.Run(40);
    CHECK(!panel.IsActive());
}

TEST_CASE("the last picture fades out over what comes next, also while the game is paused") {
    TestScreen screen;
    TimeScale time;
    time.Set(0);
    screen.Picture();
    const Ref<ScreenShotFader> fader = ScreenShotFader::Create(0.2f, false);
    UITexture& picture = *fader->object.GetInChildren<UITexture>();
    screen.game.Run(20);
    CHECK(!picture.object.IsActive()); // there is no picture yet
    REQUIRE(screen.display->takeNextPicture);
    std::exchange(screen.display->takeNextPicture, nullptr)(Image(1280, 720));
    screen.game.Run(5);
    CHECK(picture.object.IsActive());
    CHECK(fader->object.Get<UIPanel>()->alpha == doctest::Approx(0.5));
    screen.game.Run(6);
    CHECK(!fader);
}
