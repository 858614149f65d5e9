/*
 * Takes the player out of the game to web pages and letters, and puts invitations on the
 * clipboard. Clicks on addresses go through OpenOutside, which drops repeated ones and starts a
 * routine on the Manager. The routine waits for the system on a separate thread and shows a dialog
 * if nothing took the address. The contact and share buttons look up their address in ConfigFile
 * at the start and hide when it is empty.
 */
#include "game/ui/menus/Contact.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/Manager.h"
#include "platform/base/Words.h"
#include "platform/device/Device.h"
#include "platform/scene/InBackground.h"
#include "platform/scene/Object.h"
#include "platform/ui/UIPlate.h"

#include <chrono>

static const Register<ContactButton> registerContactButton;
static const Register<TellAFriend> registerTellAFriend;
static const Register<ShareButtonToggle> registerShareToggle;
static const Register<ShareButton> registerShareButton;
static const Register<RateButton> registerRateButton;

void ContactButton::Describe(Description<ContactButton>& button) {
    button.Fields<&ContactButton::contact>();
    button.Messages<&ContactButton::OnClick>();
}

void ContactButton::OnStart() { object.SetActive(!ConfigFile::Contact(contact).empty()); }

/// What runs for a while was there, whichever way it ends: a browser may be closed hours later.
static bool IsTaken(const std::string& address) {
    // The start time is taken before the call, because the call may block as long as the other
    // program runs. A false after 12 seconds therefore counts as opened, while a false after one
    // second means that nothing took the address.
    const auto asked = std::chrono::steady_clock::now();
    return Device::OpenAddress(address) || std::chrono::steady_clock::now() > asked + std::chrono::seconds(10);
}

// The address is taken by value: a coroutine keeps its parameters in its own frame, whereas a
// reference could outlive the caller's string while the thread is still waiting.
static Routine Open(std::string address) {
    const auto open = [address] { return IsTaken(address); };
    const bool isTaken = co_await OnItsOwnThread(open);
    if (isTaken) co_return;
    if (address.starts_with("mailto:")) Dialogs::ShowEmailNotSupported();
    else
        Dialogs::ShowCustomMessage(
            Text(Translations::Get("There is no web browser. The page is here:"), '\n', address));
}

void OpenOutside(const std::string& address) {
    static std::string latest;
    static double opened = 0; // real time
    // The same address is ignored for one second: opened at 10.0, it is dropped at 10.6 and
    // accepted at 11.0. A different address passes at once. A dropped click doesn't renew the
    // second, since latest and opened change only below.
    const bool isDoubleClick = address == latest && Time::RealNow() < opened + 1;
    if (isDoubleClick || !Device::IsAddress(address)) return;
    latest = address;
    opened = Time::RealNow();
    Manager::Get().StartRoutine(Open(address)); // what was clicked may end meanwhile
}

void ContactButton::OnClick() {
    const std::string address = ConfigFile::Contact(contact);
    // What begins with "http", which includes "https", is opened as it stands. Anything else is
    // taken for a mail address and gets a letter written around it.
    OpenOutside(address.starts_with("http") ? address : LetterTo(address));
}

void ShareButtonToggle::OnStart() {
    toggleTarget = Object::Find("TellAFriend");
    if (toggleTarget) toggleTarget->SetActive(false);
    // The button needs both a panel to open and a page to invite to; if either is missing it
    // hides.
    object.SetActive(toggleTarget && !ConfigFile::Contact("page").empty());
}

void ShareButtonToggle::OnClick() {
    if (toggleTarget) toggleTarget->SetActive(!toggleTarget->IsActiveItself());
}

void ShareButtonToggle::OnFrame() {
    const bool isOpen = toggleTarget && toggleTarget->IsActiveItself();
    // The icon is read from the panel's state in each frame, not set in OnClick, because a step
    // back closes the panel without a click here.
    object.GetInChildren<UIPlate>()->icon = isOpen ? "icons/x" : "icons/heart";
}

void CopyInvitation(const std::string& call, const std::string& address) {
    Device::SetClipboard(call + '\n' + address);
    GameData::Share("");
    Dialogs::ShowCustomMessage(Translations::Get("Invitation copied"));
}

void ShareButton::OnStart() { object.SetActive(!ConfigFile::Contact("page").empty()); }

void ShareButton::OnClick() { CopyInvitation(Translations::Get("Hey ... Play tolvane"), ConfigFile::Contact("page")); }

void RateButton::OnClick() { Dialogs::ShowRateUs(&object); }
void RateButton::OnRate() { OpenOutside(ConfigFile::GooglePlayUrl()); }

std::string LetterTo(const std::string& helper) {
    const std::string body = "ID : " + ConfigFile::UserId() + "\nName : " + playerName.Get() +
                             "\nGame : " + ConfigFile::AppName + "\nVersion : " + GameConfig::bundleVersion() +
                             "\nDevice Model : " + Device::Model() + "\nDevice OS : " + Device::System() + "\n\n";
    // Subject and body are escaped because raw spaces, line breaks or an & in the player's name
    // would break up the query part of the address.
    return "mailto:" + helper + "?subject=" + Escaped("I have an issue") + "&body=" + Escaped(body);
}
