#include "game/social/inbox/InboxSettings.h"

#include "game/core/text/Translations.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/ButtonBehaviours.h"

static const Register<SettingsPage> registerPage;

void SettingsPage::Describe(Description<SettingsPage>& page) {
    using P = SettingsPage;
    page.Fields<&P::onlineStates, &P::pushStates, &P::sound>();
    page.Messages<&P::SetOnlineStatus, &P::SetPushState, &P::ShowNotificationInfo, &P::GoNext, &P::GoBack>();
}

// What can't be told to the servers now stays as it was.

void SettingsPage::SetOnlineStatus() {
    const auto state = OnlineState(PressedAmong(*onlineStates));
    if (state != InboxManager::instance->onlineState) InboxManager::instance->SetOnlineStatus(state);
    Refresh();
}

void SettingsPage::SetPushState() {
    const auto state = PushNotificationState(PressedAmong(*pushStates));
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
    ShowChosenAmong(*onlineStates, int(InboxManager::instance->onlineState));
    ShowChosenAmong(*pushStates, int(InboxManager::instance->pushState));
    sound->text = Translations::Get("Sound " + NotificationSound::Chosen());
}
