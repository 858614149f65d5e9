/*
 * Checks the widgets by sending them the messages or pointer events that a player would cause,
 * then reading what they show, keep or pass on. Simple ones are built from bare objects in a Game
 * and run frame by frame; those whose place on the screen matters are spawned from their layouts
 * on a TestScreen. Notes collects what a widget tells others, and many checks read and empty it in
 * one step. Several widgets take up their settings and saved values when they become active, so
 * their object stays inactive until its fields are set, and switching it off and on stands for
 * opening the page again.
 */
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/ui/widgets/ButtonBehaviours.h"
#include "game/ui/widgets/EventListener.h"
#include "game/ui/widgets/Fades.h"
#include "game/ui/widgets/GridPages.h"
#include "game/ui/widgets/OptionCyclers.h"
#include "game/ui/widgets/SelectableGrid.h"
#include "game/ui/widgets/StoredInput.h"
#include "game/ui/widgets/UIRadioButton.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIGrid.h"
#include "platform/ui/UIPlate.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

/// Notes the messages that it gets.
class Notes : public Component {
public:
    // A space follows each word, so order and repetition can be checked with one comparison: a
    // message that came twice reads "hi hi ".
    std::string heard;

    void Say(std::string word) { heard += word + ' '; }
    void OnSelectItem() { heard += "chosen "; }
    void OnUnSelectItem() { heard += "left "; }
    void Hear(EventListener* listener) { heard += listener->object.name + ' '; }
    void Take(const std::vector<std::string>& words) {
        for (const std::string& word : words) Say(word);
    }

    // Only what is listed here can be reached by name, through Send or a widget's functionName.
    // Hear is left out because it is handed over as a pointer to a member.
    static void Describe(Description<Notes>& notes) {
        notes.Messages<&Notes::Say, &Notes::Take, &Notes::OnSelectItem, &Notes::OnUnSelectItem>();
    }
};

// The folder is the first base, so it is there before the game begins and goes after the game has
// ended.
struct Game : TestFolder, TestGame {};

/// A grid with three items; the last one to the left of the others.
struct Row : Game {
    // The items stand at 0, 10 and -10. They were made in the order 0, 1, 2, but from left to
    // right they are 2, 0, 1, which tells the two ways of sorting apart.
    Row() {
        for (int i = 0; i < 3; ++i) {
            items[i] = &Object::Create(std::to_string(i), &grid.object);
            items[i]->Add<Notes>();
            items[i]->SetLocalPosition({i == 2 ? -10.0f : 10.0f * float(i), 0, 0});
        }
        grid.name = "cars";
        grid.saveSelected = true;
    }
    // Empties the notes as it reads them, so each check sees only what came since the last one.
    std::string Heard(int item) { return std::exchange(items[item]->Get<Notes>()->heard, ""); }

    Object* items[3];
    // The grid is made here, before the constructor's body runs, because the items need it as
    // their parent. It is still inactive when the constructor ends, and a test sets what else it
    // needs before switching it on.
    UIGridSelected& grid = []() -> UIGridSelected& {
        Object& host = Object::Create("Grid", &Object::Create("Window"));
        host.SetActive(false); // until it has its items
        host.Add<UIGrid>().cellWidth = 10;
        return host.Add<UIGridSelected>();
    }();
};

} // namespace

TEST_CASE("a click changes a switch wherever it falls on its row") {
    TestScreen screen;
    Object& page = *Object::Spawn("ui/Page");
    Object::Spawn("ui/SwitchRow", &page);
    const UICheckbox& knob = *page.GetInChildren<UICheckbox>();
    screen.game.Run();
    bool wasOn = false;
    // The left end, the middle and the right end of the row, all at the same height.
    for (const float x : {40, 640, 1238}) { // the last one on the switch itself
        screen.Click(x, 10);
        // The exchange returns the state before the click and notes the new one, so the switch
        // must differ from what it was: on, off, on.
        CHECK(knob.isChecked != std::exchange(wasOn, !wasOn));
    }
}

TEST_CASE("a button acts when it is told to") {
    using Trigger = ButtonTrigger::Trigger;
    // Every case goes through the same sequence, so the text shows both that the right moment was
    // heard and that no other was. Holding is heard once in each of the two frames.
    struct {
        Trigger trigger;
        const char* heard; // while the pointer comes, presses for two frames, releases, clicks and leaves
    } const cases[] = {{Trigger::OnClick, "hi "}, {Trigger::OnMouseOver, "hi "}, {Trigger::OnMouseOut, "hi "},
                       {Trigger::OnPress, "hi "}, {Trigger::OnRelease, "hi "},   {Trigger::OnHold, "hi hi "},
                       {Trigger::None, ""}};
    for (const auto& c : cases) {
        CAPTURE(int(c.trigger));
        Game game;
        Object& button = Object::Create("Button");
        const Notes& notes = button.Add<Notes>();
        UIButtonMessageParam& sender = button.Add<UIButtonMessageParam>();
        sender.trigger = c.trigger;
        sender.functionName = "Say";
        sender.parameter = "hi";
        game.Run();
        button.Send("OnHover", true);
        button.Send("OnPress", true);
        game.Run(2);
        button.Send("OnPress", false);
        button.Send("OnClick");
        button.Send("OnHover", false);
        game.Run();
        CHECK(notes.heard == c.heard);

        // A sender that is switched off stays silent even when it is told directly to send.
        sender.SetEnabled(false);
        sender.Send();
        CHECK(notes.heard == c.heard);
    }
}

TEST_CASE("of the radio buttons of a group one is active") {
    Game game;
    UIRadioButton* buttons[4];
    Object* pages[4];
    for (int i = 0; i < 4; ++i) {
        pages[i] = &Object::Create("Page");
        buttons[i] = &Object::Create("Button").Add<UIRadioButton>();
        // Buttons 0 to 2 form one group, and button 3 is alone in another.
        buttons[i]->myGroup = i == 3 ? 2 : 1;
        // The same page is switched on and off by its button, so the page's state must agree with
        // isActive at any time.
        buttons[i]->onActivateEnable = buttons[i]->onDeActivateDisable = {pages[i]};
    }
    const auto active = [&] {
        std::string all;
        for (int i = 0; i < 4; ++i) {
            CHECK(pages[i]->IsActive() == buttons[i]->isActive);
            if (buttons[i]->isActive) all += std::to_string(i);
        }
        return all;
    };
    game.Run();
    // Begins with none active, so that the result comes from the clicks alone.
    for (UIRadioButton* button : buttons) button->object.Send("DeActivate");
    // Button 3 comes on in its own group and isn't touched by the others. Button 1 comes on, is
    // clicked again, and gives way to 2, which leaves "23".
    for (const int clicked : {3, 1, 1, 2}) buttons[clicked]->object.Send("OnClick");
    CHECK(active() == "23");
}

TEST_CASE("a way to drive is chosen with a click, and the page tells how it goes") {
    TestFolder folder;
    TestScreen screen;
    const Object& page = *Object::Spawn("settings/Driving", Object::Spawn("ui/Page"));
    // Strings together the names of all ways that look chosen, so two at once would give a longer
    // name and fail, and none an empty one.
    const auto chosen = [&] {
        screen.game.Run();
        std::string all;
        for (const Object* way : page.FindChild("Ways")->Children())
            if (way->GetInChildren<UIPlate>()->look == "chosen") all += way->name;
        return all;
    };
    // The folder is new, so this is what holds before the player has chosen anything.
    CHECK(chosen() == "Keyboard");
    for (const std::string way : {"Joypad", "Steering"}) {
        CAPTURE(way);
        page.FindChild("Ways/" + way)->Send("OnClick");
        CHECK(chosen() == way);
        CHECK(controlType.Get() == way);
        CHECK(page.FindChild("HowTo")->Get<UILabel>()->text == Translations::Get("How to drive: " + way));
        CHECK(page.FindChild("Right/JoypadSensitivity")->IsActive() == (way == "Joypad"));
    }
}

TEST_CASE("a grid has one chosen item and remembers it") {
    Row row;
    row.grid.object.SetActive(true);
    CHECK(row.grid.Selected() == row.items[0]);
    CHECK(row.Heard(0) == "left chosen "); // all begin unchosen
    CHECK(row.Heard(1) == "left ");

    // The argument says whether to go round at the end: from the first item, false stays there and
    // true leads to the last one.
    row.grid.GoBack(false);
    CHECK(row.grid.Selected() == row.items[0]);
    row.grid.GoBack(true);
    CHECK(row.grid.Selected() == row.items[2]);
    CHECK(row.Heard(2) == "left chosen ");
    CHECK(row.Heard(0) == "left ");
    row.grid.GoNext(false);
    CHECK(row.grid.Selected() == row.items[2]);
    // The key is made of the grid's name, set to "cars" in Row, and the value is the index of the
    // item.
    CHECK(Preferences::Get("cars_selected") == 2);

    // While freez is set, Select does nothing. ForceSelected gets through and must leave the flag
    // as it was.
    row.grid.freez = true;
    row.grid.Select(row.items[1]);
    CHECK(row.grid.Selected() == row.items[2]);
    row.grid.ForceSelected(row.items[1]);
    CHECK(row.grid.Selected() == row.items[1]);
    CHECK(row.grid.freez);

    row.grid.freez = false;
    // Choosing nothing isn't saved, so item 1, the last real choice, comes back when the grid is
    // opened again.
    row.grid.Select(nullptr);
    CHECK(row.grid.Selected() == nullptr);
    row.grid.object.SetActive(false);
    row.grid.object.SetActive(true);
    CHECK(row.grid.Selected() == row.items[1]);

    // Two marks for three items. With item 2 chosen, which is beyond the marks, the first mark is
    // the one that is on.
    Object& marks = Object::Create("Marks");
    Paging& paging = marks.Add<Paging>();
    row.grid.forwardOnSelect = {&marks};
    for (int i = 0; i < 2; ++i) {
        Object& mark = Object::Create("Mark", &marks);
        Object::Create("icon", &mark);
        Object::Create("icon_d", &mark);
        paging.buttons.push_back(&mark.Add<PaggingButtonClick>());
    }
    const auto isMarked = [&](int i) { return paging.buttons[std::size_t(i)]->object.FindChild("icon_d")->IsActive(); };
    row.grid.Select(row.items[2]); // has no mark
    CHECK((isMarked(0) && !isMarked(1)));
    row.grid.Select(row.items[1]);
    CHECK((!isMarked(0) && isMarked(1)));

    row.Run(200); // it comes to the middle and stays chosen there
    CHECK(row.grid.Selected() == row.items[1]);
    CHECK(row.items[1]->Position().Length() < 0.1f);

    // An empty grid must bear being asked to go on, even round the end, where there is no item to
    // land on.
    row.grid.Clear();
    row.Run();
    row.grid.GoNext(true);
    row.grid.GoBack(true);
    CHECK(row.grid.Selected() == nullptr);
}

TEST_CASE("a row of cards follows the player's choice") {
    TestFolder folder;
    TestScreen screen;
    Object& row = *Object::Spawn("ui/CardRow", Object::Spawn("ui/Page")); // 600 wide, a card every 270
    for (int i = 0; i < 4; ++i) Object::Spawn("ui/GridCard", row.FindChild("Cards"));
    UIGridSelected& grid = *row.GetInChildren<UIGridSelected>();
    grid.CalculatedSorted();
    // Waits for the movement to end before looking, since the chosen card is in the middle only
    // then.
    const auto chosen = [&] {
        screen.game.Run(150);
        CHECK(UICamera::ObjectAt({640, 360}) == grid.Selected()); // it stands in the middle
        return grid.GetSelectedIndex(grid.Selected());
    };
    CHECK(chosen() == 0);
    // The next card stands 270 to the right, at 910. The row reaches from 340 to 940, so the click
    // still falls inside it.
    screen.Click(640 + 270, 360);
    CHECK(chosen() == 1);

    screen.Pointer(InputEvent::Kind::PointerDown, 640, 360);
    // Drags 400 to the left in steps of 20. From card 1 that is 400 / 270, or about 1.48 cards,
    // just under the half where card 3 would be nearer than card 2.
    for (int moved = 0; moved <= 400; moved += 20) {
        screen.Pointer(InputEvent::Kind::PointerMove, 640.0f - float(moved), 360);
        screen.game.Run();
    }
    // The pointer rests before it is let go, so only the distance counts and not the speed of the
    // drag.
    screen.game.Run(20); // no flick
    screen.Pointer(InputEvent::Kind::PointerUp, 240, 360);
    CHECK(chosen() == 2); // nearer than the one after it

    // The first press reaches the last of the four cards, and the second must stay there.
    screen.Press(Key::RightArrow);
    screen.Press(Key::RightArrow);
    CHECK(chosen() == 3);
    row.FindChild("View")->Send("OnScroll", 1.0f);
    CHECK(chosen() == 2);
    CHECK(UICamera::Selected() == grid.Selected());
}

TEST_CASE("a grid can stand in the order of the world") {
    Row row;
    row.grid.sortType = UIGridSelected::SortType::x;
    row.grid.object.SetActive(true);
    CHECK(row.grid.Selected() == row.items[2]);
}

TEST_CASE("what the player writes and switches is remembered, passwords aside") {
    Game game;
    // Makes a new field each time, as opening the page again would, so whatever it shows has come
    // from the preferences. The keys are set before it becomes active and loads.
    const auto open = [&](bool isPassword) {
        Object& made = Object::Create("Field");
        made.SetActive(false);
        UIInput& input = made.Add<UIInput>();
        input.isPassword = isPassword;
        UIInputDynamic& kept = made.Add<UIInputDynamic>();
        kept.loadFromPrefKey = kept.saveToPrefKey = isPassword ? "word" : "name";
        made.Add<UICheckbox>();
        made.Add<UICheckboxDynamic>().checkKey = "box";
        made.SetActive(true);
        game.Run();
        return &made;
    };
    // The password comes second. Both rounds share the key "box", so the box is left switched off
    // by the second one.
    for (const bool isPassword : {false, true}) {
        Object* field = open(isPassword);
        CHECK(field->Get<UIInput>()->text == "");
        // Gets the text so far and one letter, and returns what to add: nothing for a digit,
        // otherwise the letter itself. "No2ra" thus becomes "Nora", and the letter of several
        // bytes at the end must come through whole.
        field->Get<UIInput>()->validator = [](std::string_view, std::string_view letter) {
            return letter >= "0" && letter <= "9" ? std::string() : std::string(letter);
        };
        field->Send("OnInput", "No2ra ن");
        field->Get<UICheckbox>()->isChecked = !isPassword;
        game.Run();
        CHECK(field->Get<UIInput>()->text == "Nora ن");
    }
    CHECK(open(false)->Get<UIInput>()->text == "Nora ن");
    CHECK(open(true)->Get<UIInput>()->text == "");
    CHECK_FALSE(open(false)->Get<UICheckbox>()->isChecked); // it was switched off again
    // Looks for the key itself, because an empty field could also mean that the password was saved
    // and merely not shown.
    CHECK_FALSE(PlayerPrefsWrapper::HasKey("word"));
}

TEST_CASE("listeners of a group are a choice") {
    Game game;
    Notes& notes = Object::Create("Notes").Add<Notes>();
    EventListener* listeners[3];
    for (int i = 0; i < 3; ++i) {
        listeners[i] = &Object::Create(std::to_string(i)).Add<EventListener>();
        // Listeners 0 and 1 share group 4, while -1 means no group.
        listeners[i]->radiobuttonGroup = i == 2 ? -1 : 4;
        listeners[i]->OnClicked.Listen(notes, &Notes::Hear);
    }
    game.Run();
    for (const int clicked : {0, 1, 2}) listeners[clicked]->object.Send("OnClick");
    CHECK(notes.heard == "0 1 2 ");
    // All three clicks were passed on, but only a group keeps a choice: 1 took over from 0, and 2
    // neither became active nor disturbed 1.
    CHECK_FALSE(listeners[0]->IsActive());
    CHECK(listeners[1]->IsActive());
    CHECK_FALSE(listeners[2]->IsActive());
    // With this set, a click on the active listener switches it off and leaves its group without a
    // choice.
    listeners[1]->enableRadioUnselect = true;
    listeners[1]->object.Send("OnClick");
    CHECK_FALSE(listeners[1]->IsActive());
}

TEST_CASE("a fade can turn round, and leaves things as they were") {
    Game game;
    Object& page = Object::Create("Page");
    const UIPanel& panel = page.Add<UIPanel>();
    game.Run();
    FadeInOutWidgets::showHideGO(&page, false, 0.5f);
    game.Run(10);
    // About two fifths of the fade have passed. doctest multiplies epsilon by one plus the larger
    // value, so alpha may lie roughly 0.08 to either side.
    CHECK(panel.alpha == doctest::Approx(0.6f).epsilon(0.05));
    // Turns round while the first fade is still under way, which must not finish later and hide
    // the page after all.
    FadeInOutWidgets::showHideGO(&page, true, 0.5f);
    game.Run(40);
    CHECK(panel.alpha == 1);

    FadeInOutWidgets::showHideGO(&page, false, 0);
    game.Run(2);
    CHECK_FALSE(page.IsActive());
    // The page is hidden by being inactive, not by staying transparent. Had alpha remained at 0,
    // the page would be invisible when next switched on.
    CHECK(panel.alpha == 1);
}

TEST_CASE("a hint and a badge that were seen never come back") {
    Game game;
    // The second round makes new objects with the same names, so only what was saved in the first
    // one can keep the hint and the badge away.
    for (const bool isNew : {true, false}) {
        Object& hint = Object::Create("Hint");
        Object& page = Object::Create("Page");
        page.SetActive(false);
        FadeOutLabel& label = page.Add<FadeOutLabel>();
        label.target = &hint;
        label.fadeSpeed = 0.1f;
        page.SetActive(true);
        Object& button = Object::Create("Button", &page);
        Object& badge = Object::Create("Badge", &button);
        badge.Add<NewFeatureNotifecation>();
        game.Run();
        CHECK(hint.IsActive() == isNew);
        CHECK(badge.IsActive() == isNew);
        // The click is for the badge and the press for the hint, which then needs some of the ten
        // frames to fade.
        button.Send("OnClick");
        page.Send("OnPress", true);
        game.Run(10);
        CHECK_FALSE(hint.IsActive());
        CHECK_FALSE(badge.IsActive());
        page.Destroy();
        game.Run();
    }
}

TEST_CASE("a button of choices remembers the chosen one and tells it, or all others") {
    const Game game;
    Notes& notes = Object::Create("Listener").Add<Notes>();
    Object& button = Object::Create("Places");
    button.SetActive(false); // until it has its choices
    auto& places = button.Add<qumel_selectFromList>();
    places.list = {"a", "b", "All"};
    places.prefKey = "place";
    places.forwardTo = notes.object;
    places.function = "Take";
    // A saved choice that is no longer in the list must lead to the first one, not to none.
    PlayerPrefsWrapper::SetString("place", "elsewhere");
    button.SetActive(true);
    // Each round checks first and clicks afterwards: a, b, then "All", which tells a and b but is
    // saved under its own name, then a again. The click of the last round moves on to b, which is
    // what the button tells when it is opened again.
    for (const auto& [heard, kept] : {std::pair("a ", "a"), {"b ", "b"}, {"a b ", "All"}, {"a ", "a"}}) {
        CHECK(std::exchange(notes.heard, "") == heard);
        CHECK(PlayerPrefsWrapper::GetString("place") == kept);
        places.OnClick();
    }
    button.SetActive(false);
    notes.heard.clear();
    button.SetActive(true);
    CHECK(notes.heard == "b ");
}

TEST_CASE("a button of minutes keeps the seconds that it knows") {
    // 330 seconds count as 5 whole minutes. Where 5 is on offer the 330 stay as they are and a
    // click goes on to 10; where it isn't, the first time, 3 minutes, takes their place. With a
    // single time a click changes nothing.
    const struct {
        int before;
        std::vector<int> times;
        int shown, afterClick; // seconds
    } cases[] = {{0, {3, 5}, 300, 180}, {330, {3, 5, 10}, 330, 600}, {330, {3, 10}, 180, 600}, {600, {10}, 600, 600}};
    for (const auto& [before, times, shown, afterClick] : cases) {
        CAPTURE(before);
        const Game game;
        // Zero means that nothing was saved; the button then has to come out at 300 by itself.
        if (before) matchTime = before;
        Object& button = Object::Create("Minutes");
        button.SetActive(false);
        auto& minutes = button.Add<qumel_changeTimeButton>();
        minutes.times = times;
        button.SetActive(true);
        CHECK(matchTime == shown);
        minutes.OnClick();
        CHECK(matchTime == afterClick);
    }
}
