/*
 * Shows the player's club with its members, its settings or its event, and takes his clicks there.
 * Show() sets the view and Refresh() fills it from the manager's joinedClub, again at each
 * OnClubInfo; the lists then ask UpdateItems() for their rows. News of who is there and of rooms
 * goes through UpdateMemberStatus() instead, which updates the rows in place. What he does to the
 * club is passed to the manager, and the page follows when the manager's events tell of it.
 */
#include "game/community/clubs/MyClubPage.h"

#include "game/community/boards/LeaderboardRow.h"
#include "game/community/clubs/ClubEventPages.h"
#include "game/community/clubs/ClubManager.h"
#include "game/community/clubs/ClubMemberRow.h"
#include "game/community/clubs/ClubScreen.h"
#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/rooms/JoinWatchButton.h"
#include "game/social/chat/ChatManager.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/ButtonBehaviours.h"
#include "platform/ui/UIPlate.h"

static const Register<MyClub> registerPage;

void MyClub::Describe(Description<MyClub>& page) {
    using C = MyClub;
    page.Fields<&C::clubName, &C::clubRank, &C::clubPoints, &C::onlineMemberCount, &C::clubImage, &C::membersPage,
                &C::membersList, &C::event, &C::playeventButton, &C::eventMessage, &C::createEventButton,
                &C::reportButton, &C::settingsButton, &C::upgradeEventButton, &C::normalPage, &C::settingsPage,
                &C::clubPin, &C::lockButton, &C::openButton, &C::lockImage, &C::eventPage, &C::resultsButton,
                &C::rewardButton, &C::rewardGUI, &C::noResults, &C::resultsPage, &C::resultsList>();
    page.Messages<&C::ShowClubHome, &C::ShowClubSettings, &C::ShowEvent, &C::ShowReward, &C::ShowEventLeaderboard,
                  &C::CreateEvent, &C::UpgradeEvent, &C::PlayEvent, &C::DoLeave, &C::_DoLeaveOK, &C::DoReport,
                  &C::_DoReportOK, &C::OnReportImage, &C::OnReportImageOk, &C::OnReportName, &C::OnReportNameOk,
                  &C::ToggleLock, &C::OnMembersKick, &C::DoKick, &C::UpdateItems>();
}

void MyClub::OnEnable() {
    RizidClubManager::OnClubInfo.ListenWhileRunning(*this, &MyClub::Refresh);
    RizidClubManager::OnEventResults.ListenWhileRunning(*this, &MyClub::ReloadLeaderboard);
    ChatManager::OnMemberStatus.ListenWhileRunning(*this, &MyClub::OnMemberStatus);
    NetworkLobby::OnRoomListCallback.ListenWhileRunning(*this, &MyClub::UpdateMemberStatus);
    Players::OnFound.ListenWhileRunning(*this, &MyClub::OnFound);
    // Where members drive is known from the list of rooms, so it is followed from here on, unless
    // he is in a room himself.
    if (!Rooms::AreWeInside()) StartRoutine(NetworkLobby::WatchRooms());
    membersList->count = 0; // they may be another club's
    ShowClubHome();
}

/// A large club's members are heard of all at once.
void MyClub::OnFrame() {
    // Cleared as it is read: twenty messages within a frame lead to one pass over the rows.
    if (std::exchange(hasNews, false)) UpdateMemberStatus();
}

void MyClub::OnDisable() {
    if (ChatManager::Instance) ChatManager::Instance->StopWatching(std::exchange(watched, {}));
}

// ---- What is shown ----

void MyClub::Show(View newView) {
    view = newView;
    // A choice doesn't outlive its view: who comes back to the settings starts with nobody chosen.
    selected.clear();
    normalPage->SetActive(view != View::Settings);
    settingsPage->SetActive(view == View::Settings);
    eventPage->SetActive(view == View::Event);
    membersPage->SetActive(view != View::Event);
    Refresh();
}

bool MyClub::StepBack() {
    if (view == View::Members) return false;
    ShowClubHome();
    return true;
}

void MyClub::Refresh() {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    // He may just have left: this page still hears of it, while the window's OnClubInfo() puts
    // another one in its place.
    if (!clubs.joinedClub) return;
    const RizidClubInfo& info = *clubs.joinedClub;
    const RizidClub& club = info.club_info;
    // Null also when the event is over, while club_event may still hold it: then it can be looked
    // at, but neither played nor upgraded.
    const RizidClubEvent* const present = clubs.PresentEvent();
    const bool isOwner = clubs.IsOwner();

    clubName->text = club.name;
    clubRank->text = RankText(info.rank);
    clubPoints->text = Translations::Number(club.point);
    OnFound(club.ownerId);

    event->Show(info.club_event);
    eventMessage->text = present ? "Play event" : "No event";
    playeventButton->isEnabled = present;
    // With no event to play, a member sees this button disabled, and the owner sees the one for
    // creating an event instead.
    playeventButton->object.SetActive(present || !isOwner);
    createEventButton->SetActive(isOwner && !present);
    reportButton->SetActive(!isOwner);
    settingsButton->SetActive(isOwner);
    upgradeEventButton->SetActive(isOwner && present && present->type != RizidClubEventType::Platinum);

    clubPin->text = club.isPublic ? Translations::Get("Everybody can join.")
                                  : Text(Translations::Get("Password"), ": ", club.password);
    ShowOneOfTwo(*lockButton, *openButton, club.isPublic);
    lockImage->SetFile(club.isPublic ? "btn_green" : "btn_red");

    std::vector<std::string> members;
    for (const RizidClubMember& member : info.members) members.push_back(member.profileID);
    ChatManager::Instance->Watch(members); // before the others are forgotten: most are the same
    // watched must hold just what Watch() was given, since OnDisable() gives that back. It takes a
    // copy, as members is still needed below.
    ChatManager::Instance->StopWatching(std::exchange(watched, members));
    // Who has left can't be removed any more: of A and B chosen, A stays chosen when B is gone.
    std::erase_if(selected, [&](const std::string& member) { return std::ranges::count(members, member) == 0; });
    if (view == View::Event && !info.club_event) return ShowClubHome(); // its results are no longer there
    if (view == View::Event) RizidClubManager::instance->GetEventResult();
    else ShowMembers(members);
    UpdateMemberStatus();
}

/// The list opens where the player finds himself.
void MyClub::ShowMembers(const std::vector<std::string>& members) {
    constexpr int above = 2; // who are a little better
    const auto me = std::ranges::find_if(members, IsMe);
    // Just while the list is empty, so that later news doesn't undo his scrolling. At position 10,
    // counted from 0, he opens it at 8.
    if (membersList->count == 0) membersList->index = int(me - members.begin()) - above;
    membersList->DoFilling(int(members.size()));
}

void MyClub::OnFound(std::string player) {
    const auto& club = RizidClubManager::instance->joinedClub;
    if (!club || player != club->club_info.ownerId) return;
    const TexturePtr face = Players::Instance->LookUp(player).picture;
    clubImage->object.SetActive(face != nullptr);
    if (face) clubImage->SetTexture(face);
}

void MyClub::UpdateItems(int) {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    // Both lists send this message, so the view tells whose rows are wanted. Entries count as in
    // the manager's own lists, whose lengths Refresh() and ReloadLeaderboard() passed on.
    if (view == View::Event)
        resultsList->FillRows([&clubs](Object& row, int entry) {
            row.Get<ResultItem>()->Setup(clubs.eventResults[std::size_t(entry)], entry);
        });
    else if (clubs.joinedClub)
        membersList->FillRows(
            [&clubs](Object& row, int entry) {
                row.Get<MemberItem>()->Setup(clubs.joinedClub->members[std::size_t(entry)], entry);
            },
            [&clubs](int entry) { return clubs.joinedClub->members[std::size_t(entry)].profileID; });
}

void MyClub::UpdateMemberStatus() {
    const auto isThere = [](const auto& member) { return ChatManager::Instance->GetMemberStatus(member).IsThere(); };
    // The player himself counts too: 3/20 is three who are there of twenty members.
    onlineMemberCount->text = Text(std::ranges::count_if(watched, isThere), '/', watched.size());
    for (MemberItem* const row : membersList->object.GetAllInChildren<MemberItem>())
        if (row->object.IsActiveItself()) row->UpdateStatus();
}

const RoomListing* MyClub::OpenRoomOf(const std::string& member) const {
    const RoomListing* const room = RoomOf(member);
    // Null for who is in no listed room, in a full one, as 6 of 6, or in one with an obstacle.
    // With 5 of 6 and no obstacle he can be joined.
    return room && room->players < room->seats && OpenRooms::ObstacleTo(*room).empty() ? room : nullptr;
}

// ---- The event ----

void MyClub::ShowEvent() {
    if (view == View::Event) return ShowClubHome();
    const auto& club = RizidClubManager::instance->joinedClub;
    // Without an event the owner gets to create one; for others CreateEvent() does nothing.
    if (!club || !club->club_event) return CreateEvent();
    Show(View::Event);
    if (RizidClubManager::eventRewardShown) ShowEventLeaderboard();
    else ShowReward();
}

void MyClub::ShowRewardOrResults(bool isReward) {
    UIPlate::ShowChosen(*rewardButton, isReward);
    UIPlate::ShowChosen(*resultsButton, !isReward);
    rewardGUI->object.SetActive(isReward);
    resultsPage->SetActive(!isReward);
}

void MyClub::ShowReward() {
    const auto& club = RizidClubManager::instance->joinedClub;
    if (!club || !club->club_event) return;
    RizidClubManager::eventRewardShown = true;
    ShowRewardOrResults(true);
    noResults->object.SetActive(false);
    rewardGUI->Show(club->club_event->type);
}

void MyClub::ShowEventLeaderboard() {
    // Comes first, as ReloadLeaderboard() does nothing while the reward is open. That shows the
    // results at hand, and newer ones follow by OnEventResults.
    ShowRewardOrResults(false);
    ReloadLeaderboard();
    RizidClubManager::instance->GetEventResult();
}

void MyClub::ReloadLeaderboard() {
    // Results can come while something else is open; without this, the words that nobody has
    // points could appear beside the reward.
    if (view != View::Event || rewardGUI->object.IsActiveItself()) return;
    const RizidClubManager& clubs = *RizidClubManager::instance;
    const std::size_t count = clubs.eventResults.size();
    noResults->object.SetActive(count == 0);
    noResults->text =
        Translations::Get(clubs.PresentEvent() ? "Nobody has points yet. Be the first!" : "Nobody has won points.");
    resultsList->DoFilling(int(count));
}

void MyClub::CreateEvent() {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    if (!clubs.IsOwner()) return;
    // The tab comes first, so that the page is open when it is told what to do. This method's name
    // hides the class of the same name, hence the leading colons below.
    RizidClubUIHandler::instance->EnableTab(RizidClubUIHandler::instance->createEvent.Get());
    ::CreateEvent::instance->Create();
}

void MyClub::UpgradeEvent() {
    RizidClubUIHandler::instance->EnableTab(RizidClubUIHandler::instance->createEvent.Get());
    ::CreateEvent::instance->Upgrade();
}

void MyClub::CountsForEvent() {
    // Set either way, so that a true from an earlier match doesn't stay when there is no event. A
    // member's row calls this too, after joining his room.
    RizidClubManager::playsForEvent = RizidClubManager::instance->PresentEvent() != nullptr;
}

void MyClub::PlayEvent() {
    // The event may have ended since Refresh() last enabled the button.
    if (!RizidClubManager::instance->PresentEvent()) return;
    NetworkLobby::Instance->StartQuickPlay(*OnlineGames::GetDataOf("MultiplayerQuickPlay"));
    CountsForEvent();
}

// ---- Leaving, reporting ----

void MyClub::DoLeave() { Dialogs::ShowLeaveClubConfirmation(&object); }
void MyClub::_DoLeaveOK() { RizidClubManager::instance->LeaveClub(); }
void MyClub::DoReport() { Dialogs::ShowReportClubConfirmation(&object); }
void MyClub::OnReportImage() { Dialogs::ShowReportImageConfirmation(&object, ReportedName()); }
void MyClub::OnReportName() { Dialogs::ShowReportNameConfirmation(&object, ReportedName()); }
void MyClub::OnReportImageOk() {
    Report(view == View::Event ? ReportType::REPORT_EVENT_IMAGE : ReportType::REPORT_CLUB_IMAGE);
}
void MyClub::OnReportNameOk() {
    Report(view == View::Event ? ReportType::REPORT_EVENT_NAME : ReportType::REPORT_CLUB_NAME);
}

/// The event's while that is open.
std::string MyClub::ReportedName() const { return (view == View::Event ? event->eventName : clubName)->text; }

void MyClub::Report(ReportType what) {
    const auto& club = RizidClubManager::instance->joinedClub;
    // Clubs and events are both reported under their owner's ID.
    if (club) RizidClubManager::instance->Report(what, club->club_info.ownerId);
}

// ---- For its owner ----

void MyClub::ToggleLock() { RizidClubManager::instance->ToggleLockClub(); }

void MyClub::Select(const std::string& member) {
    // A click on a chosen member gives him up, and on another one chooses him; the player can't
    // choose himself.
    if (!selected.erase(member) && !IsMe(member)) selected.insert(member);
    UpdateMemberStatus();
}

void MyClub::OnMembersKick() {
    if (selected.empty()) return void(Dialogs::ShowNoMemberSelected());
    const auto& members = RizidClubManager::instance->joinedClub->members;
    const auto first = std::ranges::find(members, *selected.begin(), &RizidClubMember::profileID);
    // A single member is asked about by name. If he is no longer in the list, or more are chosen,
    // their number stands there, as in "3 members".
    const bool isOne = selected.size() == 1 && first != members.end();
    Dialogs::ShowKickPlayerFromClubConfirmation(
        &object, isOne ? first->name : Translations::Count(std::int64_t(selected.size()), "{number} members"));
}

// The choice isn't cleared here: Refresh() drops those who are gone once the new list has come.
void MyClub::DoKick() { RizidClubManager::instance->ClubKick({selected.begin(), selected.end()}); }
