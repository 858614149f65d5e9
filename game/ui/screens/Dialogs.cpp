/*
 * Builds messages from the rows of the "dialogs" table and keeps track of the open one of each
 * kind. Show decides whether a message is needed at all, closes what it replaces, has Make spawn
 * and fill the template, and then lets Complete add the caller's words and the receiver. The
 * functions further down call Show or Make and adjust the result. Clearing lastMsg is how a dialog
 * is kept from being closed by the next.
 */
#include "game/ui/screens/Dialogs.h"

#include "game/backend/Ask.h"
#include "game/core/Playing.h"
#include "game/core/scene/SceneSearch.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/DontAskAgain.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/base/Colors.h"
#include "platform/base/Table.h"
#include "platform/device/Account.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Time.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

using DialogTable = std::map<std::string, DialogRow>;
static const RegisterTable<DialogTable> registerTable("dialogs");

void DialogWords::Describe(Description<DialogWords>& words) {
    words.Fields<&DialogWords::text, &DialogWords::name, &DialogWords::input>();
}

const DialogRow* Dialogs::FindRow(const std::string& name) {
    const DialogTable& rows = Table<DialogTable>("dialogs");
    const auto found = rows.find(name);
    return found == rows.end() ? nullptr : &found->second;
}

// ---- Making and opening ----

Object* Dialogs::Make(const std::string& name) {
    const DialogRow* const row = FindRow(name);
    if (!row) return nullptr;
    // The order must follow DialogRow::Kind, whose value is the index. The same holds for `places`
    // in Show.
    constexpr const char* templates[] = {"dialogs/Dialog", "dialogs/Waiting", "dialogs/Label"};
    return Object::Spawn(templates[int(row->kind)], {.prepare = [&](Object& made) {
                             made.name = "Messages/" + name;
                             made.Get<Message>()->Fill(name, *row);
                         }});
}

/// Writes what only the game knows, and tells the parts who hears of them.
static void Complete(Message& message, Object* receiver, const DialogWords& words) {
    // Words that weren't given leave what the table had filled in.
    if (words.text) message.SetCaption(0, *words.text);
    if (words.name) message.SetCaption(1, *words.name);
    if (words.input && !message.Inputs.empty()) message.Inputs[0]->SetText(*words.input);
    for (const Ref<MessageInput>& input : message.Inputs) input->Receiver = receiver;
    for (const Ref<MessageButton>& button : message.Buttons)
        if (!button->Action.empty()) button->Receiver = receiver; // the others only close
}

/// Long words take several lines, or they would lie on the speedometer.
static void FitPlate(const UILabel& words) {
    constexpr float around = 26; // screen units
    // A text 60 units high gets a plate of 86.
    words.object.Parent()->Get<UIArea>()->size.y = words.TextSize().y + around;
}

/// The answer to what he did in the garage may come only now, and his keys are the car's.
static bool Drives() {
    const Playing& now = Playing::Now();
    return now.playerCar && now.IsGoingOn() && !now.IsReplay && !GuiManager::IsOpen();
}

// True when there is nothing to press, to fill in or to stand out, so that a label loses nothing
// of it.
static bool IsSentence(const DialogRow& row, const DialogWords& words) {
    return row.kind == DialogRow::Kind::Dialog && row.buttons.empty() && row.inputs.empty() && !words.name;
}

Object* Dialogs::Show(const std::string& name, Object* receiver, const DialogWords& words, const std::string& action) {
    const DialogRow* const row = FindRow(name);
    if (row && DontAskAgain::IsSettled(name)) {
        // The first button counts as the answer, so a row that can be settled needs at least one
        // button. The receiver must handle its message.
        if (receiver) receiver->Send(row->buttons[0].sends, {}, Object::Receiver::Required);
        return nullptr;
    }
    // While he drives, a plain sentence becomes a label for 5 seconds and the open dialog stays.
    // An `action` rules this out, because somebody waits for the answer.
    if (row && IsSentence(*row, words) && action.empty() && Drives())
        return ShowCustomLabelMessage(words.text.value_or(Translations::Get(name)), ColorNamed("signal"), 5);
    const DialogRow::Kind kind = row ? row->kind : DialogRow::Kind::Dialog;
    if (kind != DialogRow::Kind::Label) DestroyLastProgress();
    if (kind == DialogRow::Kind::Dialog) DestroyLastMessage();
    if (kind == DialogRow::Kind::Label) DestroyLastLabel();

    Object* const opened = Make(name);
    // The comma logs the error and then yields null.
    if (!opened) return Debug::LogError("Can not find prefab Messages/", name), nullptr;
    if (kind == DialogRow::Kind::Waiting) opened->name = "Progress";
    if (kind == DialogRow::Kind::Label) opened->name = "label";
    Message& message = *opened->Get<Message>();
    // Must precede Complete, which gives a receiver only to buttons that have an action.
    if (!action.empty() && !message.Buttons.empty()) message.Buttons[0]->Action = action;
    Complete(message, receiver, words);
    if (kind == DialogRow::Kind::Label) FitPlate(*message.Captions[0]);
    Ref<Object>* const places[] = {&lastMsg, &lastProgress, &lastLabel};
    return (*places[int(kind)] = opened).Get();
}

Object* Dialogs::Interrupt(Object* dialog) {
    constexpr double toRead = 1; // seconds
    // In real time, so it also runs out in a paused game: shown at 100.0, it answers from 101.0. A
    // null dialog is passed through, so the result of Show can be handed over directly.
    if (dialog) dialog->Get<Message>()->answersFrom = Time::RealNow() + toRead;
    return dialog;
}

// ---- Dialogs that need more than the table says ----

Object* Dialogs::ShowApplicationQuitConfirmation(Object* sender) {
    const char* const text = Preferences::AreKept() ? "Your progress is saved." : "NothingIsKept";
    return Show("ApplicationQuitConfirmation", sender, {.text = Translations::Get(text)});
}

Object* Dialogs::ShowEnterNameMessage(Object* sender, Words defaultName) {
    Object* const opened = Show("EnterName", sender, {.input = defaultName});
    // Once forgotten here, the dialog isn't found by DestroyLastMessage, so the next one opens
    // beside it. The first button is offered only if there is a default name.
    lastMsg = nullptr;
    if (opened) opened->Get<Message>()->Buttons[0]->object.SetActive(!defaultName.empty());
    return opened;
}

Object* Dialogs::ShowEnterTextToProceed(Object* sender) {
    // Cleared before Show, which would otherwise close the dialog that is open now.
    lastMsg = nullptr;
    return Show("EnterTextToProceed", sender);
}

Object* Dialogs::ShowUploadImageMessage(Object* sender, const TexturePtr& image) {
    Object* const opened = Show("UploadImage", sender);
    if (!opened) return nullptr;
    UITexture& picture = *RXUtiles::findChildByName<UITexture>(opened, "image");
    picture.texture = image;
    // Made visible only once it has its texture.
    picture.object.SetActive(true);
    return opened;
}

// The time goes into the first caption and the message into the second, the one that stands out.
// Other values of banType keep the title from the table.
Object* Dialogs::ShowBanMessage(Object* sender, Words message, Words time, int banType) {
    Object* const opened = Show("BanMessage", sender, {.text = time, .name = message});
    if (opened && banType == 1) opened->Get<Message>()->SetTitle("BanMessage account");
    if (opened && banType == 2) opened->Get<Message>()->SetTitle("BanMessage device");
    return opened;
}

void Dialogs::ShowServerIsUnderMaintenance() {
    // Made without Show, so it closes nothing and no later dialog closes it. The Ref prevents a
    // second one while the first exists.
    if (!serverUnderMaintenance) serverUnderMaintenance = Make("ServerIsUnderMaintenance");
}

Object* Dialogs::ShowFailure(const Outcome& answer) {
    // For a player who isn't signed in, a 403 leads to the sign-in dialog, whose answer goes to
    // NetworkChecker. Otherwise a server that was heard has its reason shown in translation, and
    // silence gets the general message.
    const bool isUnknown = answer.failure == "status 403" && !Account::IsSignedIn(); // they answer only players
    if (isUnknown) return ShowYouMustSignIn(&NetworkChecker::Instance->object);
    return answer.wasHeard ? ShowCustomMessage(Translations::Get(answer.failure)) : ShowServerNotRespondingTryLater();
}

Object* Dialogs::ShowConnecting(float deleteAfter) {
    Object* const opened = Show("Connecting");
    if (opened) opened->Get<Message>()->TimeToDelete = deleteAfter;
    return opened;
}

// Colour and time are set after Show and so replace what the template or the table gave.
Object* Dialogs::ShowCustomLabelMessage(Words message, const Color& color, float period) {
    Object* const opened = Show("CustomLabelMessage", nullptr, {.text = message});
    if (!opened) return nullptr;
    Message& label = *opened->Get<Message>();
    label.Captions[0]->color = color;
    label.TimeToDelete = period;
    return opened;
}
