#include "game/community/clubs/ClubMemberRow.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/clubs/MyClubPage.h"
#include "game/community/profile/PlayerCard.h"
#include "game/core/ConfigFile.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/messaging/Friend.h"
#include "game/social/players/PlayerRow.h"

static const Register<MemberItem> registerMember;
static const Register<ResultItem> registerResult;

/// His place, his face and name, and his points.
template <class Row>
static void ShowPlace(Row& row, const std::string& id, const std::string& name, int index, int points) {
    const bool isMe = SamePlayer(id, ConfigFile::UserId());
    ShowPlayer(row, id, name, isMe);
    row.rank->text = std::to_string(index + 1);
    row.points->text = std::to_string(points);
    row.rank->color = ColorNamed(isMe ? "kerb" : "haze");
    row.points->color = ColorNamed(isMe ? "ink" : "plate");
}

// ---- Members ----

void MemberItem::Describe(Description<MemberItem>& row) {
    using M = MemberItem;
    row.Fields<&M::face, &M::rank, &M::nameLabel, &M::points, &M::ground, &M::flag, &M::marks, &M::ownerMark,
               &M::statusON, &M::statusAway, &M::playButton, &M::select, &M::tick>();
    row.Messages<&M::OnPress, &M::OnClick>();
}

void MemberItem::Setup(const RizidClubMember& newMember, int index) {
    member = newMember;
    ShowPlace(*this, member.profileID, member.name, index, member.xp);
    constexpr float gap = 28; // around the points
    marks->offset.x = -points->TextSize().x - gap;
    UpdateStatus();
}

void MemberItem::UpdateStatus() {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    const MyClub& page = *MyClub::instance;
    const bool isMe = SamePlayer(member.profileID, ConfigFile::UserId());
    const bool isChoosing = page.IsInSettings();
    const int status = ChatManager::Instance->GetMemberStatus(member.profileID).status;
    const bool isJoinable = !isMe && !isChoosing && page.RoomOf(member.profileID);
    ownerMark->SetActive(clubs.joinedClub && SamePlayer(member.profileID, clubs.joinedClub->club_info.ownerId));
    playButton->SetActive(isJoinable);
    statusON->SetActive(!isMe && !isJoinable && (status == ChatManager::OnlineNow || status == ChatManager::Playing));
    statusAway->SetActive(!isMe && status == ChatManager::Away);
    select->SetActive(isChoosing && !isMe);
    tick->object.SetActive(page.IsSelected(member.profileID));
}

void MemberItem::OnPress(bool down) {
    if (down) pressed = member;
}

void MemberItem::OnClick() {
    MyClub& page = *MyClub::instance;
    if (page.IsInSettings()) return page.Select(pressed.profileID);
    const RoomListing* const room = page.RoomOf(pressed.profileID);
    if (!room || SamePlayer(pressed.profileID, ConfigFile::UserId()))
        return UserInfo::Open(pressed.profileID, pressed.name);
    page.CountsForEvent();
    RoomJoiner::Join(*room);
}

// ---- Results ----

void ResultItem::Describe(Description<ResultItem>& row) {
    using R = ResultItem;
    row.Fields<&R::face, &R::rank, &R::nameLabel, &R::points, &R::ground, &R::flag>();
}

void ResultItem::Setup(const GetScorePlayer3& result, int index) {
    ShowPlace(*this, result.guid, result.name, index, result.score);
}
