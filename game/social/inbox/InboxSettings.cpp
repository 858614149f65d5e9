/*
 * Keeps both groups of buttons in step with InboxManager, and names and plays the chosen sound. A
 * choice goes to the manager first, and Refresh then reads the state back, so the buttons show
 * what the manager holds rather than what was pressed.
 */
#include "game/social/inbox/InboxSettings.h"

#include "game/core/text/Translations.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/ui/screens/Dialogs.h"

static const Register<SettingsPage> registerPage;

void SettingsPage::Describe(Description<SettingsPage>& page) {
    using P = SettingsPage;
    page.Fields<&P::onlineStates, &P::pushStates, &P::sound>();
    page.Messages<&P::ShowNotificationInfo, &P::OnSound>();
}

void SettingsPage::OnCreate() {
    onlineStates->onIndexChanged.Listen(*this, &SettingsPage::SetOnlineStatus);
    pushStates->onIndexChanged.Listen(*this, &SettingsPage::SetPushState);
}

// What can't be told to the servers now stays as it was.

void SettingsPage::SetOnlineStatus(int state) {
    // Should SetIndex in Refresh report a change again, the state is already equal and the round
    // ends here.
    if (state == int(InboxManager::instance->onlineState)) return;
    InboxManager::instance->SetOnlineStatus(OnlineState(state));
    Refresh();
}

void SettingsPage::SetPushState(int state) {
    if (state == int(InboxManager::instance->pushState)) return;
    InboxManager::instance->SetPushNotificationState(PushNotificationState(state));
    Refresh();
}

void SettingsPage::ShowNotificationInfo() { Dialogs::ShowCustomMessage(Translations::Get("NotificationInfo")); }

/// It is heard when the player chooses, not when he only looks.
void SettingsPage::OnSound(const std::vector<std::string>& chosen) {
    const std::string name = Translations::Get("Sound " + chosen.front());
    // The exchange returns the text shown before. If that was empty, the name is only filled in,
    // without a sound.
    if (!std::exchange(sound->text, name).empty()) NotificationSound::Play();
}

void SettingsPage::Refresh() {
    onlineStates->SetIndex(int(InboxManager::instance->onlineState));
    pushStates->SetIndex(int(InboxManager::instance->pushState));
}
