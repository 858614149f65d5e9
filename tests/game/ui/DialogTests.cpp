/*
 * Opens dialogs, answers them by click, key or direct press, and checks what the asker hears, what
 * stays open and where the focus goes afterwards. A dialog is given the object that asks; its
 * button sends that object a message by name, and Asker writes it into a string that the test
 * reads and empties. Tests run the frames themselves, about 50 to a second, so waiting times
 * appear as counts of frames. A Ref turns false when its object is destroyed, which is how closing
 * is seen. The language and the list of answers not to ask for again are static, so tests that
 * change them put them back.
 */
#include "game/ui/screens/Captcha.h"
#include "game/ui/screens/DontAskAgain.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/screens/Message.h"
#include "platform/base/Table.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIPlate.h"
#include "tests/support/ClickOn.h"
#include "tests/support/PressKey.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

/// Opens dialogs, and notes what their buttons send.
class Asker : public Component {
public:
    std::string heard;

    void OnOK(std::string written) { heard += "OK " + written; }
    void onDeleteYes() { heard += "yes "; }
    void onDeleteNo() { heard += "no "; }
    void onOverrideYes() { heard += "replaced "; }
    // Writes nothing, so a test that answers no to this question expects an empty string.
    void onOverrideNo() {}

    static void Describe(Description<Asker>& asker) {
        // Buttons send their messages by name, so a method has to be listed here to be found.
        asker.Messages<&Asker::OnOK, &Asker::onDeleteYes, &Asker::onDeleteNo, &Asker::onOverrideYes,
                       &Asker::onOverrideNo>();
    }
};

struct DialogGame {
    DialogGame() {
        // Screens are kept statically; one left open by an earlier test would upset the counts of
        // the Escape test, which expects exactly 1 and then 0.
        GuiManager::ClearGui();
        manager.Add<GuiManager>();
    }
    void Press(Key key) { PressKey(screen.game, key); }
    // Empties the string as it reads it, so each check sees only what came since the last one.
    std::string Heard() { return std::exchange(asker.heard, ""); }

    const TestFolder data;
    TestScreen screen;
    Object& manager = Object::Create("Manager");
    Object& sender = Object::Create("Sender");
    Asker& asker = sender.Add<Asker>();
};

// Tests that walk through this table also cover a dialog that is added to it later, without a
// change here.
const std::map<std::string, DialogRow>& AllDialogs() { return Table<std::map<std::string, DialogRow>>("dialogs"); }

} // namespace

TEST_CASE("each dialog's words fit in every language on every screen") {
    DialogGame game;
    for (const auto language : {LanguageCode::EN, LanguageCode::AR, LanguageCode::ES}) {
        Translations::SwitchLanguageTo(language);
        // At a height of 720 these are the shapes 4:3, 16:9 and 20:9.
        for (const float width : {960.0f, 1280.0f, 1600.0f}) {
            UICamera::screenSize = {width, 720};
            for (const auto& [name, row] : AllDialogs()) {
                CAPTURE(name);
                CAPTURE(width);
                CAPTURE(Translations::GetReadableName(language));
                const Object& dialog = *Dialogs::Show(name, &game.sender, row.example);
                game.screen.game.Run(4);
                // Holds both ways: a row of the kind Dialog must have a translated title, and a
                // row of another kind must not have one.
                CHECK((row.kind == DialogRow::Kind::Dialog) == Translations::Has(name + " title"));
                for (const UILabel* label : dialog.GetAllInChildren<UILabel>(Object::Include::OnlyActive)) {
                    CAPTURE(label->text);
                    CHECK(label->Fits());
                }
                const UIPlate& plate = *dialog.GetInChildren<UIPlate>();
                const Rect onScreen = *UIBoundsOf(plate.object);
                // Leaves 40 units in each direction: on the narrowest screen a plate may be 920
                // wide, and 680 high on all of them.
                CHECK(onScreen.Size().x <= width - 40);
                CHECK(onScreen.Size().y <= 680);
                // Goes at once, so that the next row is measured with no dialog before it still
                // open.
                dialog.Get<Message>()->object.DestroyNow();
            }
        }
    }
    Translations::SwitchLanguageTo(LanguageCode::EN);
}

TEST_CASE("a long word to the player leaves the speedometer free on the narrowest screen") {
    DialogGame game;
    UICamera::screenSize = {960, 720};
    const std::string message =
        "Abdulrahman: Meet me at the dunes behind the harbour when the sun is low, and bring the jeep";
    for (const std::string& text : {std::string("+10 NOS"), message, Translations::Get("AccountIsTaken")}) {
        const Object& label = *Dialogs::ShowCustomLabelMessage(text, Color::White, 3);
        game.screen.game.Run(4);
        const Vector2 plate = UIBoundsOf(label.GetInChildren<UIPlate>()->object)->Size();
        const Vector2 words = label.GetInChildren<UILabel>()->TextSize();
        // The two bounds work against each other: the plate has to stay under 420 of the 960
        // units, yet exceed its words by more than 20 both ways. The long message can only meet
        // both by breaking into lines.
        CHECK(plate.x < 420);
        CHECK(plate.x > words.x + 20);
        CHECK(plate.y > words.y + 20);
    }
}

TEST_CASE("each button of each dialog sends its message to whoever asked") {
    DialogGame game;
    Object& nobody = Object::Create("Nobody"); // which shows in the log what it was sent
    for (const auto& [name, row] : AllDialogs()) {
        for (std::size_t i = 0; i < row.buttons.size(); ++i) {
            CAPTURE(name);
            CAPTURE(i);
            // Opened anew for each button, since the press before may have closed it.
            const Ref<Object> dialog = Dialogs::Show(name, &nobody, row.example);
            game.screen.game.Run();
            dialog->Get<Message>()->Press(i);
            const std::string& sends = row.buttons[i].sends;
            if (!sends.empty()) CHECK(game.screen.game.Logged("nobody on Nobody answers to " + sends));
            game.screen.game.Run();
            // A button that sends nothing closes even a dialog that stays open, because nobody
            // would hear of it and close the dialog later.
            CHECK(bool(dialog) == (row.staysOpen && !row.buttons[i].sends.empty())); // then whoever asked closes it
            if (!dialog) continue;
            // A dialog that stays open must be ready for a second try, so the button may not
            // remain pressed in.
            CHECK(!dialog->Get<Message>()->Buttons[i]->object.Get<UIButton>()->IsDown());
            dialog->DestroyNow();
        }
    }
}

TEST_CASE("what the player wrote goes with the message") {
    DialogGame game;
    for (const Key confirms : {Key::Return, Key::JoystickButton0}) {
        const Ref<Object> dialog = Dialogs::ShowEnterNameMessage(&game.manager, "");
        MessageButton& confirm = *dialog->Get<Message>()->Buttons[0];
        // The dialog was opened for the manager's object; its answer is led to the Asker instead,
        // where the test can read it.
        confirm.Receiver = game.sender;
        game.screen.game.Run();
        CHECK(!confirm.object.IsActive()); // a name can't be empty
        game.screen.Type(" ");
        CHECK(!confirm.object.IsActive());
        game.screen.Type("Noura");
        CHECK(confirm.object.IsActive());
        game.Press(confirms);
        // Two blanks: one is written by OnOK, the other was typed. A blank alone doesn't count as
        // a name, but it isn't cut off from one either.
        CHECK(game.Heard() == "OK  Noura");
        CHECK(!dialog);
    }
}

TEST_CASE("a double click that falls into one frame answers once") {
    DialogGame game;
    const Object* const dialog = Dialogs::ShowDeleteReplayConfirmation(&game.sender);
    game.screen.game.Run(2);
    const Object& button = dialog->Get<Message>()->Buttons[0]->object;
    const Vector2 pixel = UICamera::Of(button)->ToScreen(button.Position());
    using Kind = InputEvent::Kind;
    // No frame runs between these four events, so the second click arrives before the game has had
    // a frame to clear the answered dialog away.
    for (const Kind kind : {Kind::PointerDown, Kind::PointerUp, Kind::PointerDown, Kind::PointerUp})
        game.screen.Pointer(kind, pixel.x, UICamera::screenSize.y - pixel.y);
    CHECK(game.Heard() == "yes ");
}

TEST_CASE("a key that is held answers only the first of two dialogs") {
    DialogGame game;
    GuiManager::SetGui("ui/Page");
    const InputEvent down{.kind = InputEvent::Kind::KeyDown, .key = Key::Return};
    for (int i = 0; i < 2; ++i) {
        Dialogs::ShowDeleteReplayConfirmation(&game.sender);
        game.screen.game.Run(2);
        // There is no KeyUp between the rounds, so for the second dialog this is a repeat of a
        // press that has already been answered.
        UICamera::Handle(down);
    }
    CHECK(game.Heard() == "yes ");
    game.Press(Key::Return); // the key has come up, but this is the same press
    game.screen.game.Run(30);
    game.Press(Key::Return);
    CHECK(game.Heard() == "yes ");
}

TEST_CASE("a key that went down before the player could read what came by itself doesn't close it") {
    DialogGame game;
    // Interrupt marks the dialog as one that came by itself, not by something the player did.
    const Ref<Object> dialog = Dialogs::Interrupt(Dialogs::ShowDeleteReplayConfirmation(&game.sender));
    game.screen.game.Run(2);
    UICamera::Handle({.kind = InputEvent::Kind::KeyDown, .key = Key::Return});
    // Held for over a second, the early press still doesn't count, neither while it lasts nor when
    // the key comes up. Only a new press answers.
    game.screen.game.Run(60);
    UICamera::Handle({.kind = InputEvent::Kind::KeyUp, .key = Key::Return});
    CHECK(dialog);
    game.Press(Key::Return);
    CHECK(game.Heard() == "yes ");
}

TEST_CASE("Escape answers a dialog and leaves the screen behind it open") {
    DialogGame game;
    GuiManager::SetGui("ui/Page");
    Dialogs::ShowDeleteReplayConfirmation(&game.sender);
    game.screen.game.Run();
    game.Press(Key::Return);
    CHECK(game.Heard() == "yes ");

    Dialogs::ShowDeleteReplayConfirmation(&game.sender);
    game.screen.game.Run();
    game.Press(Key::Escape);
    CHECK(game.Heard() == "no ");
    // One Escape does one thing: it answered the dialog, and the page takes the next one.
    CHECK(GuiManager::ElementsCount() == 1);
    game.Press(Key::Escape);
    CHECK(GuiManager::ElementsCount() == 0);
}

TEST_CASE("Escape leaves every dialog") {
    DialogGame game;
    for (const auto& [name, row] : AllDialogs()) {
        if (row.kind != DialogRow::Kind::Dialog) continue;
        CAPTURE(name);
        // Opened without anyone who asks, so the dialog has to close by its own doing.
        const Ref<Object> dialog = Dialogs::Show(name);
        game.screen.game.Run();
        if (!row.inputs.empty()) game.Press(Key::Escape); // lets go of the text
        game.Press(Key::Escape);
        CHECK(!dialog); // nobody is there who would close it later
    }
}

TEST_CASE("the focus comes back after two dialogs in a row") {
    DialogGame game;
    Object& behind = Object::Create("behind");
    UICamera::Select(&behind);
    Dialogs::ShowLeaveClubConfirmation(&game.sender);
    game.screen.game.Run();
    // This replaces the first dialog while the focus is in it. What the second one remembers must
    // therefore be what lay behind the first, as the first no longer exists when the focus
    // returns.
    Dialogs::ShowDeleteReplayConfirmation(&game.sender);
    game.screen.game.Run(2);
    game.Press(Key::Escape);
    CHECK(UICamera::Selected() == &behind);
}

TEST_CASE("who has answered what a click asked goes on with his line, instead of asking again by its first blank") {
    DialogGame game;
    Object& page = *GuiManager::SetGui("ui/Page");
    Object& line = *Object::Spawn("ui/Input", &page);
    Object& button = *Object::Spawn("ui/Plate", &page);
    // Moves the button away from the line, so that each click meets only the one it is meant for.
    button.Get<UIArea>()->offset.y = 200;
    game.screen.game.Run();
    ClickOn(line);
    ClickOn(button);
    const Ref<Object> dialog = Dialogs::ShowDeleteReplayConfirmation(&game.sender);
    game.screen.game.Run(2);
    ClickOn(dialog->Get<Message>()->Buttons[0]->object);
    CHECK(!dialog);
    // The button was clicked last, but the line had the focus before it, and that is where the
    // player goes on writing.
    CHECK(UICamera::Selected() == &line);
}

TEST_CASE("from a screen that an answer opens, keys come back to what had asked") {
    DialogGame game;
    Object& behind = Object::Create("behind");
    UICamera::SelectByKey(behind);
    game.screen.game.Run();
    const Ref<Object> dialog = Dialogs::ShowEnterNameMessage(&game.sender, "Noura");
    game.screen.game.Run(2);
    // The card opens while the dialog still has the focus. Once the dialog is gone, closing the
    // card has to lead further back, to what was selected before the dialog.
    Object* const opened = GuiManager::PushGui("ui/Card");
    dialog->DestroyNow();
    UICamera::Select(opened);
    GuiManager::OnEscape();
    CHECK(UICamera::Selected() == &behind);
}

TEST_CASE("dialogs, waiting signs and labels take turns among themselves") {
    DialogGame game;
    // Replaced dialogs are looked at only after a frame has run.
    const auto run = [&] { game.screen.game.Run(); };
    const Ref<Object> question = Dialogs::ShowLeaveClubConfirmation(&game.sender);
    const Ref<Object> sign = Dialogs::ShowPleaseWait();
    const Ref<Object> label = Dialogs::ShowRoomIsFull();
    run();
    // One of each sort can be open at the same time; none of the three pushes another out.
    CHECK(question);
    CHECK(sign->name == "Progress");
    CHECK(label->name == "label");

    const Ref<Object> name = Dialogs::ShowEnterNameMessage(&game.sender, "Noura");
    run();
    CHECK(!question);
    // A new question takes away the waiting sign as well as the old question, but leaves the
    // label.
    CHECK(!sign);
    CHECK(label);
    const Ref<Object> empty = Dialogs::ShowEnterTextToProceed(&game.sender);
    run();
    CHECK(name);
    Dialogs::ShowCustomMessage("Hello");
    run();
    CHECK(name); // it isn't replaced
    // The dialog for the name stays while those opened after it replace each other: the custom
    // message pushed out the empty one.
    CHECK(!empty);

    // A tenth of a second is 5 frames: the sign is still there after 4 and gone after 7.
    Dialogs::ShowConnecting(0.1f);
    game.screen.game.Run(4);
    CHECK(Dialogs::lastProgress);
    game.screen.game.Run(3);
    CHECK(!Dialogs::lastProgress);

    Dialogs::ShowServerIsUnderMaintenance();
    const Object* const notice = Dialogs::serverUnderMaintenance.Get();
    Dialogs::ShowServerIsUnderMaintenance();
    // A second notice isn't opened over the first; the same object stays.
    CHECK(Dialogs::serverUnderMaintenance.Get() == notice);

    CHECK(!Dialogs::Show("NoSuchDialog"));
    CHECK(game.screen.game.Logged("Can not find prefab Messages/NoSuchDialog"));
}

TEST_CASE("who has sent nothing can write at once when he has read so") {
    DialogGame game;
    Message& question = *Dialogs::Show("CreateGroup", &game.sender)->Get<Message>();
    game.screen.game.Run(2);
    const Rect button = *UIBoundsOf(question.Buttons[0]->object);
    // Bounds are counted from the middle of the screen with y upwards, clicks from the upper left
    // with y downwards, and 640 and 360 are the middle of 1280 by 720. The point lies 10 units
    // inside the button's lower left corner: a corner at -100, -50 is clicked at 550, 400.
    game.screen.Click(640 + button.low.x + 10, 360 - button.low.y - 10);
    CHECK(game.Heard() == "OK ");
    Dialogs::ShowEnterTextToProceed(nullptr);
    game.screen.game.Run();
    game.Press(Key::Return);
    // The first dialog has stayed open under the second, and its input has the focus again without
    // a click.
    CHECK(UICamera::Selected() == &question.Inputs[0]->object);
}

TEST_CASE("a ban needs a whole number of days") {
    DialogGame game;
    std::string banned;
    const Ref<Object> dialog =
        Dialogs::ShowAdminBanMessage([&](std::string reason, int days) { banned = Text(reason, ' ', days); });
    Message& message = *dialog->Get<Message>();
    game.screen.game.Run();
    message.Inputs[0]->SetText("Insults");
    for (const auto& [days, answer] :
         {std::pair("", ""), {"2 weeks", ""}, {"1.5", ""}, {"0", ""}, {" 14 ", "Insults 14"}}) {
        CAPTURE(days);
        CHECK(dialog);
        message.Inputs[1]->SetText(days);
        message.Press(0);
        game.screen.game.Run();
        CHECK(banned == answer);
        // After a refusal the focus is on the days, the input that has to be corrected.
        CHECK((!dialog || UICamera::Selected() == &message.Inputs[1]->object));
    }
    CHECK(!dialog);
}

TEST_CASE("keys move within a dialog, not among what lies behind it") {
    DialogGame game;
    Scene::Load("Dialogs");
    game.screen.game.Run(5);
    // Gives the focus to something on the page, so that there is a place for it to come back to.
    game.Press(Key::DownArrow);
    const Object* const before = UICamera::Selected();
    const Ref<Object> dialog = Dialogs::ShowLeaveClubConfirmation(nullptr);
    game.screen.game.Run(3);
    std::string focused;
    for (const Key key : {Key::LeftArrow, Key::DownArrow, Key::RightArrow, Key::UpArrow, Key::RightArrow}) {
        game.Press(key);
        CHECK(&UICamera::Selected()->Root() == dialog.Get());
        focused += UICamera::Selected()->name + ' ';
    }
    // The focus starts on First. Left leads to Second, down finds nothing below, right leads back,
    // and up and right find nothing more: at an edge the focus stays instead of jumping round.
    CHECK(focused == "Second Second First First First ");
    // The click hits nothing, and must neither close the dialog nor take its focus, or Return
    // wouldn't answer it.
    game.screen.Click(5, 5); // beside it
    game.Press(Key::Return);
    CHECK(!dialog);
    CHECK(UICamera::Selected() == before);
}

TEST_CASE("every dialog can be tried and closed on the page that shows them all") {
    DialogGame game;
    Scene::Load("Dialogs");
    game.screen.game.Run(5);
    for (const char* name : {"LeaveClubConfirmation", "ReportPlayerText"}) {
        CAPTURE(name);
        Object::FindAnywhere(name)->Send("OnClick");
        game.screen.game.Run(2);
        const Ref<Message> dialog = Object::FindFirst<Message>();
        // The test ends here if no dialog has come, since the next line uses it.
        REQUIRE(dialog);
        dialog->StepBack();
        game.screen.game.Run();
        CHECK(!dialog);
    }
}

TEST_CASE("a code must be typed exactly, and is asked for again also in a pause") {
    DialogGame game;
    TimeScale pause;
    // With the game's time standing still, a wait counted in that time would never end and the
    // question wouldn't come again.
    pause.Set(0);
    Captcha& captcha = game.sender.Add<Captcha>();
    bool isThrough = false;
    captcha.Show([&](bool success) { isThrough = success; });
    const std::string code = captcha.captchaString;
    CHECK(code.size() == 5);
    const auto answer = [&](const std::string& text) {
        game.screen.game.Run();
        // Looked up each time, because the second question is a new dialog. It still shows the
        // code that was read at the start.
        Message& message = *Dialogs::lastMsg->Get<Message>();
        CHECK(message.Captions[1]->text == code);
        message.Inputs[0]->SetText(text);
        message.Press(0);
        game.screen.game.Run();
    };
    // The right code with one letter too many: comparing only the beginning would let it pass.
    answer(code + 'X');
    CHECK(!Dialogs::lastMsg);
    CHECK(!isThrough);
    game.screen.game.Run(51); // a second
    answer(code);
    CHECK(isThrough);
}

TEST_CASE("who sends again right after a wrong code keeps what he types into the new question") {
    DialogGame game;
    Captcha& captcha = game.sender.Add<Captcha>();
    captcha.Show({});
    // A wrong answer has the question come again after a moment. The Show below gets ahead of
    // that.
    captcha.OnOK("wrong");
    captcha.Show({});
    const Ref<Object> question = Dialogs::lastMsg;
    // Longer than the second after which the question would have come by itself, which would
    // replace this one and lose what was typed.
    game.screen.game.Run(60);
    CHECK(question);
}

TEST_CASE("who sends something for the third time within a minute has to type a code first") {
    DialogGame game;
    int sent = 0;
    const auto send = [&] { Captcha::Before([&] { ++sent; }); };
    for (int i = 0; i < 3; ++i) send();
    // Two go at once, while the third is kept and runs only when its code is right.
    CHECK(sent == 2);
    game.screen.game.Run();
    Message& question = *Dialogs::lastMsg->Get<Message>();
    question.Inputs[0]->SetText(Captcha::Instance->captchaString);
    question.Press(0);
    CHECK(sent == 3);
    send();
    CHECK(sent == 4);
    // 61 seconds, so the minute is over and two more go without a code: 4 and 2 make 6.
    game.screen.game.Run(61 * 50);
    for (int i = 0; i < 2; ++i) send();
    CHECK(sent == 6);
    // DialogGame doesn't hold this manager, so the test destroys it itself.
    Manager::Get().object.DestroyNow();
}

TEST_CASE("who doesn't want to be asked again has answered") {
    DialogGame game;
    // The list is static: an answer left in it would keep the first question from being shown.
    DontAskAgain::DontAskAgainList.clear();
    const auto ask = [&] { return Dialogs::ShowOverrideReplayConfirmation(&game.sender); };
    const auto answer = [&](bool ticks, std::size_t button) {
        game.screen.game.Run();
        Message& question = *Dialogs::lastMsg->Get<Message>();
        if (ticks) question.again->object.Get<UICheckbox>()->OnClick();
        // Button 0 is yes and button 1 is no.
        question.Press(button);
        game.screen.game.Run();
        return game.Heard();
    };
    ask();
    CHECK(answer(false, 0) == "replaced ");
    ask();
    CHECK(answer(true, 1) == ""); // no is no answer for later
    ask();
    CHECK(answer(true, 0) == "replaced ");
    // No dialog comes, and the remembered yes is sent at once, as if the button had been pressed.
    CHECK(!ask());
    CHECK(game.Heard() == "replaced ");
    DontAskAgain::DontAskAgainList.clear();
}

TEST_CASE("a ticked box is remembered before the answer is sent") {
    DialogGame game;
    Object& row = Object::Create("Row");
    Object& box = Object::Create("Box", &row);
    box.Add<DontAskAgain>().key = "delete";
    UICheckbox& checkbox = box.Add<UICheckbox>();
    Object& button = Object::Create("Button", &row);
    button.Add<SaveDontAskAgainValue>();
    button.Add<MessageButton>();
    for (const bool isTicked : {true, false}) {
        checkbox.isChecked = isTicked;
        // The box and the button know of each other only through the row they share. Both answers
        // are written, so a box that is no longer ticked replaces the earlier true with false.
        button.Send("OnPress", true);
        CHECK(DontAskAgain::DontAskAgainList.at("delete") == isTicked);
    }
}
