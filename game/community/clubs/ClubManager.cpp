#include "game/community/clubs/ClubManager.h"

#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/garage/GarageScenes.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Captcha.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Numbers.h"
#include "platform/scene/Scene.h"

static const Register<RizidClubManager> registerRizidClubManager;

static constexpr float UsualInterval = 10; // seconds

static std::string AddressOf(const char* path) { return ConfigFile::InAppVerificationServer() + path; }

static std::string YesOrNo(bool yes) { return yes ? "True" : "False"; }

/// Says so when there is no network; all that belongs to clubs closes then.
static bool HasNetwork() {
    if (NetworkChecker::CheckInternetConnection()) return true;
    Dialogs::DestroyLastProgress();
    Dialogs::ShowRizidClubIsNotAvailableInOffline();
    GuiManager::ClearGui();
    return false;
}

static float SecondsIn(const std::string& milliseconds) {
    const auto interval = ReadNumber<int>(milliseconds);
    return interval ? std::max(float(*interval) / 1000, 1.0f) : UsualInterval;
}

// ---- The player's clubs ----

void RizidClubManager::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &RizidClubManager::OnSignIn);
    Scene::loaded.Listen(*this, &RizidClubManager::OnSceneLoaded);
    OnSignIn();
}

void RizidClubManager::OnSignIn() {
    if (ConfigFile::UserToken().empty()) joinedClub = ownedClub = nullptr; // they were somebody else's
    if (NetworkChecker::CheckInternetConnection()) GetClubInfo();
}

/// What he has won in a level counts for his club.
void RizidClubManager::OnSceneLoaded(const std::string& scene) {
    if (IsGarage(scene)) OnSignIn();
}

bool RizidClubManager::IsOwner() const {
    return joinedClub && SamePlayer(joinedClub->club_info.ownerId, ConfigFile::UserId());
}

const RizidClubEvent* RizidClubManager::PresentEvent() const {
    if (!joinedClub || !joinedClub->club_event) return nullptr;
    const auto end = ReadNumber<std::int64_t>(joinedClub->club_event->end);
    return end > NetworkLobby::ServerTime() ? &*joinedClub->club_event : nullptr;
}

void RizidClubManager::GetClubInfo() { loading = RestartRoutine(LoadClubInfo()); }

Routine RizidClubManager::LoadClubInfo() {
    co_await Until([] { return !ConfigFile::UserToken().empty(); });
    const auto reply = co_await Ask<InfoClubReply>(AddressOf("club_info.jsp"), WithPlayer({}));
    Dialogs::DestroyLastProgress();
    if (!reply) co_return Debug::LogWarning("get club info error ", reply.failure);
    const auto keep = [](const std::optional<RizidClubInfo>& club) {
        return club ? std::make_shared<const RizidClubInfo>(*club) : nullptr;
    };
    const auto eventOf = [](const auto& club) { return club && club->club_event ? club->club_event->ID : -1; };
    const int before = eventOf(joinedClub);
    if (joinedClub && !(reply.club_join && IsMember(reply.club_join->club_info)) && ChatManager::Instance)
        ChatManager::Instance->LeaveChannel(Text(ClubChannels, joinedClub->club_info.name));
    joinedClub = keep(reply.club_join);
    ownedClub = keep(reply.club_own);
    if (eventOf(joinedClub) != before) {
        if (eventOf(joinedClub) != -1) eventRewardShown = false;
        eventResults.clear();
        OnEventResults.Raise();
    }
    OnClubInfo.Raise();
    if (!reply.message.empty() && isShown) Dialogs::ShowCustomMessage(reply.message);
}

void RizidClubManager::ShowsClub(bool shown) {
    if (std::exchange(isShown, shown) == shown) return;
    if (shown) RestartRoutine(PollClub());
}

Routine RizidClubManager::PollClub() {
    float interval = UsualInterval;
    while (isShown) {
        const auto reply = co_await Ask<RizidClubUpdateReply>(AddressOf("club_check_update.jsp"), WithPlayer({}));
        if (reply) interval = SecondsIn(reply.refreshInterval);
        const std::string known = joinedClub ? joinedClub->club_info.updateTime : "0";
        if (reply && reply.updateTime != known && !isCooking()) GetClubInfo();
        co_await RealSeconds(interval);
    }
}

// ---- Others ----

void RizidClubManager::SearchClub(const std::string& text) {
    StopSearch();
    if (HasNetwork()) searching = StartRoutine(PollSearch(text));
}

void RizidClubManager::StopSearch() { StopRoutine(searching); }

Routine RizidClubManager::PollSearch(std::string text) {
    while (true) {
        WebForm form = WithPlayer({{"txtSearch", text}, {"time", "0"}});
        const auto reply = co_await Ask<SearchClubReply>(AddressOf("club_search_2.jsp"), std::move(form));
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
    StartRoutine(Create(WithPlayerOnce({{"name", club.name},
                                        {"title", club.title},
                                        {"description", club.description},
                                        {"isPublic", YesOrNo(club.isPublic)},
                                        {"memberName", playerName.Or(ConfigFile::UserId())}})));
}

Routine RizidClubManager::Create(WebForm form) {
    const auto reply = co_await Ask<CreateClubReply>(AddressOf("club_create.jsp"), std::move(form));
    if (reply && reply.club) joinedClub = ownedClub = std::make_shared<const RizidClubInfo>(*reply.club);
    OnCreateClub.Raise(reply && !reply.club ? "Unexpected answer" : reply.failure);
    GetClubInfo();
}

void RizidClubManager::Start(const char* path, const WebForm& form, bool tells, std::function<void()> whenDone) {
    StartRoutine(Change(path, WithPlayer(form), tells, std::move(whenDone)));
}

Routine RizidClubManager::Change(const char* path, WebForm form, bool tells, std::function<void()> whenDone) {
    const auto reply = co_await Ask<ClubReply>(AddressOf(path), std::move(form));
    Dialogs::DestroyLastProgress();
    if (!reply) {
        Debug::LogWarning(path, ": ", reply.failure);
        if (reply.error == "Wrong password!") Dialogs::ShowWrongPasswordMessage();
        else Dialogs::ShowFailure(reply);
        co_return;
    }
    if (tells && !reply.message.empty()) Dialogs::ShowCustomMessage(Translations::Get(reply.message));
    if (whenDone) whenDone();
}

void RizidClubManager::JoinClub(const std::string& name, const std::string& password) {
    if (!HasNetwork()) return;
    const WebForm form{{"club", name}, {"password", password}, {"name", playerName.Or(ConfigFile::UserId())}};
    const auto join = [this, form] {
        Dialogs::ShowJoiningClub();
        Start("club_join.jsp", form, false, [this] { GetClubInfo(); });
    };
    if (password.empty()) join();
    else Captcha::Before(join); // or a program could try them all
}

void RizidClubManager::LeaveClub() {
    if (!joinedClub) return;
    Dialogs::ShowLeavingClub();
    Start("club_leave.jsp", {}, false, [this] { GetClubInfo(); });
}

void RizidClubManager::ToggleLockClub() {
    if (!IsOwner()) return;
    const RizidClub& club = joinedClub->club_info;
    const WebForm form{{"clubID", Text(club.ID)}, {"isPublic", YesOrNo(!club.isPublic)}};
    Dialogs::ShowChangingClubState();
    Start("club_lock.jsp", form, false, [this] { GetClubInfo(); });
}

namespace {

struct Members {
    std::vector<std::string> ids;

    static void Describe(Description<Members>& list) { list.Fields<&Members::ids>(); }
};

} // namespace

void RizidClubManager::ClubKick(const std::vector<std::string>& members) {
    const std::string record = ToJson(Members{members}), list = record.substr(record.find('['));
    const WebForm form{{"memberIDs", list.substr(0, list.size() - 1)}}; // without the record's end
    Dialogs::ShowKickingPlayer();
    Start("club_kick.jsp", form, true, [this] { GetClubInfo(); });
}

void RizidClubManager::Report(ReportType type, const std::string& player, const std::string& chat,
                              const std::string& description) {
    if (!HasNetwork()) return;
    WebForm form{{"type", Text(int(type))}};
    const auto add = [&](const char* name, const std::string& value) {
        if (!value.empty()) form.fields.emplace_back(name, value);
    };
    add("targetUserID", player);
    if (joinedClub && type != ReportType::REPORT_CHAT_CONTENT) {
        add("clubID", Text(joinedClub->club_info.ID));
        if (joinedClub->club_event) add("eventID", Text(joinedClub->club_event->ID));
    }
    add("chatContent", chat);
    add("description", description);
    Captcha::Before([this, form] {
        Dialogs::ShowReportingPlayer();
        Start("user_report.jsp", form, true);
    });
}

void RizidClubManager::ChangeName(const std::string& name) {
    if (joinedClub && !name.empty()) Start("club_member_name.jsp", {{"name", name}}, false, [this] { GetClubInfo(); });
}

// ---- The club's event ----

void RizidClubManager::CreateEvent(const std::string& title, const Image& picture) {
    if (!ownedClub) return OnCreateEvent.Raise("There is no club");
    const RizidClubEvent* const present = IsOwner() ? PresentEvent() : nullptr; // it gets better
    WebForm form = WithPlayerOnce({{"club", Text(ownedClub->club_info.ID)},
                                   {"type", Text(int(chosenEventType))},
                                   {"title", title},
                                   {"description", ""}});
    if (present) form.fields.emplace_back("event", Text(present->ID));
    if (picture.width > 0) {
        form.fileField = "image";
        form.file = picture.ToPng();
    }
    if (present) Dialogs::ShowUpgradingEvent();
    else Dialogs::ShowCreatingEvent();
    StartRoutine(SetEvent(present ? "event_upgrade.jsp" : "event_create.jsp", std::move(form)));
}

Routine RizidClubManager::SetEvent(const char* path, WebForm form) {
    const auto reply = co_await Ask<EventReply>(AddressOf(path), std::move(form));
    Dialogs::DestroyLastProgress();
    if (reply && reply.club_event) chosenEventType = RizidClubEventType::None;
    else if (chosenEventType == RizidClubEventType::Free) chosenEventType = RizidClubEventType::None;
    OnCreateEvent.Raise(reply && !reply.club_event ? "Unexpected answer" : reply.failure);
    GetClubInfo();
}

void RizidClubManager::GetEventResult() { RestartRoutine(LoadEventResult()); }

Routine RizidClubManager::LoadEventResult() {
    const std::string address = ConfigFile::SERVER_URL() + "get_score_event.jsp";
    const auto reply = co_await Ask<GetScoreResult>(address, WithPlayer({}));
    if (!reply) co_return Debug::LogWarning("get_score_event: ", reply.failure);
    eventResults = reply.scores;
    std::ranges::stable_sort(eventResults, std::greater(), &ScoreRecord::score);
    OnEventResults.Raise();
}
