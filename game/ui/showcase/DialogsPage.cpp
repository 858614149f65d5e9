/*
 * Lists the dialogs of the table as plates and opens the one that is clicked, without the game
 * behind it. Open redirects the buttons to DialogListener objects, which write the name of the
 * message they stand for into the label "heard".
 */
#include "game/ui/showcase/DialogsPage.h"

#include "game/ui/screens/Message.h"
#include "platform/base/Table.h"
#include "platform/ui/UIControls.h"

static const Register<DialogsPage> registerPage;
static const Register<DialogListener> registerListener;

void DialogsPage::Describe(Description<DialogsPage>& page) {
    using P = DialogsPage;
    page.Fields<&P::plates, &P::heard>();
    page.Messages<&P::Open>();
}

void DialogsPage::OnStart() {
    for (const auto& [name, row] : Table<std::map<std::string, DialogRow>>("dialogs")) {
        Object& plate = *Object::Spawn("dialogs/Plate", &*plates);
        plate.name = name;
        plate.GetInChildren<UIPlate>()->icon = "icons/" + row.icon;
        plate.GetInChildren<UILabel>()->text = name;
    }
}

void DialogsPage::Open() {
    if (!UIControl::Sender()) return;
    const std::string name = UIControl::Sender()->object.name;
    // OnStart named the plate after its row, so FindRow is asked for a name from the table.
    const Object* const opened = Dialogs::Show(name, &object, Dialogs::FindRow(name)->example);
    if (!opened) return; // nobody wants to be asked that again
    Message& dialog = *opened->Get<Message>();
    dialog.DontDestroyOnButtonClick = false; // in the game its receiver closes it
    for (const Ref<MessageButton>& button : dialog.Buttons) {
        // Such a button only closes, and needs no listener.
        if (button->Action.empty()) continue;
        // The exchange does two things at once: a button that sent "Quit" now sends "Heard", and
        // its listener is named "Quit". It is a child of the page because Heard looks for the page
        // in its parent.
        Object& listener = Object::Create(std::exchange(button->Action, "Heard"), &object);
        listener.Add<DialogListener>();
        button->Receiver = listener;
    }
}

void DialogListener::Heard() { object.Parent()->Get<DialogsPage>()->heard->Get<UILabel>()->text = object.name; }
