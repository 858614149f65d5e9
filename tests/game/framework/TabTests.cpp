/*
 * Checks small widgets through the messages and keys that a player causes. A click on a tab
 * reaches TabButtonsGroup, which announces the new index, and TabPagesGroup listens and opens the
 * page with that index. The countdown is read through its labels. Rows from the right are checked
 * twice, first as plain numbers from LayOutFromRight and then as children placed by
 * RightHorizontalLayoutGroup. Frames are run between an action and its check, since the widgets do
 * their work as the game steps.
 */
#include "game/framework/ui/SmallWidgets.h"
#include "game/framework/ui/Tabs.h"
#include "game/ui/widgets/Tabs.h"

#include "platform/scene/Scene.h"
#include "platform/ui/UIPlate.h"
#include "tests/support/TestScreen.h"

using namespace framework;

namespace {

// Records in order what it is told. OnClick adds -2, which no tab uses as its index, so a click
// that strayed to the listener would show up among the indices. Describe makes it reachable by
// Send, and the countdown case uses it as a plain handler.
class IndexListener final : public Component {
public:
    std::vector<int> heard;
    void Hear(int index) { heard.push_back(index); }
    void OnClick() { heard.push_back(-2); }
    static void Describe(Description<IndexListener>& listener) { listener.Messages<&IndexListener::OnClick>(); }
};

} // namespace

TEST_CASE("a tab is chosen by a click, and opens its page") {
    TestScreen screen;
    Object& bar = Object::Create("Tabs");
    TabButtonsGroup& tabs = bar.Add<TabButtonsGroup>();
    tabs.StartIndex = 1;
    IndexListener& listener = bar.Add<IndexListener>();
    // Connected before the first frame, because the start index is announced then and must reach
    // both the listener and the pages.
    tabs.onIndexChanged.Listen(listener, &IndexListener::Hear);
    Object& holder = Object::Create("Pages");
    TabPagesGroup& pages = holder.Add<TabPagesGroup>();
    tabs.onIndexChanged.Listen(pages, &TabPagesGroup::SetIndex);
    // A tab and its page are matched by their place among the children, so both are added in the
    // same order.
    for (int i = 0; i < 3; ++i) {
        Object::Spawn("ui/Tab", &bar);
        Object::Create("Page", &holder).Add<UIArea>();
    }
    screen.game.Run();
    CHECK(listener.heard == std::vector{1});
    // The first click hits the tab that is already chosen and the third repeats the second.
    // Neither is announced, so the listener ends with 1, 2, 0.
    for (const int chosen : {1, 2, 2, 0}) {
        CAPTURE(chosen);
        bar.Children()[std::size_t(chosen)]->Send("OnClick");
        screen.game.Run();
        CHECK(tabs.Index() == chosen);
        CHECK(pages.CurrentPage() == holder.Children()[std::size_t(chosen)]);
        for (int i = 0; i < 3; ++i) {
            CHECK(holder.Children()[std::size_t(i)]->IsActive() == (i == chosen));
            const UIPlate& plate = *bar.Children()[std::size_t(i)]->GetInChildren<UIPlate>();
            CHECK((plate.look == "chosen") == (i == chosen));
        }
    }
    CHECK(listener.heard == std::vector{1, 2, 0});

    // With a speed the pages fade across each other instead of switching within a frame. Partway
    // through both are active and their alphas add up to 1; the old page goes off once the fade is
    // over.
    pages.AlphaSpeed = 4;
    pages.SetIndex(2);
    screen.game.Run(6);
    CHECK(holder.Children()[0]->IsActive());
    CHECK(holder.Children()[0]->Get<UIPanel>()->alpha + holder.Children()[2]->Get<UIPanel>()->alpha ==
          doctest::Approx(1));
    screen.game.Run(9);
    CHECK(!holder.Children()[0]->IsActive());
    CHECK(holder.Children()[2]->Get<UIPanel>()->alpha == 1);
}

TEST_CASE("the countdown shows whole seconds and ends once") {
    struct Case {
        double duration, passed;
        const char *minutes, *seconds;
        bool isWhite;
    };
    TestScreen screen;
    Object& object = Object::Create("Countdown");
    TimerGUI& timer = object.Add<TimerGUI>();
    timer.minutesLabel = Object::Create("Minutes", &object).Add<UILabel>();
    timer.secondsLabel = Object::Create("Seconds", &object).Add<UILabel>();
    IndexListener& listener = object.Add<IndexListener>();
    timer.OnTimeFinished.Listen(listener, &IndexListener::OnClick);
    // The rest is rounded to the nearest second: 60.4 and 59.6 both read 01:00. The colour changes
    // with 10 seconds left but not with 19, and turns white again when a longer time is set. With
    // 95 of 90 seconds passed, the display stays at zero.
    for (const Case& now : {Case{90, 29.6, "01", "00", true},
                            {90, 30.4, "01", "00", true},
                            {90, 71, "00", "19", true},
                            {90, 80, "00", "10", false},
                            {600, 0, "10", "00", true},
                            {90, 95, "00", "00", false}}) {
        CAPTURE(now.passed);
        timer.duration = now.duration;
        timer.ResumeTimer(now.passed);
        screen.game.Run();
        CHECK(timer.minutesLabel->text == now.minutes);
        CHECK(timer.secondsLabel->text == now.seconds);
        CHECK((timer.secondsLabel->color == Color::White) == now.isWhite);
    }
    // Just the last row reaches the end, and further frames must not announce it again.
    screen.game.Run(5);
    CHECK(listener.heard.size() == 1);
    CHECK(!timer.IsCounting());
}

TEST_CASE("a row from the right shares its width") {
    struct Case {
        const char* name;
        std::vector<RoomInRow> rooms;
        float width, alignment;
        std::vector<float> starts, sizes;
    };
    // The numbers are the smallest and the wanted width, and a third one is the share in what is
    // left over.
    const std::vector<RoomInRow> stiff{{10, 10}, {20, 20}, {30, 30}}, soft{{10, 30}, {10, 50}};
    // The gap is 5 and the last child starts at the left. With 70 the starts are 0, 0+30+5=35 and
    // 35+20+5=60. With 90 half of the spare 20 shifts them by 10. With 55, less the gap, 50 lies
    // halfway between the smallest 20 and the wanted 80, so the sizes are 20 and 30. With 100, 65
    // is left over and goes to the child with a share. When even the smallest widths don't fit,
    // they are kept and the row starts at 0.
    const Case cases[] = {
        {"last to first", stiff, 70, 0, {60, 35, 0}, {10, 20, 30}},
        {"in the middle of more", stiff, 90, 0.5f, {70, 45, 10}, {10, 20, 30}},
        {"too narrow", soft, 20, 1, {15, 0}, {10, 10}},
        {"halfway", soft, 55, 0, {35, 0}, {20, 30}},
        {"one takes the rest", {{10, 10, 1}, {20, 20}}, 100, 1, {25, 0}, {75, 20}},
        {"nobody", {}, 100, 0, {}, {}},
    };
    for (const Case& now : cases) {
        CAPTURE(now.name);
        const auto places = LayOutFromRight(now.rooms, now.width, 5, now.alignment);
        REQUIRE(places.size() == now.starts.size());
        for (std::size_t i = 0; i < places.size(); ++i) {
            CHECK(places[i].start == doctest::Approx(now.starts[i]));
            CHECK(places[i].size == doctest::Approx(now.sizes[i]));
        }
    }
}

TEST_CASE("children of such a row stand in it, whichever way the page reads") {
    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    Object& row = Object::Create("Row", &page);
    row.Add<UIArea>().size = {300, 60};
    row.Add<RightHorizontalLayoutGroup>().childForceExpandWidth = true;
    for (const float width : {40.0f, 20.0f}) Object::Create("Child", &row).Add<UIArea>().size = {width, 30};
    for (const bool rightToLeft : {false, true}) {
        UIArea::rightToLeft = rightToLeft;
        screen.game.Run(3);
        const float first = row.Children()[0]->Position().x, second = row.Children()[1]->Position().x;
        // Two children share the 300, so their middles lie 150 apart even though their own widths
        // differ.
        CHECK(std::abs(first - second) == doctest::Approx(150));
        // The first child stands on the right, and the whole row is mirrored when the page reads
        // from the right.
        CHECK((first > second) != rightToLeft);
    }
}

TEST_CASE("a row within a row gets the room that its children need") {
    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    Object& row = Object::Create("Row", &page);
    row.Add<UIArea>().size = {300, 60};
    row.Add<RightHorizontalLayoutGroup>();
    Object& inner = Object::Create("Inner", &row);
    inner.Add<UIArea>();
    RightHorizontalLayoutGroup& group = inner.Add<RightHorizontalLayoutGroup>();
    group.spacing = 5;
    group.paddingLow = {3, 4};
    for (const float height : {30.0f, 20.0f}) Object::Create("Child", &inner).Add<UIArea>().size = {40, height};
    screen.game.Run(3);
    // The inner row has no size of its own; it comes from its children. Across: 40 + 5 + 40 and 3
    // of padding make 88; down: the tallest child, 30, and 4 make 34. A third child adds 45 across
    // and raises the height to 50 + 4.
    CHECK(inner.Get<UIArea>()->size == Vector2(88, 34));
    Object::Create("Child", &inner).Add<UIArea>().size = {40, 50};
    screen.game.Run(3);
    CHECK(inner.Get<UIArea>()->size == Vector2(133, 54));
}

TEST_CASE("two quick clicks lead to the launcher, slow ones don't") {
    // The limit for a double click lies between 40 and 60 frames. Each round has its own screen,
    // so the launcher opened by the first can't pass for a result of the second.
    for (const auto& [frames, leaves] : {std::pair(40, true), {60, false}}) {
        TestScreen screen;
        Object& object = Object::Create("Logo");
        object.Add<LauncherLaunch>();
        object.Send("OnClick");
        screen.game.Run(frames);
        object.Send("OnClick");
        screen.game.Run();
        CHECK((Scene::Name() == "launcher") == leaves);
    }
}

TEST_CASE("Tab leads down a form, with Shift up, and from its end to its beginning") {
    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    std::vector<Object*> fields;
    // The fields are told apart by height alone, with y pointing up, so this order is from top to
    // bottom.
    for (const float y : {100.0f, 0.0f, -100.0f}) {
        fields.push_back(Object::Spawn("ui/Input", &page));
        fields.back()->Get<UIArea>()->offset = {0, y};
    }
    screen.game.Run(2);
    // Shift has to stay down while Tab is pressed, so its two halves are sent as separate events.
    const auto shift = [](InputEvent::Kind kind) {
        InputEvent event;
        event.kind = kind;
        event.key = Key::LeftShift;
        UICamera::Handle(event);
    };
    // Nothing is selected at first, so Tab starts with the top field, and from the last it goes
    // round to the first. The loop ends on the middle field, from where Shift and Tab lead up to
    // the first.
    for (const std::size_t next : {0u, 1u, 2u, 0u, 1u}) {
        screen.Press(Key::Tab);
        CHECK(UICamera::Selected() == fields[next]);
    }
    shift(InputEvent::Kind::KeyDown);
    screen.Press(Key::Tab);
    shift(InputEvent::Kind::KeyUp);
    CHECK(UICamera::Selected() == fields[0]);
}
