/*
 * Checks tweens and the panels that show and hide themselves with them, mostly while the game is
 * paused. PausedPage sets the time scale to 0 and then steps frames, so whatever moves during a
 * Wait runs on time that the pause doesn't stop. Most cases make an area on the page, add a
 * controller, call SetVisible and then read alpha, offset and activity. The waits are chosen to
 * fall just short of a duration and then clearly past it. The last case uses a plain screen, since
 * its effects run in game time.
 */
#include "game/framework/ui/PanelControllers.h"
#include "game/framework/ui/Tweeners.h"

#include "platform/animation/Animation.h"
#include "tests/support/TestScreen.h"

using namespace framework;

namespace {

// Gives the bare area that controllers need, and leaves it to the caller to add them to the
// returned object.
Object& AddArea(std::string name, Object& parent, Vector2 size = {100, 100}) {
    Object& object = Object::Create(std::move(name), &parent);
    object.Add<UIArea>().size = size;
    return object;
}

/// A page whose time stands still, as in a paused game.
struct PausedPage {
    // The scale goes to 0 before the first frame, so the page starts up already paused.
    PausedPage() {
        time.Set(0);
        screen.game.Run();
    }
    // Rounding to the nearest step matters: cutting off would lose a frame whenever the division
    // lands just below a whole number.
    void Wait(float seconds) { screen.game.Run(int(std::lround(seconds / Time::PhysicsStep))); }

    // Members are built in this order and destroyed in reverse, so the screen is there before the
    // page is spawned and outlasts the time scale.
    TestScreen screen;
    TimeScale time;
    Object& page = *Object::Spawn("ui/Page");
};

} // namespace

TEST_CASE("tweens lead anchors, places and volumes from where they are; without a duration at once") {
    PausedPage paused;
    Object& object = AddArea("Panel", paused.page);
    UIArea& area = *object.Get<UIArea>();
    for (const float seconds : {0.0f, 0.1f}) {
        CAPTURE(seconds);
        // The round without a duration leaves everything at its end values, so the start values
        // are set again; otherwise the second round would have nothing to move.
        area.from = area.to = {0.5f, 0.5f};
        object.SetLocalRotation(Quaternion());
        object.SetLocalScale(Vector3::One);
        Audio::SetVolume(Audio::Group::Music, 0.8f);

        UITween::Begin<TweenAnchorMaxMin>(object, Anchors{{0, 0}, {1, 0.5f}}, seconds);
        TweenPlace(object, {.scale = Vector3(2, 2, 1)}, seconds);
        const TweenMixerVolume& volume = TweenMixerVolume::Begin(object, "Music", 0.2f, seconds);
        // Read before any frame has run: without a duration Begin has already applied the end
        // value, with one the start value still stands.
        CHECK(area.from.x == (seconds == 0 ? 0 : 0.5f));
        CHECK(object.LocalScale().x == (seconds == 0 ? 2 : 1));
        CHECK(Audio::Volume(Audio::Group::Music) == doctest::Approx(seconds == 0 ? 0.2 : 0.8));
        paused.Wait(0.2f);
        CHECK(area.to == Vector2(1, 0.5f));
        CHECK(object.LocalScale() == Vector3(2, 2, 1));
        CHECK(area.offset == Vector2()); // nobody asked for another
        CHECK(Audio::Volume(Audio::Group::Music) == doctest::Approx(0.2));
        // The tween switches itself off once it has arrived, so it no longer holds the volume
        // against later changes.
        CHECK(!volume.IsEnabled());
    }
    // No group has this name, so the tween comes back disabled, and the music must not be touched
    // in its place.
    CHECK(!TweenMixerVolume::Begin(object, "Thunder", 0, 0.1f).IsEnabled());
    paused.Wait(0.2f);
    CHECK(Audio::Volume(Audio::Group::Music) == doctest::Approx(0.2));
    Audio::SetVolume(Audio::Group::Music, 1);

    object.Add<UIPanel>().alpha = 0.5f;
    UITween::Begin<UITweenAlpha>(object, 1.0f, 0.2f).ease = Ease::BackOut; // which passes the end and comes back
    UITween::Begin<UITweenPosition>(object, Vector3(100, 0, 0), 0.2f).ease = Ease::BackOut;
    // The peaks are gathered frame by frame because the overshoot is gone by the end. Alpha stops
    // at 1 although the ease passes it, while the position does run beyond 100 before it settles
    // there.
    float brightest = 0, farthest = 0;
    for (int i = 0; i < 15; ++i) {
        paused.screen.game.Run();
        brightest = std::max(brightest, object.Get<UIPanel>()->alpha);
        farthest = std::max(farthest, area.offset.x);
    }
    CHECK(brightest == 1);
    CHECK(farthest > 101);
    CHECK(area.offset.x == doctest::Approx(100));
}

TEST_CASE("panels of all kinds come and go while the game is paused") {
    struct Case {
        const char* name;
        // A plain function pointer, which the lambdas below convert to because they capture
        // nothing; each gets the object as its argument.
        HUDAnimController& (*add)(Object&);
        float seconds; // until it has gone
    };
    const Case cases[] = {
        {"fades", [](Object& object) -> HUDAnimController& { return object.Add<ActiveHUDController>(); }, 1},
        {"slides", [](Object& object) -> HUDAnimController& { return object.Add<MetroPanelHUD>(); }, 0.2f},
        {"its children slide",
         [](Object& object) -> HUDAnimController& {
             AddArea("First", object);
             AddArea("Second", object);
             return object.Add<AnimatedPanelHUD>();
         },
         0.2f},
        {"plays a clip",
         [](Object& object) -> HUDAnimController& {
             AnimationClip clip;
             // The panel finds the clip by this name, and the clip's length of 0.4 is also the
             // time that hiding takes.
             clip.name = "show";
             clip.length = 0.4f;
             object.Add<Animation>().clips = {clip};
             AnimatedActiveHUDController& panel = object.Add<AnimatedActiveHUDController>();
             panel.showAnimation = "show";
             return panel;
         },
         0.4f},
    };
    PausedPage paused;
    for (const Case& now : cases) {
        CAPTURE(now.name);
        Object& object = AddArea(now.name, paused.page);
        // The object is off before the controller is added, so the panel starts out hidden and the
        // first SetVisible(true) has to switch it on.
        object.SetActive(false);
        object.Add<UIPanel>();
        HUDAnimController& panel = now.add(object);
        paused.screen.game.Run();
        for (int round = 0; round < 2; ++round) {
            panel.SetVisible(true);
            CHECK(object.IsActive());
            // Longer than the slowest kind, which takes 1 second, so one wait suits all four.
            paused.Wait(1.1f);
            CHECK(panel.Alpha() == 1);
            CHECK(object.Get<UIArea>()->offset == Vector2());
            panel.SetVisible(false);
            // Looks at the panel 0.1 seconds before it should be gone and 0.2 after. For a slide
            // of 0.2 that is at 0.1 and 0.4 seconds, for the fade of 1 at 0.9 and 1.2.
            paused.Wait(now.seconds - 0.1f);
            CHECK(object.IsActive());
            paused.Wait(0.3f);
            CHECK(!object.IsActive());
        }

        panel.SetVisible(true);
        paused.Wait(1.1f);
        // The panel is told to hide while its page is off. The request must not get lost: once the
        // page is back, the panel has to go as usual.
        paused.page.SetActive(false);
        panel.SetVisible(false);
        paused.page.SetActive(true);
        paused.Wait(now.seconds + 0.2f);
        CHECK(!object.IsActive());
    }
}

TEST_CASE("a panel slides in from its edge, or from the opposite one") {
    struct Case {
        Slide::Edge edge;
        bool isReversed;
        Vector2 outside;
    };
    PausedPage paused;
    // The places outside are one whole page away, 1280 by 720, with y pointing up. Reversed, a
    // panel with its edge at the right starts at -1280, on the left.
    for (const Case& now : {Case{Slide::Edge::Up, false, {0, 720}},
                            {Slide::Edge::Right, false, {1280, 0}},
                            {Slide::Edge::Down, false, {0, -720}},
                            {Slide::Edge::Left, false, {-1280, 0}},
                            {Slide::Edge::Right, true, {-1280, 0}}}) {
        Object& object = AddArea("Panel", paused.page);
        MetroPanelHUD& panel = object.Add<MetroPanelHUD>();
        panel.slide.entryPosition = now.edge;
        panel.reverseExit = now.isReversed;
        panel.SetVisible(true);
        // No frame has run since SetVisible, so the call itself must put the panel outside;
        // otherwise it would flash in its final place.
        CHECK(object.Get<UIArea>()->offset == now.outside);
    }
}

TEST_CASE("of a group's panels one is visible at a time, and each fills the group") {
    PausedPage paused;
    Object& object = AddArea("Group", paused.page);
    HUDControllerGroup& group = object.Add<HUDControllerGroup>();
    for (const char* name : {"One", "Two", "Three"}) AddArea(name, object).Add<MetroPanelHUD>();
    paused.screen.game.Run();
    // Asking for 1 twice changes nothing, and both -1 and 7 match no panel, so all three must be
    // hidden. From there 0 has to bring one back.
    for (const int index : {1, 1, 2, -1, 0, 7}) {
        CAPTURE(index);
        group.SetIndex(index);
        paused.Wait(0.3f);
        for (int i = 0; i < 3; ++i) CHECK(group.Choices()[std::size_t(i)]->IsVisible() == (i == index));
    }
    const UIArea& area = *object.Children()[2]->Get<UIArea>();
    // AddArea made the panel 100 by 100. The group spreads its anchors over the whole parent and
    // clears the size, so the panel follows the group when that is resized.
    CHECK(area.to - area.from == Vector2(1, 1));
    CHECK(area.size == Vector2());
}

TEST_CASE("a panel in front is hidden first, and modal ones are known") {
    PausedPage paused;
    auto& behind = AddArea("Behind", paused.page).Add<MetroPanelHUD>();
    auto& front = AddArea("Front", paused.page).Add<MetroPanelHUD>();
    // A request to hide the one behind is passed to the one in front for as long as that is
    // visible. It therefore takes two calls to hide both, and the first leaves the one behind
    // untouched.
    behind.hideHandler = front;
    front.isModal = true;
    CHECK(!HUDAnimController::ModalOnScreen());
    behind.SetVisible(true);
    front.SetVisible(true);
    CHECK(HUDAnimController::ModalOnScreen());
    behind.SetVisible(false);
    CHECK(behind.IsVisible());
    CHECK(!front.IsVisible());
    CHECK(!HUDAnimController::ModalOnScreen());
    behind.SetVisible(false);
    CHECK(!behind.IsVisible());
    front.SetVisible(true);
    // Destroyed while visible, without being hidden first, a modal panel must still stop counting
    // as on screen.
    front.object.DestroyNow();
    CHECK(!HUDAnimController::ModalOnScreen());
}

TEST_CASE("a tab with a text comes out for a new text or a click, and goes by itself") {
    PausedPage paused;
    Object& object = AddArea("Tip", paused.page, {200, 40});
    ActiveText& tab = object.Add<ActiveText>();
    tab.text = Object::Create("Text", &object).Add<UILabel>();
    // The checks stand at 1.9 and 2.4 seconds, on either side of this duration and with time for
    // the slide. The game is paused, so the tab counts time that goes on regardless.
    tab.visibleDuration = 2;
    paused.screen.game.Run();
    tab.SetText("Faster!");
    CHECK(tab.IsVisible());
    CHECK(object.Get<UIPanel>()->alpha == 1);
    paused.Wait(1.9f);
    CHECK(object.Get<UIArea>()->offset == Vector2());
    CHECK(tab.IsVisible());
    paused.Wait(0.5f);
    CHECK(!tab.IsVisible());
    CHECK(object.Get<UIArea>()->offset.y == doctest::Approx(24)); // 60 % of its height
    object.Send("OnClick");
    CHECK(tab.IsVisible());
    // An empty text doesn't hide the tab but makes it transparent, so IsVisible stays true while
    // alpha is 0.
    tab.SetText("");
    CHECK(tab.IsVisible());
    CHECK(object.Get<UIPanel>()->alpha == 0);
}

TEST_CASE("effects fade any panel in game time, or hold its alpha") {
    TestScreen screen;
    Object& object = Object::Create("Panel");
    // The effect brings its own UIPanel, as the object was given none. Fading takes between 20 and
    // 26 frames, and showing starts again from alpha 0 with the object already active.
    PanelFadeEffect& fade = object.Add<PanelFadeEffect>();
    screen.game.Run();
    fade.SetShown(false);
    screen.game.Run(20);
    CHECK(object.IsActive());
    screen.game.Run(6);
    CHECK(!object.IsActive());
    fade.SetShown(true);
    CHECK(object.IsActive());
    CHECK(object.Get<UIPanel>()->alpha == 0);
    screen.game.Run(26);
    CHECK(object.Get<UIPanel>()->alpha == 1);

    PanelAlphaEffect& alpha = Object::Create("Other").Add<PanelAlphaEffect>();
    // Values outside 0 to 1 are clamped: 1.5 becomes 1 and -2 becomes 0.
    for (const auto& [wanted, result] : {std::pair(0.5f, 0.5f), {1.5f, 1.0f}, {-2.0f, 0.0f}}) {
        alpha.SetAlpha(wanted);
        CHECK(alpha.Alpha() == result);
    }
    // Alpha is left at 1 before the object is switched off, so the 0 found after SetShown(true)
    // must come from that call.
    alpha.SetAlpha(1);
    alpha.object.SetActive(false);
    alpha.SetShown(true);
    CHECK(alpha.object.IsActive());
    CHECK(alpha.Alpha() == 0);
}
