#include "game/community/boards/Leaderboard.h"

#include "game/backend/Ask.h"
#include "game/backend/gamedata/GameData.h"
#include "game/community/boards/Competitions.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"

#include <ranges>

static const Register<LeaderBoardView2> registerView;
static const Register<leaderBoardDifficultyButton2> registerTab;
static const Register<MultiplayerLeaderboard2> registerButton;

namespace {

using Reply = ScoreReplay;

constexpr const char* experience = "{number} XP";

/// What one board shows, in the order of LeaderboardType.
struct Board {
    Reply::Scores Reply::*scores;
    int Reply::*rank = nullptr;         // the player's own
    int PlayerTotals::*value = nullptr; // likewise; none: his likes, which only the servers count
    const char* unit = experience;
    const char* caption = "In all"; // of his value
    bool beginsAnew = false;        // each day, week or month
};

using T = PlayerTotals;
constexpr Board Boards[] = {
    {&Reply::overall_scores, &Reply::rank, &T::MYXP},
    {&Reply::country_scores, &Reply::country_rank, &T::MYXP},
    {&Reply::day_scores, &Reply::day_rank, &T::day_xp, experience, "Today", true},
    {&Reply::week_scores, &Reply::week_rank, &T::week_xp, experience, "This week", true},
    {&Reply::month_scores, &Reply::month_rank, &T::month_xp, experience, "This month", true},
    {&Reply::easy_scores, &Reply::easy_rank, &T::ConeEasyCount, "{number} cones"},
    {&Reply::medium_scores, &Reply::medium_rank, &T::ConeMediumCount, "{number} cones"},
    {&Reply::hard_scores, &Reply::hard_rank, &T::ConeHardCount, "{number} cones"},
    {&Reply::competition_scores, &Reply::competition_rank, &T::competition_xp, experience, "Competition", true},
    {&Reply::like_scores, &Reply::like_rank, nullptr, "{number} likes"},
    {&Reply::goal_scores, &Reply::goal_rank, &T::GoalCount, "{number} goals"},
};

constexpr struct {
    const char* bundle;
    Stored<std::string> lastReply; // what the servers said, for the next time
} Editions[] = {{"com.meridane.ostrevan", {"DownloadedScoresText"}},
                {"com.halvex.vantrel", {"DownloadedScoresTextRXG"}},
                {"TolvaneSteam", {"DownloadedScoresTextRXPC"}}};

} // namespace

void LeaderBoardView2::Describe(Description<LeaderBoardView2>& view) {
    using V = LeaderBoardView2;
    view.Fields<&V::ingame, &V::tabs, &V::editions, &V::rows, &V::empty, &V::caption, &V::rankLabel, &V::xpLabel,
                &V::competitionTimeLabel>();
    view.Messages<&V::OnArrow>();
}

void LeaderBoardView2::OnCreate() { editions->onIndexChanged.Listen(*this, &LeaderBoardView2::ShowEdition); }

void LeaderBoardView2::OnEnable() {
    instance = this;
    Visible = true;
    NetworkLobby::OnRoomListCallback.ListenWhileRunning(*this, &LeaderBoardView2::checkChange);
    ChatManager::OnMemberStatus.ListenWhileRunning(*this, &LeaderBoardView2::checkChange);
}

void LeaderBoardView2::OnStart() {
    const auto own = std::ranges::find_if(
        Editions, [](const auto& edition) { return edition.bundle == GameConfig::bundleIdentifier(); });
    editions->SetIndex(own == std::end(Editions) ? 0 : int(own - Editions));
    FocusTab();
    if (!ingame) StartRoutine(NetworkLobby::DoFetchingWebRooms());
}

void LeaderBoardView2::OnDisable() {
    Visible = false;
    loading.reset();
    if (ChatManager::Instance) ChatManager::Instance->StopWatching(friends);
    friends.clear();
}

// ---- What is known ----

void LeaderBoardView2::ShowEdition(int edition) {
    const std::string known = Editions[edition].lastReply;
    replay = known.empty() ? std::nullopt : FromJson<ScoreReplay>(known);
    empty->text = ""; // what it says is true of the edition before
    loading.reset();
    if (!replay) loading.emplace(Dialogs::ShowLoadingTopPlayers());
    Fill();
    StopRoutine(polling);
    polling = StartRoutine(Poll(edition));
}

Routine LeaderBoardView2::Poll(int edition) {
    const auto& [bundle, lastReply] = Editions[edition];
    std::string shown = lastReply;
    while (true) {
        const Questions::BestPlayers question{
            .guid = playerGuid.Get(), .userID = ConfigFile::UserId(), .bundle = bundle};
        const auto reply = co_await Ask(question);
        loading.reset();
        if (!reply) {
            Debug::LogError("GetScore5: ", reply.failure);
            const bool isConnected = NetworkChecker::CheckInternetConnection();
            if (!replay)
                empty->text = Translations::Get(isConnected ? "ServerNotRespondingTryLater" : "ConnectThenTryAgain");
        } else if (const std::string text = ToJson<ScoreReplay>(reply); !replay || text != shown) {
            lastReply = shown = text;
            replay = reply;
            Fill();
        }
        co_await RealSeconds(10);
    }
}

/// Whoever stands on a board may be driving somewhere.
void LeaderBoardView2::WatchPlayers() {
    if (!ChatManager::Instance) return;
    std::vector<std::string> added;
    for (const Board& board : Boards)
        for (const ScoreRecord& record : (*replay).*board.scores) {
            const std::string player = GetFirstPartId(record.guid);
            if (std::ranges::count(friends, player)) continue;
            friends.push_back(player);
            added.push_back(player);
        }
    if (!added.empty()) ChatManager::Instance->Watch(added);
}

// ---- What is shown ----

void LeaderBoardView2::SetLType(LeaderboardType type) {
    lType = type;
    Fill();
}

void LeaderBoardView2::Fill() {
    for (const auto* tab : tabs->GetAllInChildren<leaderBoardDifficultyButton2>())
        UIPlate::ShowChosen(tab->object, tab->lType == lType);
    competitionTimeLabel->object.SetActive(lType == LeaderboardType::Competition);
    if (replay && !replay->editions.empty()) editions->object.SetActive(true);
    ShowOwn();
    ShowRows();
    if (replay) WatchPlayers();
}

/// Past midnight his game still has yesterday's total, until it sends what he has won since.
static int SinceLastSent(int PlayerTotals::*value) {
    PlayerTotals totals = GameData::Current();
    totals.*value = 0;
    Scoring scoring(totals);
    for (const GameRecord& record : GameData::Current().records.NotSent()) scoring.Count(record);
    return totals.*value;
}

int LeaderBoardView2::OwnValue() const {
    const Board& board = Boards[std::size_t(lType)];
    if (!board.value) return replay ? replay->likes : 0;
    const bool isNew = board.beginsAnew && replay && (*replay).*board.rank == 0;
    return isNew ? SinceLastSent(board.value) : GameData::Current().*board.value;
}

void LeaderBoardView2::ShowOwn() {
    const Board& board = Boards[std::size_t(lType)];
    rankLabel->text = RankText(replay ? (*replay).*board.rank : 0);
    caption->text = Translations::Get(board.caption);
    xpLabel->text = Translations::Count(OwnValue(), board.unit);
}

/// The ten best, and the player himself if he isn't one of them.
std::vector<LeaderBoardItemIcon::Entry> LeaderBoardView2::Entries() const {
    if (!replay) return {};
    constexpr std::size_t Best = 10;
    const Board& board = Boards[std::size_t(lType)];
    std::vector<LeaderBoardItemIcon::Entry> entries;
    const auto& scores = (*replay).*board.scores;
    for (const ScoreRecord& record : scores | std::views::take(Best))
        entries.push_back({PlaceOf(int(entries.size()), scores), GetFirstPartId(record.guid), record.name,
                           record.country_code, Translations::Count(record.score, board.unit), record.guid});
    const int rank = (*replay).*board.rank;
    const bool isShown = std::ranges::count(entries, ConfigFile::UserId(), &LeaderBoardItemIcon::Entry::id) > 0;
    if (rank > 0 && !isShown) // also where others have as many and stand before him
        entries.push_back({rank, ConfigFile::UserId(), playerName, replay->country_code,
                           Translations::Count(OwnValue(), board.unit)});
    return entries;
}

void LeaderBoardView2::ShowRows() {
    const std::vector<LeaderBoardItemIcon::Entry> entries = Entries();
    const auto& children = rows->Children();
    for (std::size_t i = 0; i < children.size(); ++i) {
        children[i]->SetActive(i < entries.size());
        if (i >= entries.size()) continue;
        LeaderBoardItemIcon& row = *children[i]->Get<LeaderBoardItemIcon>();
        row.Show(entries[i]);
        row.joinWatchButton->SetRoom(ingame ? nullptr : RoomOf(entries[i].id));
    }
    empty->object.SetActive(entries.empty());
    if (replay) empty->text = Translations::Get("Nobody stands here yet. Be the first!");
}

void LeaderBoardView2::OnFrame() {
    if (std::exchange(hasChanged, false) && replay) ShowRows(); // once, however many were heard of
    competitionTimeLabel->text = CompetitionManager::updateCompetitionTime();
    LeadAlongRows();
    if (ingame || !GuiManager::IsInFront(object)) return;
    if (Input::TakeAny({Key::RightArrow, Key::JoystickButton14})) Step(1);
    if (Input::TakeAny({Key::LeftArrow, Key::JoystickButton13})) Step(-1);
}

/// After the last board comes the first.
void LeaderBoardView2::Step(int by) {
    const int count = int(std::size(Boards));
    SetLType(LeaderboardType((int(lType) + by + count) % count));
    FocusTab();
}

void LeaderBoardView2::FocusTab() {
    for (const auto* tab : tabs->GetAllInChildren<leaderBoardDifficultyButton2>())
        if (tab->lType == lType) UICamera::Select(&tab->object);
}

/// Return on the open board's tab leads to its players. Until then left and right turn the boards.
void LeaderBoardView2::FocusRows() {
    Object& first = *rows->Children().front();
    if (first.IsActive()) UICamera::SelectByKey(first);
}

void LeaderBoardView2::LeadAlongRows() {
    const Object* const focus = UICamera::Selected();
    for (Object* const row : rows->Children()) row->Get<UITouch>()->takesFocus = focus && focus->Parent() == rows.Get();
}

/// Keys that go along the tabs open them.
void LeaderBoardView2::OnArrow(Object* focus) {
    const Object* const before = UICamera::Selected();
    const bool wasOnTab = before && before->Get<leaderBoardDifficultyButton2>();
    if (const auto* tab = focus->Get<leaderBoardDifficultyButton2>(); tab && wasOnTab) SetLType(tab->lType);
}

void leaderBoardDifficultyButton2::Describe(Description<leaderBoardDifficultyButton2>& tab) {
    tab.Fields<&leaderBoardDifficultyButton2::lType>();
    tab.Messages<&leaderBoardDifficultyButton2::OnClick>();
}

void leaderBoardDifficultyButton2::OnClick() {
    LeaderBoardView2& boards = *LeaderBoardView2::instance;
    if (boards.LType() == lType && UICamera::ShowsFocus()) boards.FocusRows();
    else boards.SetLType(lType);
}

void MultiplayerLeaderboard2::OnClick() {
    if (LeaderBoardView2::Visible) return GuiManager::OnEscape();
    LeaderBoardView2::lType = LeaderBoardView2::LeaderboardType::Daily;
    GuiManager::SetGui(IsGarage(Scene::Name()) ? "DedarOvurBoard" : "DedarOvurBoard_ingame");
}
