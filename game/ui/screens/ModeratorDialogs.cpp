/*
 * Opens the dialogs in which a moderator writes a ban or a warning, and hands what he wrote to a
 * callback. ShowForm adds a form component to the opened dialog and makes that same object the
 * receiver of the first button, whose message brings the first input's text to OnSendClicked.
 */
#include "game/ui/screens/ModeratorDialogs.h"

#include "game/ui/screens/Message.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UICamera.h"

static const Register<PrivateBanMessage> registerBan;
static const Register<SendWarningMessage> registerWarning;

void PrivateBanMessage::Describe(Description<PrivateBanMessage>& dialog) {
    dialog.Messages<&PrivateBanMessage::OnSendClicked>();
}

void PrivateBanMessage::OnSendClicked(std::string reason) {
    // The reason arrives as the argument, from the first input; the second must be there for the
    // days.
    const MessageInput& period = *object.Get<Message>()->Inputs[1];
    const std::optional<double> days = ParseNumber(period.Text());
    // "30" passes and "2.5" does not. The limit keeps the later conversion to int within range.
    const bool isWhole = days && *days == std::floor(*days) && std::abs(*days) < 1e6;
    if (!isWhole || *days == 0) { // none would be no ban
        Dialogs::ShowCustomLabelMessage(Translations::Get("period is wrong format"), ColorNamed("brake"), 3);
        return UICamera::Select(&period.object); // there he goes on
    }
    // OnDone belongs to this component, so it is called before the object is destroyed.
    OnDone(std::move(reason), int(*days));
    object.Destroy();
}

void SendWarningMessage::Describe(Description<SendWarningMessage>& dialog) {
    dialog.Messages<&SendWarningMessage::OnSendClicked>();
}

void SendWarningMessage::OnSendClicked(std::string text) { OnDone(std::move(text)); }

// ---- Opening ----

template <class Form, class Done>
static Object* ShowForm(const std::string& name, Done onDone) {
    Object* const opened = Dialogs::Show(name);
    // When no dialog opens, onDone is dropped without a call.
    if (!opened) return nullptr;
    opened->Add<Form>().OnDone = std::move(onDone);
    opened->Get<Message>()->Buttons[0]->Receiver = opened;
    return opened;
}

Object* Dialogs::ShowAdminBanMessage(std::function<void(std::string reason, int days)> onDone) {
    Object* const opened = ShowForm<PrivateBanMessage>("PrivateBanMessage", std::move(onDone));
    lastMsg = nullptr;
    return opened;
}

Object* Dialogs::ShowSendWarningMessage(std::function<void(std::string text)> onDone) {
    return ShowForm<SendWarningMessage>("PMWarningMessage", std::move(onDone));
}
