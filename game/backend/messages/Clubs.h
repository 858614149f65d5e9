#pragma once

#include "game/backend/messages/Boards.h"
#include "game/backend/messages/Done.h"
#include "game/backend/messages/Question.h"
#include "platform/base/Hash.h"

#include <optional>
#include <vector>

// Clubs and their events: what the game asks, and what the services answer. Times are milliseconds since 1970, as text.

enum class RizidClubEventType { None = -1, Free, Premium, Gold, Platinum };

/// What an event is worth. Each winner gets so many charges of nitrous or of smoke, as he likes.
struct ClubEventTier {
    int days, winners, charges;
};
constexpr ClubEventTier ClubEventTiers[] = {{1, 1, 5}, {3, 2, 10}, {7, 3, 20}, {14, 5, 40}}; // by type

/// So begin the names of the channels in which clubs talk; a club's own name follows.
constexpr std::string_view ClubChannels = "club ";

constexpr int MostClubMembers = 1000;
constexpr int PointsForClubReward = 25'000; // so often the owner wins something
constexpr int XpForMemberReward = 500;      // so often a member wins something, by what he has won for the club

struct RizidClub {
    int memberCount = 0, ID = 0;
    std::string creationTime{}, updateTime{};
    std::string name{};
    std::string password{}; // only its owner is told
    std::string ownerId{};
    bool isPublic = true, active = true;
    std::string title{}, description{};
    int point = 0; // what its members have won for it

    static void Describe(Description<RizidClub>& club) {
        using C = RizidClub;
        club.Fields<&C::memberCount, &C::ID, &C::creationTime, &C::updateTime, &C::name, &C::password, &C::ownerId,
                    &C::isPublic, &C::active, &C::title, &C::description, &C::point>();
    }
};

struct RizidClubEvent {
    int ID = 0, clubID = 0;
    std::string creationTime{}, updateTime{};
    RizidClubEventType type = RizidClubEventType::None;
    std::string title{}, description{};
    std::string imageUrl{}; // empty: the picture of its type
    std::string start{}, end{};
    int numberOfWinners = 0;

    static void Describe(Description<RizidClubEvent>& event) {
        using E = RizidClubEvent;
        event.Fields<&E::ID, &E::clubID, &E::creationTime, &E::updateTime, &E::type, &E::title, &E::description,
                     &E::imageUrl, &E::start, &E::end, &E::numberOfWinners>();
    }
};

struct RizidClubMember {
    std::string profileID{};
    int clubID = 0;
    int xp = 0; // won since he joined
    int days = 0;
    std::string last_time{}, name{};

    static void Describe(Description<RizidClubMember>& member) {
        using M = RizidClubMember;
        member.Fields<&M::profileID, &M::clubID, &M::xp, &M::days, &M::last_time, &M::name>();
    }
};

struct RizidClubInfo {
    RizidClub club_info;
    std::optional<RizidClubEvent> club_event;
    std::vector<RizidClubMember> members; // the best first
    int rank = 0;

    static void Describe(Description<RizidClubInfo>& info) {
        using I = RizidClubInfo;
        info.Fields<&I::club_info, &I::club_event, &I::members, &I::rank>();
    }
};

// ---- Replies ----

struct InfoClubReply {
    std::optional<RizidClubInfo> club_join, club_own; // in which the player is, and which is his
    std::string error, message;

    static void Describe(Description<InfoClubReply>& reply) {
        using R = InfoClubReply;
        reply.Fields<&R::club_join, &R::club_own, &R::error, &R::message>();
    }
};

struct RizidClubUpdateReply {
    std::string updateTime, refreshInterval, error; // the interval in milliseconds

    static void Describe(Description<RizidClubUpdateReply>& reply) {
        using R = RizidClubUpdateReply;
        reply.Fields<&R::updateTime, &R::refreshInterval, &R::error>();
    }
};

struct RizidClub2 {
    RizidClub club;
    int count = 0; // members

    static void Describe(Description<RizidClub2>& found) { found.Fields<&RizidClub2::club, &RizidClub2::count>(); }
};

struct SearchClubReply {
    std::vector<RizidClub2> rizidClubs;
    std::string refreshInterval, lastUpdateTime, error;

    static void Describe(Description<SearchClubReply>& reply) {
        using R = SearchClubReply;
        reply.Fields<&R::rizidClubs, &R::refreshInterval, &R::lastUpdateTime, &R::error>();
    }
};

struct CreateClubReply {
    std::optional<RizidClubInfo> club;
    std::string error;

    static void Describe(Description<CreateClubReply>& reply) {
        reply.Fields<&CreateClubReply::club, &CreateClubReply::error>();
    }
};

struct EventReply {
    std::optional<RizidClubEvent> club_event;
    std::string error;

    static void Describe(Description<EventReply>& reply) {
        reply.Fields<&EventReply::club_event, &EventReply::error>();
    }
};

/// Of all requests that only change something.
using ClubReply = Told;

struct GetScoreResult {
    std::vector<ScoreRecord> scores;
    std::string error;

    static void Describe(Description<GetScoreResult>& reply) {
        reply.Fields<&GetScoreResult::scores, &GetScoreResult::error>();
    }
};

// ---- Questions ----

namespace Questions {

using ClubInfo = PlayersQuestion<InfoClubReply, "TolvaneIAP/club_info.jsp">;

/// Whether something is new in his club.
using ClubUpdate = PlayersQuestion<RizidClubUpdateReply, "TolvaneIAP/club_check_update.jsp">;

struct SearchClubs {
    using Question = PlayersQuestion<SearchClubReply, "TolvaneIAP/club_search_2.jsp">;
    LongText<50> txtSearch{}; // with which its name begins; empty: the best ones
    int time = 0;

    static void Describe(Description<SearchClubs>& wish) { wish.Fields<&SearchClubs::txtSearch, &SearchClubs::time>(); }
};

struct CreateClub {
    using Question = PlayersQuestion<CreateClubReply, "TolvaneIAP/club_create.jsp">;
    ShownLine<26> name{}; // one more than it may have
    ShownLine<50> title{};
    ShownLine<500> description{};
    bool isPublic = true;
    ShownLine<50> memberName{};
    std::string once = NewSecret();

    static void Describe(Description<CreateClub>& wish) {
        using W = CreateClub;
        wish.Fields<&W::name, &W::title, &W::description, &W::isPublic, &W::memberName, &W::once>();
    }
};

struct JoinClub {
    using Question = PlayersQuestion<ClubReply, "TolvaneIAP/club_join.jsp">;
    std::string club{}, password{};
    ShownLine<50> name{}; // the player's

    static void Describe(Description<JoinClub>& wish) {
        wish.Fields<&JoinClub::club, &JoinClub::password, &JoinClub::name>();
    }
};

using LeaveClub = PlayersQuestion<ClubReply, "TolvaneIAP/club_leave.jsp">;

struct LockClub {
    using Question = PlayersQuestion<ClubReply, "TolvaneIAP/club_lock.jsp">;
    int clubID = 0;
    bool isPublic = false;

    static void Describe(Description<LockClub>& wish) { wish.Fields<&LockClub::clubID, &LockClub::isPublic>(); }
};

struct KickFromClub {
    using Question = PlayersQuestion<ClubReply, "TolvaneIAP/club_kick.jsp">;
    std::vector<std::string> memberIDs{};

    static void Describe(Description<KickFromClub>& wish) { wish.Fields<&KickFromClub::memberIDs>(); }
};

struct RenameClubMember {
    using Question = PlayersQuestion<ClubReply, "TolvaneIAP/club_member_name.jsp">;
    ShownLine<50> name{};

    static void Describe(Description<RenameClubMember>& wish) { wish.Fields<&RenameClubMember::name>(); }
};

struct ClubEventWish {
    std::string club{};                 // its number, which the services know by its owner
    std::optional<std::string> event{}; // that shall get better
    RizidClubEventType type = RizidClubEventType::None;
    ShownLine<50> title{};
    ShownLine<500> description{};
    std::string once = NewSecret();
    SentFile image{};

    static void Describe(Description<ClubEventWish>& wish) {
        using W = ClubEventWish;
        wish.Fields<&W::club, &W::event, &W::type, &W::title, &W::description, &W::once, &W::image>();
    }
};
struct CreateClubEvent : ClubEventWish {
    using Question = PlayersQuestion<EventReply, "TolvaneIAP/event_create.jsp">;
    static void Describe(Description<CreateClubEvent>& wish) { wish.Base<ClubEventWish>(); }
};
struct UpgradeClubEvent : ClubEventWish {
    using Question = PlayersQuestion<EventReply, "TolvaneIAP/event_upgrade.jsp">;
    static void Describe(Description<UpgradeClubEvent>& wish) { wish.Base<ClubEventWish>(); }
};

/// The players of his club in its event.
using ClubEventScores = PlayersQuestion<GetScoreResult, "Tolvane/get_score_event.jsp">;

} // namespace Questions
