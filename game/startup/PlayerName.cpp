#include "game/startup/PlayerName.h"

#include "game/backend/gamedata/GameDataUploader.h"
#include "game/community/clubs/ClubManager.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/EmailAddress.h"
#include "game/core/text/Translations.h"
#include "game/garage/GarageScenes.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/social/players/AvatarManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/base/Files.h"
#include "platform/base/Random.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"
#include "platform/ui/UIInput.h"

static const Register<AccountPage> registerAccountPage;
static const Register<EnterNameChecker> registerNameChecker;
static const Register<EnterEmailChecker> registerEmailChecker;
static const Register<SetUsername> registerUsername;
static const Register<ShowPlayerID> registerPlayerId;

// ---- The name ----

static constexpr Stored<bool> wasAskedForName{"askedForName"};

static std::string NumberedName() { return Text("player", 1000 + Random::Below(9'999'000)); }

bool IsName(const std::string& name) { return !name.empty() && Lower(name) != "player"; }

bool IsNumberedName(const std::string& name) {
    return Lower(name).starts_with("player") && name.find_first_not_of("0123456789", 6) == name.npos;
}

void SetPlayerName(const std::string& name) {
    playerName = name;
    if (NetworkChecker::CheckInternetConnection()) GameDataUploader::UploadEmptyData();
    if (GarageName::instance) GarageName::instance->Refresh();
    AvatarManager::OnAvatarChanged.Raise(); // without a picture it's his first letter
    if (RizidClubManager::instance && !name.empty()) RizidClubManager::instance->ChangeName(name);
    if (NetworkLobby* const lobby = NetworkLobby::Instance.Get()) lobby->StartRoutine(lobby->TellName());
}

void ChoosePlayerName(const std::string& written) {
    const std::string name(Trimmed(written)); // keyboards of phones end words with a blank
    PlayerPrefsWrapper::SetString("overrideSocialName", Account::Name());
    wasAskedForName = true;
    SetPlayerName(IsName(name) ? name : NumberedName());
}

/// 36 signs that no other profile has.
static std::string NewGuid() { return Files::Read("/proc/sys/kernel/random/uuid").value_or("").substr(0, 36); }

void EnterNameChecker::OnStart() {
    if (playerGuid.Get().empty()) playerGuid = NewGuid();
    const std::string name = playerName;
    if (!name.empty() && name != "player") return;
    const std::string account = Account::IsSignedIn() ? Account::Name() : "";
    SetPlayerName(account.empty() ? NumberedName() : account);
}

bool EnterNameChecker::AsksBefore(std::function<void()> next) {
    const std::string name = playerName;
    if (!instance || !IsNumberedName(name) || (wasAskedForName && IsName(name))) return false;
    instance->next = std::move(next);
    Dialogs::ShowEnterNameMessage(&instance->object, name);
    return true;
}

void EnterNameChecker::OnOK(const std::string& name) {
    wasAskedForName = true;
    if (name != playerName.Get() || !IsName(name)) ChoosePlayerName(name);
    if (next) std::exchange(next, nullptr)();
}

void AccountPage::Describe(Description<AccountPage>& page) {
    using A = AccountPage;
    page.Fields<&A::PlayerName, &A::PlayerEmail>();
    page.Messages<&A::EditPlayerName, &A::OnOKEditPlayerName, &A::OnCancelEditPlayerName>();
    page.Messages<&A::EditPlayerEmail, &A::OnOKEditPlayerEmail, &A::OnCancelEditPlayerEmail>();
}

void AccountPage::OnEnable() {
    PlayerName->text = playerName;
    const std::string email = storedEmail;
    if (PlayerEmail) PlayerEmail->text = email.empty() ? Translations::Get("Enter email...") : email;
}

void AccountPage::EditPlayerName() { Dialogs::ShowEditPlayerName(&object, playerName); }

void AccountPage::OnOKEditPlayerName(const std::string& name) {
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy()); // others would read the old one
    if (!Trimmed(name).empty()) ChoosePlayerName(name);
    OnEnable();
}

// ---- The e-mail address ----

void AccountPage::EditPlayerEmail() { Dialogs::ShowEditEmail(&object, storedEmail); }

/// Says why when it isn't one; then he is asked again.
static bool IsGoodEmail(const std::string& email) {
    const bool isGood = RegexUtilities::IsValidEmail(email);
    if (isGood) Dialogs::DestroyLastLabel(); // about the one before
    else Dialogs::ShowCustomLabelMessage(Translations::Get("NoEmailAddress"), ColorNamed("signal"), 5);
    return isGood;
}

/// When he has read that. A paused game doesn't hold it up. He may have been quicker, and is writing already.
static Routine AskAgain(std::function<void()> ask) {
    co_await RealSeconds(1);
    if (!Dialogs::lastMsg) ask();
}

/// Why his last one wasn't good no longer matters.
void AccountPage::OnCancelEditPlayerEmail(const std::string&) { Dialogs::DestroyLastLabel(); }

void AccountPage::OnOKEditPlayerEmail(const std::string& written) {
    const std::string email(Trimmed(written));
    if (!IsGoodEmail(email)) {
        StartRoutine(AskAgain([this, email] { Dialogs::ShowEditEmail(&object, email); }));
        return;
    }
    storedEmail = email;
    OnEnable();
}

void EnterEmailChecker::Describe(Description<EnterEmailChecker>& button) {
    using E = EnterEmailChecker;
    button.Fields<&E::command>();
    button.Messages<&E::OnClick, &E::OnOK, &E::OnCancel>();
}

void EnterEmailChecker::OnClick() {
    if (!Account::IsSignedIn() && !ConfigFile::IOSUnderReview) return NetworkChecker::Instance->AskSignIn();
    playerEmail = storedEmail;
    if (RegexUtilities::IsValidEmail(playerEmail)) OnEmailEntered();
    else CheckEmail();
}

void EnterEmailChecker::CheckEmail() { Dialogs::ShowEnterEmailMessage(&object, playerEmail); }

void EnterEmailChecker::OnOK(const std::string& email) {
    playerEmail = Trimmed(email);
    if (!IsGoodEmail(playerEmail)) {
        StartRoutine(AskAgain([this] { CheckEmail(); }));
        return;
    }
    storedEmail = playerEmail;
    OnEmailEntered();
}

void EnterEmailChecker::OnCancel(const std::string&) { Dialogs::DestroyLastLabel(); }

void EnterEmailChecker::OnEmailEntered() {
    if (!command.empty()) GuiManager::PushGui(command); // it comes back to where the button is
}

// ---- Inputs and labels ----

void SetUsername::Describe(Description<SetUsername>& input) {
    using S = SetUsername;
    input.Fields<&S::key, &S::profileKey>();
    input.Messages<&S::OnSubmit, &S::OnInputChanged>();
}

void SetUsername::RefreshText() {
    object.Get<UIInput>()->SetText(profileKey.empty()
                                       ? PlayerPrefsWrapper::GetString(key)
                                       : PlayerPrefsWrapper::GetStringFromProfile(profileKey, key, profileKey));
}

void SetUsername::OnSubmit() {
    const std::string& text = object.Get<UIInput>()->text;
    if (profileKey.empty()) PlayerPrefsWrapper::SetString(key, text);
    else PlayerPrefsWrapper::SetStringToProfile(profileKey, key, text);
}

void ShowPlayerID::Describe(Description<ShowPlayerID>& label) { label.Fields<&ShowPlayerID::PlayerID>(); }

void ShowPlayerID::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &ShowPlayerID::Show);
    AvatarManager::OnAvatarChanged.Listen(*this, &ShowPlayerID::Show); // he may have another name
    Show();
}

void ShowPlayerID::Show() {
    std::string& text = PlayerID->text;
    text.clear();
    if (Account::IsSignedIn()) text = Text("Id : ", ConfigFile::UserId(), "\nName : ", playerName.Get(), '\n');
    text += Text("Version : ", GameConfig::bundleVersion(), "\nMultiplayer Version : ", NetworkLobby::version,
                 "\nMultiplayer Region : ", NetworkLobby::region(), "\nDevice Model : ", Device::Model(),
                 "\nDevice OS : ", Device::System());
}
