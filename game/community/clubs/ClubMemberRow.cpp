/*
 * Fills the rows of the club's two lists, its members and its event's results. Setup() gives a row
 * its person; for a member, UpdateStatus() then decides which marks are seen, and the page runs it
 * again at news without a new Setup(). It asks the manager, the chat and the page, so all three
 * must be there first.
 */
#include "game/community/clubs/ClubMemberRow.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/clubs/MyClubPage.h"
#include "game/community/profile/PlayerCard.h"
#include "game/core/PlayerIds.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"

static const Register<MemberItem> registerMember;
static const Register<ResultItem> registerResult;

// ---- Members ----

void MemberItem::Describe(Description<MemberItem>& row) {
    using M = MemberItem;
    row.Base<RankedItem>();
    row.Fields<&M::marks, &M::ownerMark, &M::statusON, &M::statusAway, &M::playButton, &M::select, &M::tick>();
    row.Messages<&M::OnPress, &M::OnClick>();
}

void MemberItem::Setup(const RizidClubMember& newMember, int index) {
    member = newMember;
    ShowRanked(member.profileID, member.name, IsMe(member.profileID), index, member.xp);
    constexpr float gap = 28; // around the points
    // Measured after ShowRanked() was given the points: a text 60 wide puts the marks at -88.
    marks->offset.x = -points->TextSize().x - gap;
    UpdateStatus();
}

void MemberItem::UpdateStatus() {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    const MyClub& page = *MyClub::instance;
    const bool isMe = IsMe(member.profileID);
    const bool isChoosing = page.IsInSettings();
    const ChatManager::MemberStatus now = ChatManager::Instance->GetMemberStatus(member.profileID);
    // A room that he can join replaces the online mark. In the settings a click chooses, so no
    // room is offered there.
    const bool isJoinable = !isMe && !isChoosing && page.OpenRoomOf(member.profileID);
    ownerMark->SetActive(clubs.joinedClub && SamePlayer(member.profileID, clubs.joinedClub->club_info.ownerId));
    playButton->SetActive(isJoinable);
    statusON->SetActive(!isMe && !isJoinable && now.IsThere());
    statusAway->SetActive(!isMe && now.status == ChatManager::Away);
    select->SetActive(isChoosing && !isMe);
    tick->object.SetActive(page.IsSelected(member.profileID));
}

void MemberItem::OnPress(bool down) {
    if (down) pressed = member;
}

void MemberItem::OnClick() {
    MyClub& page = *MyClub::instance;
    if (page.IsInSettings()) return page.Select(pressed.profileID);
    const RoomListing* const room = page.OpenRoomOf(pressed.profileID);
    // Without a room that has a place for him, or on his own row, the click opens the profile.
    if (!room || IsMe(pressed.profileID)) return UserInfo::Open(pressed.profileID, pressed.name);
    RoomJoiner::Join(*room);
    page.CountsForEvent();
}

// ---- Results ----

void ResultItem::Describe(Description<ResultItem>& row) { row.Base<RankedItem>(); }

void ResultItem::Setup(const ScoreRecord& result, int index) {
    // ShowRanked() counts from 0, as the members' rows do: place 1 goes in as 0.
    const int place = PlaceOf(index, RizidClubManager::instance->eventResults);
    ShowRanked(result.guid, result.name, IsMe(result.guid), place - 1, result.score);
}
