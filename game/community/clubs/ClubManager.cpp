/*
 * Keeps the clubs the player has joined and owns, and carries out what he does with them.
 * LoadClubInfo fetches both as constant snapshots and raises OnClubInfo; sign-in, the garage, a
 * different update time, an event's end and finished changes lead to it through GetClubInfo. What
 * he does goes out as a question in a routine, and afterwards the servers are asked for the new
 * state instead of it being worked out here. While a club is shown, PollClub watches for changes
 * made by others.
 */
#include "game/community/clubs/ClubManager.h"

#include "game/backend/Ask.h"
#include "game/community/boards/Competitions.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Captcha.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/scene/Scene.h"

static const Register<RizidClubManager> registerRizidClubManager;

static constexpr float UsualInterval = 10; // seconds

/// Says so when there is no network; all that belongs to clubs closes then.
static bool HasNetwork() {
    if (NetworkChecker::CheckInternetConnection()) return true;
    Dialogs::ShowRizidClubIsNotAvailableInOffline();
    GuiManager::ClearGui();
    return false;
}

static float SecondsIn(const std::string& milliseconds) {
    const auto interval = ReadNumber<int>(milliseconds);
    // "2500" gives 2.5 seconds and "200" is raised to 1, so no answer can make the loops ask
    // without a pause; text that is no number gives the usual 10.
    return interval ? std::max(float(*interval) / 1000, 1.0f) : UsualInterval;
}

// ---- The player's clubs ----

void RizidClubManager::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &RizidClubManager::OnSignIn);
    Scene::loaded.Listen(*this, &RizidClubManager::OnSceneLoaded);
    // The sign-in may have come before this listener did, so the first look doesn't wait for it.
    OnSignIn();
}

void RizidClubManager::OnSignIn() {
    if (ConfigFile::UserToken().empty()) { // they were somebody else's
        joinedClub = ownedClub = nullptr;
        message.clear();
    }
    // Without a token the routine started here waits until there is one.
    if (NetworkChecker::CheckInternetConnection()) GetClubInfo();
}

/// What he has won in a level counts for his club.
void RizidClubManager::OnSceneLoaded(const std::string& scene) {
    if (IsGarage(scene)) OnSignIn();
}

bool RizidClubManager::IsOwner() const { return joinedClub && IsMe(joinedClub->club_info.ownerId); }

// The pointer leads into joinedClub and is good only as long as that snapshot, so don't keep it
// across a co_await. An event past its end counts as none, even while the snapshot still has it.
const RizidClubEvent* RizidClubManager::PresentEvent() const {
    if (!joinedClub || !joinedClub->club_event) return nullptr;
    const std::int64_t end = Calendar::ReadStamp(joinedClub->club_event->end);
    return end > CompetitionManager::ServerTime() ? &*joinedClub->club_event : nullptr;
}

/// The winners get their prizes, and find them whatever page is open.
void RizidClubManager::OnFrame() {
    const bool hasEvent = joinedClub && joinedClub->club_event;
    // True for one frame: exchange stores the new state and returns the last one, so the middle
    // term already reads the new. hasEvent tells an event that ran out from one that went because
    // he left the club.
    const bool hasEnded = std::exchange(isEventRunning, PresentEvent() != nullptr) && !isEventRunning && hasEvent;
    if (!hasEnded) return;
    GetClubInfo();
    if (RewardsChecker::instance) RewardsChecker::instance->Look();
}

void RizidClubManager::GetClubInfo() { loading = RestartRoutine(LoadClubInfo()); }

/// Asks on until one of our servers has answered, and no hotel's network: who seems to be in no club could lose his by
/// joining another one.
Routine RizidClubManager::LoadClubInfo() {
    constexpr float pause = 3; // seconds
    co_await Until([] { return !ConfigFile::UserToken().empty(); });
    auto reply = co_await Ask(Questions::ClubInfo());
    // An empty error means that none of our servers has spoken, so the question is repeated; a
    // refusal with an error ends the routine and leaves the known clubs as they are.
    while (!reply && reply.error.empty()) {
        co_await RealSeconds(pause);
        reply = co_await Ask(Questions::ClubInfo());
    }
    if (!reply) co_return Debug::LogWarning("get club info error ", reply.failure);
    const auto keep = [](const std::optional<RizidClubInfo>& club) {
        return club ? std::make_shared<const RizidClubInfo>(*club) : nullptr;
    };
    const auto eventOf = [](const auto& club) { return club && club->club_event ? club->club_event->ID : -1; };
    const int before = eventOf(joinedClub);
    // The channel's name comes from the old club, so it is left before joinedClub changes.
    if (joinedClub && !(reply.club_join && IsMember(reply.club_join->club_info)) && ChatManager::Instance)
        ChatManager::Instance->LeaveChannel(Text(ClubChannels, joinedClub->club_info.name));
    joinedClub = keep(reply.club_join);
    ownedClub = keep(reply.club_own);
    // From event 7 to 9 the old results go and the reward may be shown again; from 7 to none the
    // results go, but eventRewardShown stays as it was.
    if (eventOf(joinedClub) != before) {
        if (eventOf(joinedClub) != -1) eventRewardShown = false;
        eventResults.clear();
        OnEventResults.Raise();
    }
    message = reply.message;
    OnClubInfo.Raise();
}

void RizidClubManager::ShowsClub(bool shown) {
    // Hiding stops nothing here: PollClub sees isShown after its pause and ends by itself.
    if (std::exchange(isShown, shown) == shown) return;
    if (shown) RestartRoutine(PollClub());
}

Routine RizidClubManager::PollClub() {
    float interval = UsualInterval;
    do {
        const auto reply = co_await Ask(Questions::ClubUpdate());
        if (reply) interval = SecondsIn(reply.refreshInterval);
        // Read after the answer, because joinedClub may change while waiting. If isCooking() holds
        // the reload back, the times still differ in the next round.
        const std::string known = joinedClub ? joinedClub->club_info.updateTime : "0";
        if (reply && reply.updateTime != known && !isCooking()) GetClubInfo();
        co_await RealSeconds(interval);
    } while (isShown && HasNetwork());
}

// ---- Others ----

void RizidClubManager::SearchClub(const std::string& text) {
    StopSearch();
    searching = StartRoutine(PollSearch(text));
}

void RizidClubManager::StopSearch() { StopRoutine(searching); }

// The text comes by value, since the caller's string may be gone while the routine waits.
Routine RizidClubManager::PollSearch(std::string text) {
    const Questions::SearchClubs search{.txtSearch = text};
    while (HasNetwork()) {
        const auto reply = co_await Ask(search);
        if (reply) {
            availableRizidClubs.clear();
            for (const RizidClub2& found : reply.rizidClubs)
                availableRizidClubs.emplace_back(found.club).memberCount = found.count;
            OnClubsFound.Raise();
        }
        co_await RealSeconds(reply ? SecondsIn(reply.refreshInterval) : UsualInterval);
    }
}

// ---- What the player does ----

void RizidClubManager::CreateClub(const RizidClub& club) {
    // CreateEvent uses founding too, so a club and an event can't be under way together.
    if (founding.IsRunning()) return; // who presses again while the servers are slow wants only one
    founding = StartRoutine(Create(Questions::CreateClub{.name = club.name,
                                                         .title = club.title,
                                                         .description = club.description,
                                                         .isPublic = club.isPublic,
                                                         .memberName = playerName.Or(ConfigFile::UserId())}));
}

Routine RizidClubManager::Create(ReadyQuestion<CreateClubReply> wish) {
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    auto reply = co_await Ask(wish);
    // The failure must make the reply count as failed, or the empty club would be dereferenced
    // below.
    if (reply && !reply.club) reply.failure = "Unexpected answer";
    if (reply) {
        joinedClub = ownedClub = std::make_shared<const RizidClubInfo>(*reply.club);
        OnCreateClub.Raise();
    } else Dialogs::ShowFailure(reply);
    // Asked after a failure too, when it isn't known what the servers did.
    GetClubInfo();
}

// Common to joining, leaving, locking, kicking and reporting. A failure is shown and nothing is
// loaded again; with tells, the servers' own message is shown after a success.
Routine RizidClubManager::Change(Ref<Object> dialog, ReadyQuestion<ClubReply> wish, bool tells) {
    const WaitingSign sign(dialog);
    const auto reply = co_await Ask(wish);
    if (!reply) {
        Debug::LogWarning(wish.address, ": ", reply.failure);
        // Compared with the servers' exact words; another wording gets the general message.
        if (reply.error == "Wrong password!") Dialogs::ShowWrongPasswordMessage();
        else Dialogs::ShowFailure(reply);
        co_return;
    }
    if (tells && !reply.message.empty()) Dialogs::ShowCustomMessage(Translations::Get(reply.message));
    GetClubInfo();
}

void RizidClubManager::JoinClub(const std::string& name, const std::string& password) {
    if (!HasNetwork()) return;
    const Questions::JoinClub wish{.club = name, .password = password, .name = playerName.Or(ConfigFile::UserId())};
    // The wish is copied, since the captcha may call this after JoinClub has returned.
    const auto join = [this, wish] { StartRoutine(Change(Dialogs::ShowJoiningClub(), wish)); };
    if (password.empty()) join();
    else Captcha::Before(join); // or a program could try them all
}

void RizidClubManager::LeaveClub() {
    if (!joinedClub) return;
    StartRoutine(Change(Dialogs::ShowLeavingClub(), Questions::LeaveClub()));
}

void RizidClubManager::ToggleLockClub() {
    if (!IsOwner()) return;
    const RizidClub& club = joinedClub->club_info;
    // It names the wanted state instead of asking for a flip, so a second press before the news
    // sends the same wish.
    const Questions::LockClub wish{.clubID = club.ID, .isPublic = !club.isPublic};
    StartRoutine(Change(Dialogs::ShowChangingClubState(), wish));
}

void RizidClubManager::ClubKick(const std::vector<std::string>& members) {
    StartRoutine(Change(Dialogs::ShowKickingPlayer(), Questions::KickFromClub{members}, true));
}

void RizidClubManager::Report(ReportType type, const std::string& player, const std::string& chat,
                              const std::string& description) {
    if (!HasNetwork()) return;
    Questions::ReportUser report{.type = type};
    if (!player.empty()) report.targetUserID = player;
    if (joinedClub && type != ReportType::REPORT_CHAT_CONTENT) {
        report.clubID = Text(joinedClub->club_info.ID);
        if (joinedClub->club_event) report.eventID = Text(joinedClub->club_event->ID);
    }
    if (!chat.empty()) report.chatContent = chat;
    if (!description.empty()) report.description = description;
    Captcha::Before([this, report] { StartRoutine(Change(Dialogs::ShowReportingPlayer(), report, true)); });
}

void RizidClubManager::ChangeName(const std::string& name) {
    if (!name.empty()) RestartRoutine(Rename(name));
}

/// He hasn't asked for this: nothing waits for it, and nothing tells him of it. He may have changed it without a network.
Routine RizidClubManager::Rename(std::string name) {
    co_await Until([] { return !ConfigFile::UserToken().empty(); });
    const Questions::RenameClubMember wish{name};
    const auto reply = co_await Ask(wish);
    if (reply) GetClubInfo();
    else Debug::LogWarning("club_rename: ", reply.failure);
}

// ---- The club's event ----

void RizidClubManager::CreateEvent(const std::string& title, const Image& picture) {
    if (!ownedClub || founding.IsRunning()) return;
    // PresentEvent speaks of the joined club. If he owns one club but has joined another, that
    // event isn't his to improve, and a new one is created in his own.
    const RizidClubEvent* const present = IsOwner() ? PresentEvent() : nullptr; // it gets better
    Questions::ClubEventWish wish{.club = Text(ownedClub->club_info.ID), .type = chosenEventType, .title = title};
    if (picture.width > 0) wish.image.bytes = picture.ToPng();
    if (present) {
        wish.event = Text(present->ID);
        founding = StartRoutine(SetEvent(Dialogs::ShowUpgradingEvent(), Questions::UpgradeClubEvent{wish}));
    } else founding = StartRoutine(SetEvent(Dialogs::ShowCreatingEvent(), Questions::CreateClubEvent{wish}));
}

Routine RizidClubManager::SetEvent(Ref<Object> dialog, ReadyQuestion<EventReply> wish) {
    const WaitingSign sign(dialog);
    auto reply = co_await Ask(wish);
    if (reply && !reply.club_event) reply.failure = "Unexpected answer";
    // After a failure a type with a form stays chosen, so the form can be sent again; a free one
    // has no form to return to. Success clears either.
    if (reply || chosenEventType == RizidClubEventType::Free) chosenEventType = RizidClubEventType::None;
    if (reply) OnCreateEvent.Raise();
    else Dialogs::ShowFailure(reply);
    GetClubInfo();
}

void RizidClubManager::GetEventResult() { RestartRoutine(LoadEventResult()); }

Routine RizidClubManager::LoadEventResult() {
    const auto reply = co_await Ask(Questions::ClubEventScores());
    if (!reply) co_return Debug::LogWarning("get_score_event: ", reply.failure);
    eventResults = reply.scores;
    // Best first; equal scores keep the servers' order, so 50, 80, 50 becomes 80 and then both 50s
    // as they came.
    std::ranges::stable_sort(eventResults, std::greater(), &ScoreRecord::score);
    OnEventResults.Raise();
}
