#include "game/social/inbox/InboxSettings.h"

#include "game/core/text/Translations.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/ui/UIControls.h"

static const Register<SettingsPage> registerPage;

void SettingsPage::Describe(Description<SettingsPage>& page) {
    using P = SettingsPage;
    page.Fields<&P::onlineStates, &P::pushStates, &P::sound>();
    page.Messages<&P::SetOnlineStatus, &P::SetPushState, &P::ShowNotificationInfo, &P::GoNext, &P::GoBack>();
}

/// The place of the button that was pressed.
static int Chosen(const Object& buttons) {
    return int(std::ranges::find(buttons.Children(), &UIControl::Sender()->object) - buttons.Children().begin());
}

static void ShowChosen(const Object& buttons, int value) {
    for (std::size_t i = 0; i < buttons.Children().size(); ++i)
        UIPlate::ShowChosen(*buttons.Children()[i], int(i) == value);
}

// What can't be told to the servers now stays as it was.

void SettingsPage::SetOnlineStatus() {
    const auto state = OnlineState(Chosen(*onlineStates));
    if (state != InboxManager::instance->onlineState) InboxManager::instance->SetOnlineStatus(state);
    Refresh();
}

void SettingsPage::SetPushState() {
    const auto state = PushNotificationState(Chosen(*pushStates));
    if (state != InboxManager::instance->pushState) InboxManager::instance->SetPushNotificationState(state);
    Refresh();
}

void SettingsPage::ShowNotificationInfo() { Dialogs::ShowCustomMessage(Translations::Get("NotificationInfo")); }

void SettingsPage::ChangeSound(int by) {
    const std::vector<std::string>& all = NotificationSound::All();
    const int count = int(all.size());
    const int now = int(std::ranges::find(all, NotificationSound::Chosen()) - all.begin());
    NotificationSound::Choose(all[std::size_t((now + by + count) % count)]);
    NotificationSound::Play();
    Refresh();
}

void SettingsPage::Refresh() {
    ShowChosen(*onlineStates, int(InboxManager::instance->onlineState));
    ShowChosen(*pushStates, int(InboxManager::instance->pushState));
    sound->text = Translations::Get("Sound " + NotificationSound::Chosen());
}
