/*
 * Fills a dialog from its table row and carries the player's answer to a receiver. Fill fits the
 * template's parts to the row and hides those left over. An answer then goes through
 * MessageButton::OnPress, which sends Action to Receiver, with the first input's text if there is
 * one, and afterwards closes the dialog unless it is to stay open; Return in an input gets there
 * by way of Press. A receiver may destroy the dialog while it is being called, so references are
 * copied before a Send and tested after it.
 */
#include "game/ui/screens/Message.h"

#include "game/core/text/LocalizeContainer.h"
#include "game/ui/screens/DontAskAgain.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/UIPlate.h"

static const Register<Message> registerMessage;
static const Register<MessageButton> registerButton;
static const Register<MessageInput> registerInput;

// ---- The table ----

void DialogRow::Button::Describe(Description<Button>& button) {
    button.Fields<&Button::text, &Button::sends, &Button::look>();
}

void DialogRow::Input::Describe(Description<Input>& input) {
    input.Fields<&Input::hint, &Input::sends, &Input::maxChars, &Input::isPassword>();
}

void DialogRow::Describe(Description<DialogRow>& row) {
    using R = DialogRow;
    row.Fields<&R::kind, &R::icon, &R::inputs, &R::buttons, &R::staysOpen, &R::dontAskAgain, &R::seconds,
               &R::example>();
}

// ---- Buttons ----

void MessageButton::Describe(Description<MessageButton>& button) {
    button.Fields<&MessageButton::Owner, &MessageButton::Receiver, &MessageButton::Action>();
    button.Messages<&MessageButton::OnPress>();
}

void MessageButton::OnPress(bool isPressed) {
    const Ref<Message> dialog = Owner; // its receiver may end this button
    // Releases are ignored, and so is a press that comes before answersFrom.
    if (!isPressed || (dialog && Time::RealNow() < dialog->answersFrom)) return;
    // Saved before the message goes out, because the receiver may destroy this object.
    if (const SaveDontAskAgainValue* const rememberer = object.Get<SaveDontAskAgainValue>()) rememberer->Save();
    if (Receiver) {
        const bool hasInput = dialog && !dialog->Inputs.empty();
        // A copy, since the input may be gone before the receiver has finished with the text.
        const std::string written = hasInput ? dialog->Inputs[0]->Text() : "";
        // Before Send, so that a receiver that selects another field, as PrivateBanMessage does
        // with its period, has the last word.
        if (hasInput && dialog->DontDestroyOnButtonClick) dialog->TakeKeys(); // he may have to write something else
        Debug::Log("Calling ", Action, " of Object ", Receiver->name); // what he has written is nobody else's business
        Receiver->Send(Action, hasInput ? MessageArgument(written) : MessageArgument(), Object::Receiver::Required);
    }
    // A dialog that is gone ends the test before this button's own fields are read. One that
    // should stay open closes all the same when the button has no message or no receiver, as then
    // nobody would be told to close it.
    const bool closes = dialog && (!dialog->DontDestroyOnButtonClick || Action.empty() || !Receiver);
    if (closes) dialog->object.DestroyNow(); // a double click can fall into one frame
}

// ---- Inputs ----

void MessageInput::Describe(Description<MessageInput>& input) {
    input.Fields<&MessageInput::Owner, &MessageInput::Receiver, &MessageInput::Action>();
    input.Messages<&MessageInput::OnInputChanged, &MessageInput::OnReturn>();
}

const std::string& MessageInput::Text() const { return object.Get<UIInput>()->text; }
void MessageInput::SetText(std::string text) { object.Get<UIInput>()->SetText(std::move(text)); }

void MessageInput::OnInputChanged() {
    if (Receiver) Receiver->Send(Action, this);
}

// Goes through the button and not straight to the receiver, so that answersFrom and the rules for
// closing hold here, too.
void MessageInput::OnReturn() {
    if (Owner) Owner->Press(0);
}

// ---- The dialog ----

void Message::Describe(Description<Message>& message) {
    using M = Message;
    message.Fields<&M::plate, &M::title, &M::Captions, &M::Inputs, &M::Buttons, &M::again, &M::TimeToDelete,
                   &M::DontDestroyOnButtonClick>();
    message.Messages<&M::OnTouch>();
}

/// Keeps as many of a template's parts as a dialog needs, and hides the others.
template <class Part>
static void Keep(std::vector<Ref<Part>>& parts, std::size_t count) {
    // With three parts in the template and a count of 1, the first is shown, the other two are
    // hidden and then dropped from the list.
    for (std::size_t i = 0; i < parts.size(); ++i) parts[i]->object.SetActive(i < count);
    if (count > parts.size()) Debug::LogError("a dialog has only ", parts.size(), " of ", count, " parts");
    // Never grows the list: new entries would be empty references, which Fill would follow.
    parts.resize(std::min(count, parts.size()));
}

/// Labels without a text are hidden.
static void Localize(const Ref<UILabel>& label, const std::string& key) {
    label->object.Get<LocalizeContainer>()->SetKey(key);
    label->object.SetActive(!key.empty());
}

// An unknown key becomes an empty one, for which Localize hides the label.
static std::string KeyIfKnown(const std::string& key) { return Translations::Has(key) ? key : ""; }

// Texts are found by the dialog's name: for "Quit" the first caption has the key "Quit" and the
// title "Quit title". Receivers are not set here. Keep drops parts for good, so a dialog can't be
// filled a second time with a row that needs more of them.
void Message::Fill(const std::string& name, const DialogRow& row) {
    if (plate) plate->icon = "icons/" + row.icon;
    if (title) SetTitle(KeyIfKnown(name + " title"));
    // Captions after the first start hidden and show up when SetCaption writes into them.
    for (std::size_t i = 0; i < Captions.size(); ++i) Localize(Captions[i], i == 0 ? KeyIfKnown(name) : "");
    // A row without seconds leaves the template's own time.
    TimeToDelete = row.seconds.value_or(TimeToDelete);
    DontDestroyOnButtonClick = row.staysOpen;
    if (again) {
        again->key = name;
        again->object.Parent()->SetActive(row.dontAskAgain);
    }

    // From here on Inputs is no longer than row.inputs, so one index is valid in both.
    Keep(Inputs, row.inputs.size());
    for (std::size_t i = 0; i < Inputs.size(); ++i) {
        UIInput& input = *Inputs[i]->object.Get<UIInput>();
        input.hint = Translations::Get(row.inputs[i].hint.key);
        input.maxChars = row.inputs[i].maxChars;
        input.isPassword = row.inputs[i].isPassword;
        Inputs[i]->Action = row.inputs[i].sends;
    }
    static const std::vector<DialogRow::Button> onlyOK{{{"OK"}, "", ""}};
    // A row without buttons gets a single OK, which sends nothing and so just closes. Templates
    // that have no buttons keep the empty list, or Keep would log an error for each of them.
    const std::vector<DialogRow::Button>& buttons = row.buttons.empty() && !Buttons.empty() ? onlyOK : row.buttons;
    Keep(Buttons, buttons.size());
    for (std::size_t i = 0; i < Buttons.size(); ++i) {
        const DialogRow::Button& button = buttons[i];
        Localize(Buttons[i]->object.GetInChildren<UILabel>(), button.text.key);
        // The row's own look wins. Three buttons without one become "go", "waiting" and "waiting".
        Buttons[i]->object.GetInChildren<UIPlate>()->look = !button.look.empty() ? button.look
                                                            : i == 0             ? "go"
                                                                                 : "waiting";
        Buttons[i]->Action = button.sends;
    }
}

void Message::SetTitle(const std::string& key) { Localize(title, key); }

void Message::SetCaption(std::size_t index, const std::string& text) {
    if (index >= Captions.size()) {
        Debug::LogError(object.name, " has no caption ", index);
        return;
    }
    UILabel& label = *Captions[index];
    // Read before Localize hides the label. A visible "Delete" with the text "this car" becomes
    // "Delete this car"; a hidden label gets "this car" alone. A second call adds to the first.
    const std::string before = label.object.IsActiveItself() ? label.text + ' ' : "";
    Localize(Captions[index], ""); // or the next change of language would take it away
    label.text = before + text;
    label.object.SetActive(true);
}

void Message::Press(std::size_t button) {
    // Also stops an index of size() - 1 from an empty list, which wraps round to the largest
    // number.
    if (button >= Buttons.size() || !Buttons[button]->object.IsActive()) return;
    // A copy of the reference, as the first message may destroy the dialog together with its list
    // of buttons.
    const Ref<Object> pressed = Buttons[button]->object;
    pressed->Send("OnPress", true);
    if (pressed) pressed->Send("OnPress", false); // some dialogs stay open
}

void Message::StepBack() {
    // Two buttons: the second is pressed. One button and no input: that one is pressed. Neither
    // buttons nor inputs: Press ignores the index.
    if (Buttons.size() > 1 || Inputs.empty()) Press(Buttons.size() - 1);
    else object.Destroy(); // a lone button would send what was written
}

/// The keyboard goes where the player will want it.
void Message::TakeKeys() {
    if (!Inputs.empty()) UICamera::Select(&Inputs[0]->object);
    else if (!Buttons.empty()) UICamera::Select(&Buttons[0]->object);
}

void Message::OnTouch() {
    // A selection that the touch has made or left is kept; only when there is none does the dialog
    // take the keys back.
    if (!UICamera::Selected()) TakeKeys();
}

/// Signs and labels ask nothing.
void Message::OnEnable() {
    if (!Buttons.empty()) InFront::OnEnable();
}

void Message::OnStart() {
    TakeKeys();
    if (!Inputs.empty()) Inputs[0]->object.Get<UIInput>()->Mark();
}

void Message::OnFrame() {
    // Exactly -1 means no limit. A countdown can't be mistaken for it, since the frame that takes
    // it below 0 also destroys the dialog.
    if (TimeToDelete == -1) return;
    TimeToDelete -= Time::RealDelta(); // in pauses, too
    if (TimeToDelete < 0) object.Destroy();
}
