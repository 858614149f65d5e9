/*
 * Opens the clubs' window and decides which of its pages is seen. Show() brings the window up;
 * OnEnable() then starts Choose(), which waits until the player's club is known and picks a page.
 * While the window is open, OnClubInfo() changes the page when he gets into another club or into
 * none. Pages are changed through EnableTab(), which also keeps the buttons and the manager's
 * ShowsClub() in step.
 */
#include "game/community/clubs/ClubScreen.h"

#include "game/community/clubs/ClubEventPages.h"
#include "game/community/clubs/ClubManager.h"
#include "game/community/clubs/MyClubPage.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatRoom.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/scene/Time.h"
#include "platform/ui/UIPlate.h"

static const Register<RizidClubUIHandler> registerWindow;
static const Register<ClubButton> registerButton;

void RizidClubUIHandler::Describe(Description<RizidClubUIHandler>& window) {
    using W = RizidClubUIHandler;
    window.Fields<&W::createClub, &W::joinClub, &W::myClub, &W::createEvent, &W::chat, &W::mineButton, &W::othersButton,
                  &W::chatButton, &W::mineLabel, &W::infoPage>();
    window.Messages<&W::GotoMyClub, &W::EnableTab, &W::GotoChat, &W::ShowInfo, &W::OnClose>();
}

void RizidClubUIHandler::Show() {
    // Both refusals come before ClearGui(), so what he had before him stays.
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowRizidClubIsNotAvailableInOffline());
    if (ConfigFile::UserToken().empty()) return NetworkChecker::Instance->AskSignIn();
    GuiManager::ClearGui();
    if (!instance) Object::Spawn("clubs/Clubs");
    else instance->object.SetActive(true);
}

void RizidClubUIHandler::OnEnable() {
    InFront::OnEnable();
    RizidClubManager::OnClubInfo.ListenWhileRunning(*this, &RizidClubUIHandler::OnClubInfo);
    Refresh();
}

void RizidClubUIHandler::OnDisable() {
    InFront::OnDisable();
    if (RizidClubManager::instance) RizidClubManager::instance->ShowsClub(false);
}

// ---- Which page ----

static int ClubOfPlayer() {
    const auto club = RizidClubManager::instance->joinedClub;
    return club ? club->club_info.ID : 0;
}

void RizidClubUIHandler::Refresh() {
    // Null hides all the pages until Choose() knows which one it is to be.
    EnableTab(nullptr);
    RestartRoutine(Choose());
}

Routine RizidClubUIHandler::Choose() {
    RizidClubManager& clubs = *RizidClubManager::instance;
    // A question that is still on its way isn't asked a second time, but waited for below.
    if (!clubs.joinedClub && !clubs.isCooking()) clubs.GetClubInfo(); // he may have joined one on another machine
    if (clubs.isCooking()) {
        constexpr double patience = 10; // seconds
        const double end = Time::RealNow() + patience;
        const LoadingSign sign("PleaseWait", false);
        // Ends with the answer or after 10 seconds, whichever is first. The sign goes with this
        // block, before the dialog below can come.
        co_await Until([&clubs, end] { return !clubs.isCooking() || Time::RealNow() > end; });
    }
    if (clubs.isCooking()) {
        Dialogs::ShowServerNotRespondingTryLater();
        co_return OnClose();
    }
    shownClub = ClubOfPlayer();
    const bool foundsOne = !shownClub && createClub->IsActiveItself(); // he didn't want to wait
    if (!foundsOne) EnableTab(shownClub ? myClub.Get() : joinClub.Get());
    TellMessage();
}

void RizidClubUIHandler::TellMessage() {
    // Emptied as it is read, so that Choose() and OnClubInfo() don't both tell it.
    const std::string message = std::exchange(RizidClubManager::instance->message, {});
    if (!message.empty()) Dialogs::ShowCustomMessage(Translations::Get(message));
}

/// He has come into a club or another one, or somebody has sent him away.
void RizidClubUIHandler::OnClubInfo() {
    const int club = ClubOfPlayer();
    // The page changes only with the club: from 0 to 7 opens his club, from 7 to 0 the others, and
    // 7 to 7 leaves him in the chat, say.
    if (std::exchange(shownClub, club) != club) EnableTab(club ? myClub.Get() : joinClub.Get());
    TellMessage();
}

void RizidClubUIHandler::EnableTab(Object* page) {
    // The wanted page is passed over: switched off and on again it would begin anew, as the search
    // does in its OnEnable().
    for (const Ref<Object>* const other : {&createClub, &joinClub, &myClub, &createEvent, &chat})
        if (other->Get() != page) (*other)->SetActive(false);
    if (page) page->SetActive(true);
    infoPage->SetActive(false);
    RizidClubManager& clubs = *RizidClubManager::instance;
    clubs.ShowsClub(page && (page == myClub.Get() || page == chat.Get()));
    // Who has left his own club still reads "My club": GotoMyClub() then leads to the founding
    // page, which offers it to him again.
    mineLabel->text = clubs.joinedClub || clubs.ownedClub ? "My club" : "Found a club";
    UIPlate::ShowChosen(*mineButton, page == myClub.Get() || page == createClub.Get());
    UIPlate::ShowChosen(*othersButton, page == joinClub.Get());
    UIPlate::ShowChosen(*chatButton, page == chat.Get());
    chatButton->SetActive(clubs.joinedClub != nullptr);
}

void RizidClubUIHandler::GotoMyClub() {
    EnableTab(RizidClubManager::instance->joinedClub ? myClub.Get() : createClub.Get());
}

void RizidClubUIHandler::GotoChat() {
    EnableTab(chat.Get());
    chat->Get<ChatRoom>()->OnClub();
}

void RizidClubUIHandler::StepBack() {
    // One step at a time: the information over all, then what is open within his club, then the
    // event's page. Elsewhere the window closes.
    if (infoPage->IsActiveItself()) return infoPage->SetActive(false);
    if (myClub->IsActiveItself() && myClub->Get<MyClub>()->StepBack()) return;
    if (createEvent->IsActiveItself()) createEvent->Get<CreateEvent>()->StepBack();
    else OnClose();
}
