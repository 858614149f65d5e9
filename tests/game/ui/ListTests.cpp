#include "game/ui/widgets/EndlessList.h"
#include "game/ui/widgets/RecycledList.h"
#include "game/ui/widgets/UnevenList.h"
#include "platform/audio/Audio.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestScreen.h"

namespace {

/// A page that owns a list of numbers.
class Numbers : public Component {
public:
    int first = -1, fillings = 0;

    void UpdateItems(int index) {
        first = index;
        ++fillings;
        object.GetInChildren<BetterList>()->FillRows(
            [](Object& row, int entry) { row.FindChild("Label")->Get<UILabel>()->text = std::to_string(entry); });
    }
    static void Describe(Description<Numbers>& numbers) { numbers.Messages<&Numbers::UpdateItems>(); }
};

/// The skin's long list in the middle of the screen, eight rows high.
struct LongList {
    explicit LongList(int count) {
        page.Add<Numbers>();
        screen.game.Run();
        list->UpdateItemsTarget = &page;
        list->DoFilling(count);
        screen.game.Run();
    }

    const Object* RowAt(float y) const { // in pixels from the middle, upwards
        const Object* row = UICamera::ObjectAt({640, 360 + y});
        return row && row->Get<BetterListDragView>() ? nullptr : row;
    }
    std::string TextAt(float y) const {
        const Object* row = RowAt(y);
        return row ? row->FindChild("Label")->Get<UILabel>()->text : "";
    }

    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    BetterList* list = Object::Spawn("ui/LongList", &page)->GetInChildren<BetterList>();
};

constexpr float top = 190, bottom = -190; // in the first and the last row

} // namespace

TEST_CASE("a list moves by whole rows and stops at its ends") {
    struct {
        int count, index;
        float offset, moved;
        int newIndex;
        float newOffset;
    } const cases[] = {
        {10, 0, 0, 250, 2, 50},    {10, 2, 50, 400, 5, 0},   {10, 0, 0, -80, 0, 0}, {10, 3, 0, -80, 3, -80},
        {10, 3, -80, -80, 2, -60}, {10, 0, 0, 100, 0, 100},  {5, 0, 0, 300, 0, 0},  {0, 3, 20, 0, 0, 0},
        {10, 5, 0, -1e9f, 0, 0},   {10, 5, -20, 1e9f, 5, 0}, {10, 8, 30, 0, 5, 0}, // the last one: entries have gone
    };
    for (const auto& c : cases) {
        CAPTURE(c.index);
        CAPTURE(c.moved);
        CellScroll scroll{c.index, c.count, 5, 100, c.offset};
        scroll.Move(c.moved);
        CHECK(scroll.index == c.newIndex);
        CHECK(scroll.offset == c.newOffset);
    }
    CellScroll flat{0, 10, 5, 0};
    flat.Move(50);
    CHECK(flat.index == 0);
}

TEST_CASE("a row is heard when a click is of use, but not when its list is dragged by it") {
    struct Opens : Component {
        void OnClick() {}
        static void Describe(Description<Opens>& row) { row.Messages<&Opens::OnClick>(); }
    };
    LongList shown(20);
    const SoundPtr press = Audio::Find(Skin::Sound("press"));
    const auto isHeard = [&](float way) {
        const long before = press.use_count();
        shown.screen.Pointer(InputEvent::Kind::PointerDown, 640, 360);
        shown.screen.Pointer(InputEvent::Kind::PointerMove, 640, 360 + way);
        shown.screen.Pointer(InputEvent::Kind::PointerUp, 640, 360 + way);
        shown.screen.game.Run(60);
        return press.use_count() > before;
    };
    CHECK(!isHeard(0));
    for (Object* const row : shown.list->object.Children()) row->Add<Opens>();
    CHECK(!isHeard(-100));
    CHECK(isHeard(0));
}

TEST_CASE("ten thousand entries are shown by ten rows, wherever the list is") {
    LongList shown(10'000);
    const std::size_t objects = ActiveObjects().size();
    const auto rows = shown.list->object.Children();
    CHECK(rows.size() == 10);
    CHECK(shown.TextAt(top) == "0");
    CHECK(shown.TextAt(bottom) == "7");

    for (int i = 0; i < 300; ++i) {
        shown.list->Drag(i % 3 == 2 ? -700 : 1'100);
        shown.screen.game.Run();
        const int first = shown.list->index;
        const float moved = shown.list->offset;
        if (std::abs(moved) < 20) REQUIRE(shown.TextAt(top) == std::to_string(first));
    }
    shown.list->Drag(1e9f);
    shown.screen.game.Run();
    CHECK(shown.TextAt(top) == "9992");
    CHECK(shown.TextAt(bottom) == "9999");
    CHECK(shown.list->object.Children().size() == 10);
    CHECK(ActiveObjects().size() <=
          objects + rows.front()->Children().size() + 1); // the one above the first entry slept

    shown.list->DoFilling(3);
    shown.screen.game.Run();
    CHECK(shown.TextAt(top) == "0");
    CHECK(shown.TextAt(bottom) == "");
}

TEST_CASE("an upright window shows more entries at once") {
    LongList shown(100);
    UIArea& window = *shown.list->object.GetInParents<UIArea>()->object.Parent()->Get<UIArea>();
    for (const auto& [height, rows] : {std::pair(660, 12), {440, 8}, {60, 1}}) {
        CAPTURE(height);
        window.size.y = float(height);
        shown.screen.game.Run(3);
        CHECK(shown.list->rowsCount == rows);
        CHECK(shown.TextAt(float(height) / 2 - 27) == "0");
        if (rows > 1) CHECK(shown.TextAt(27 - float(height) / 2) == std::to_string(rows - 1));
    }
}

TEST_CASE("a line without an end follows its camera both ways") {
    for (const bool moveInPlace : {false, true}) {
        TestGame game;
        Object& camera = Object::Create("Camera");
        Object& line = Object::Create("Line");
        for (int i = 0; i < 5; ++i) Object::Create(std::to_string(i), &line).SetPosition({float(i) * 10, 0, 0});
        EndLessList& list = line.Add<EndLessList>();
        list.draggableCamera = &camera;
        list.moveInPlace = moveInPlace;
        camera.SetPosition({20, 0, 0});
        game.Run();

        for (const float step : {7.0f, -9.0f}) {
            for (int i = 0; i < 100; ++i) {
                camera.SetPosition(camera.Position() + Vector3(step, 0, 0));
                game.Run();
                const auto isNear = [&](const Object* one) {
                    return Distance(one->Position(), camera.Position()) <= 10;
                };
                REQUIRE(std::ranges::any_of(line.Children(), isNear));
                if (moveInPlace) REQUIRE(std::abs(camera.Position().x - 20) <= 25);
            }
        }
    }
}

TEST_CASE("what drifts past comes again from where it came") {
    TestGame game;
    Object& line = Object::Create("Balloons");
    for (int i = 0; i < 5; ++i) Object::Create("Balloon", &line).SetPosition({-10.0f * float(i), 0, 0});
    EndLessList& list = line.Add<EndLessList>();
    list.draggableCamera = &Object::Create("Upwind");
    list.moveInPlace = false;
    list.drift = {-100, 0, 0};
    for (int step = 0; step < 200; ++step) {
        game.Run();
        for (const Object* one : line.Children()) {
            CHECK(one->Position().x >= -40.1f);
            CHECK(one->Position().x <= 10.1f);
        }
    }
}

TEST_CASE("finger, wheel and keys scroll a long list") {
    using Kind = InputEvent::Kind;
    LongList shown(10'000);
    TestScreen& screen = shown.screen;

    SUBCASE("it follows the finger, and a flick carries on") {
        screen.Pointer(Kind::PointerDown, 640, 500);
        for (int y = 490; y >= 280; y -= 10) {
            screen.Pointer(Kind::PointerMove, 640, float(y));
            screen.game.Run();
        }
        const int held = shown.list->index;
        CHECK(held == 3); // 210 of it; what shows that it is a drag is the first of them
        screen.Pointer(Kind::PointerUp, 640, 280);
        screen.game.Run(10);
        CHECK(shown.list->index > held);
        struct Clicked : Component {
            bool isClicked = false;
            void OnClick() { isClicked = true; }
            static void Describe(Description<Clicked>& row) { row.Messages<&Clicked::OnClick>(); }
        };
        for (Object* const row : shown.list->object.Children()) row->Add<Clicked>();
        const auto isClicked = [&] {
            return std::ranges::any_of(shown.list->object.Children(),
                                       [](const Object* row) { return row->Get<Clicked>()->isClicked; });
        };
        screen.Click(640, 360); // stops it
        const float there = float(shown.list->index) * 55 + shown.list->offset;
        screen.game.Run(10);
        CHECK(float(shown.list->index) * 55 + shown.list->offset == there);
        CHECK_FALSE(isClicked());
        screen.Click(640, 360);
        CHECK(isClicked());
    }
    SUBCASE("the wheel, also when the list was hidden under a finger") {
        screen.Pointer(Kind::PointerDown, 640, 360);
        screen.Pointer(Kind::PointerMove, 640, 380);
        shown.page.SetActive(false);
        screen.Pointer(Kind::PointerUp, 640, 380);
        shown.page.SetActive(true);
        screen.game.Run(60);
        InputEvent event;
        event.kind = Kind::Scroll;
        event.position = {640, 360};
        event.value = -4;
        UICamera::Handle(event);
        screen.game.Run(60);
        CHECK(float(shown.list->index) * 55 + shown.list->offset == doctest::Approx(330)); // four notches are six rows
    }
    SUBCASE("the focus stays with its entry and takes the list along") {
        for (int i = 0; i < 50; ++i) screen.Press(Key::DownArrow);
        screen.game.Run(60);
        REQUIRE(UICamera::Selected() != nullptr);
        CHECK(UICamera::Selected() == shown.RowAt(bottom));
        CHECK(shown.TextAt(bottom) == "49");
        for (int i = 0; i < 20; ++i) screen.Press(Key::UpArrow);
        screen.game.Run(60);
        CHECK(shown.TextAt(top) == "29");

        shown.list->Drag(5'000);
        CHECK(UICamera::Selected() == nullptr); // its entry is no longer there
    }
    SUBCASE("an arrow key leads back to what the wheel has taken just beyond the edge") {
        for (int i = 0; i < 50; ++i) screen.Press(Key::DownArrow);
        screen.game.Run(60);
        shown.list->Drag(-82);
        screen.game.Run();
        REQUIRE(shown.TextAt(bottom) != "49");
        screen.Press(Key::DownArrow);
        screen.game.Run(60);
        CHECK(shown.TextAt(bottom) == "49");
        CHECK(UICamera::Selected() == shown.RowAt(bottom));
    }
    SUBCASE("a gamepad's button that is held") {
        screen.Press(Key::DownArrow);
        InputEvent held;
        held.kind = Kind::KeyDown;
        held.key = Key::JoystickButton12;
        UICamera::Handle(held);
        screen.game.Run(100); // two seconds
        held.kind = Kind::KeyUp;
        UICamera::Handle(held);
        screen.game.Run(60);
        CHECK(shown.TextAt(bottom) == "22"); // at once, after 0.4 s and then every 0.08 s
    }
}

// ---- Rows of different heights ----

namespace {

/// A talk whose messages are 50, 60, 70, 50, … high.
struct Talk {
    explicit Talk(int count, float height = 440) {
        list->row = "inbox/Message";
        list->window->size.y = height;
        list->fill = [this](Object& row, int entry) {
            shown[&row] = entry;
            return 50 + 10 * float(entry % 3);
        };
        screen.game.Run();
        list->Show(count);
        screen.game.Run();
    }

    /// The entry at a height above the window's lower edge; -1: none.
    int EntryAt(float y) {
        for (Object* row : list->object.Children()) {
            const float below = row->Get<UIArea>()->offset.y;
            if (row->IsActive() && below <= y && y < below + 50 + 10 * float(shown[row] % 3)) return shown[row];
        }
        return -1;
    }

    TestScreen screen;
    std::map<const Object*, int> shown;
    Object& page = *Object::Spawn("ui/Page");
    UnevenList* list = Object::Spawn("ui/UnevenList", &page)->GetInChildren<UnevenList>();
};

} // namespace

TEST_CASE("a talk begins at its end, and nothing moves under the eyes of who reads further up") {
    Talk talk(100);
    CHECK(talk.EntryAt(1) == 99);
    CHECK(talk.EntryAt(51) == 98);
    talk.list->Extend(101);
    CHECK(talk.EntryAt(1) == 100);

    talk.list->Drag(-200);
    const int reading = talk.EntryAt(100);
    CHECK(reading < 99);
    talk.list->Extend(150);
    CHECK(talk.EntryAt(100) == reading);
    CHECK(!talk.list->IsAtEnd());

    talk.list->Drag(-1e6f);
    CHECK(talk.EntryAt(439) == 0);
    CHECK(talk.EntryAt(1) > 0);
    talk.list->Drag(1e6f);
    CHECK(talk.EntryAt(1) == 149);
    CHECK(talk.list->IsAtEnd());
}

TEST_CASE("a talk fills a high window, too") {
    Talk talk(100, 1400);
    CHECK(talk.EntryAt(1) == 99);
    CHECK(talk.EntryAt(1390) > 0);
}

TEST_CASE("a short talk stands at the lower edge, however it is dragged") {
    Talk talk(2);
    for (const float way : {0.0f, -300.0f, 300.0f}) {
        talk.list->Drag(way);
        CHECK(talk.EntryAt(1) == 1);
        CHECK(talk.EntryAt(61) == 0);
        CHECK(talk.EntryAt(200) == -1);
    }
    talk.list->Show(0);
    CHECK(talk.EntryAt(1) == -1);
}
