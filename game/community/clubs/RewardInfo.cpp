/*
 * Picks what the panel shows when it is enabled, by whether the player is in no club, a member or
 * the owner. In a club it then starts a routine that steps the bar up to the share of the next
 * reward already won.
 */
#include "game/community/clubs/RewardInfo.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/PlayerIds.h"
#include "platform/ui/UICamera.h"

static const Register<RewardInfo> registerInfo;

void RewardInfo::Describe(Description<RewardInfo>& info) {
    using I = RewardInfo;
    info.Fields<&I::progress, &I::ownerReward, &I::memberReward, &I::defaultReward, &I::okButton,
                &I::progressFillSpeed>();
    info.Messages<&I::CloseInfo>();
}

void RewardInfo::OnEnable() {
    const RizidClubManager& clubs = *RizidClubManager::instance;
    const auto club = clubs.joinedClub;
    defaultReward->SetActive(!club);
    memberReward->SetActive(club && !clubs.IsOwner());
    ownerReward->SetActive(clubs.IsOwner());
    progress->object.SetActive(club != nullptr);
    progress->value = 0;
    UICamera::Select(okButton.Get());
    if (!club) return;
    const auto own = std::ranges::find_if(club->members, IsMe, &RizidClubMember::profileID);
    const int won = clubs.IsOwner() ? club->club_info.point : own != club->members.end() ? own->xp : 0;
    const int wanted = clubs.IsOwner() ? PointsForClubReward : XpForMemberReward;
    // The remainder starts the bar anew after each reward: with 350 won and 200 wanted, 150 are
    // left and 150 * 100 / 200 gives 75 hundredths. A count below 0 is taken as 0.
    StartRoutine(Fill(std::max(won, 0) % wanted * 100 / wanted));
}

/// At least one segment is seen, so that he knows what the bar is for.
Routine RewardInfo::Fill(int progressToReach) {
    int percent = 0;
    do {
        progress->value = float(++percent) / 100;
        co_await RealSeconds(progressFillSpeed);
    } while (percent < progressToReach);
}
