#include "game/session/hud/GameSummary.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/Opponents.h"
#include "game/core/scene/Show.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/BestResults.h"
#include "game/session/GameSession.h"
#include "game/session/Tricks.h"
#include "game/social/chat/ChatMessages.h"
#include "game/ui/screens/GuiManager.h"
#include "game/world/football/FootballGame.h"
#include "game/world/level/TrackList.h"
#include "game/world/paths/PathDrift.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIPlate.h"

static const Register<GameSummary> registerGameSummary;

void GameSummary::Describe(Description<GameSummary>& summary) {
    using S = GameSummary;
    summary.Fields<&S::title, &S::result, &S::wrongWays, &S::offRoads, &S::speeding, &S::score, &S::timeLeft, &S::cones,
                   &S::driven, &S::experience, &S::buttons, &S::first, &S::nextPath, &S::best, &S::advice, &S::drift,
                   &S::notInReplays>();
}

struct Ending {
    std::string text;
    const char* color = "plate"; // by its name in the skin
};

static Ending FootballResult() {
    const int lead = Match::GoalsOf(FootballTeam::Red) - Match::GoalsOf(FootballTeam::Blue);
    if (lead == 0) return {Translations::Get("Draw"), "lagoon"};
    if (lead > 0) return {Translations::Get("Red team Wins!!!"), "brake"};
    return {Translations::Get("Blue team Wins!!!"), "sky"};
}

static std::string ScoreOf(const PathDrift& path) {
    return path.HasReachedGoal() ? Text(path.Points()) : Text(path.Points(), "/", path.Path().goal);
}

/// Against the game's own drivers.
static bool HasWon(const GameSession& session) {
    if (const RacingSystem* const race = RacingSystem::Current()) return race->order == 1;
    return session.isVantrel && FollowCone::PlaceOf(session.rigidPlayer->coneCollected - 1) == 1; // not even a draw
}

/// What to do better, or to try next.
static const char* NextFor(const GameSession& session) {
    constexpr const char* own = "Can you do even better?";
    if (const PathDrift* const path = PathDrift::Current())
        return !path->HasReachedGoal() ? "Slide as the arrows point" : PathProgress::After(path->Path()) ? "" : own;
    const std::string& difficulty = session.choice.gameDifficulty;
    const char* const harder = difficulty == "Easy" ? "Try Medium" : difficulty == "Medium" ? "Try Hard" : own;
    if (HasWon(session)) return harder;
    if (session.gameMode == GameSession::RaceMode) return "Tip nitrous";
    constexpr int few = 8, manyOnEasy = 15; // cones; with practice one takes thirty there
    const int taken = session.rigidPlayer->coneCollected;
    if (taken == 0) return "The cone stands below the light: drive into it.";
    if (taken < few) return "Tip turn";
    if (session.isVantrel) return "Tip nitrous";
    return difficulty == "Easy" && taken < manyOnEasy ? own : harder;
}

/// A match tells how he did in place of advice: the next one begins by itself.
static std::string AdviceFor(const GameSession& session) {
    const Match* const match = Match::Running();
    const bool isBest = session.bestBefore > 0 && BestResults::In(session) > session.bestBefore;
    std::string advice = isBest ? Translations::Get("A new best!") + " " : "";
    if (!match) return advice + Translations::Get(NextFor(session));
    int taken = 0;
    for (const Match::Standing& driver : Match::GetStandings()) taken += driver.cones;
    const bool knowsAll = match->mine.all >= taken; // none went before he or the others came
    if (match->mine.all == 0 || session.isWatcher || !knowsAll) return advice;
    return Text(advice, Translations::Get("Your share of the cones:"), ' ', Fixed(match->mine.GetRank(), 0), " %");
}

static std::string TitleOf(const GameSession& session) {
    const TrackData* const track = TrackListData::GetDataOf(Scene::Name());
    std::string title = NameOf(session.choice);
    const bool hasRivals =
        session.isVantrel || session.gameMode == GameSession::RaceMode || session.gameMode == GameSession::PathMode;
    if (hasRivals) // his points don't tell how good they were
        title += " · " + Translations::Get(session.choice.gameDifficulty);
    return track ? title + " · " + Translations::Get(track->readableName) : title;
}

/// Against others it is his place that counts.
static Ending Result(const GameSession& session) {
    if (const std::vector<Match::Standing> drivers = Match::GetStandings(); !drivers.empty()) {
        if (FootballGameController::Instance) return FootballResult();
        const bool hasBeatenAny = drivers.size() > 1 || (Match::HadRivals() && drivers[0].cones > 0);
        if (!hasBeatenAny) return {Translations::Get("Time's up!")};
        if (Match::IsDraw()) return {Translations::Get("Draw")};
        if (!drivers[0].isMe) return {Sentence(drivers[0].name + " " + Translations::Get("WINS!!!"))};
        return {Translations::Get("You won!")};
    }
    if (const RacingSystem* const race = RacingSystem::Current()) {
        constexpr const char* ends[] = {"You won!", "2nd of 6", "3rd of 6", "4th of 6", "5th of 6", "6th of 6"};
        return {Translations::Get(ends[std::min<std::size_t>(std::size_t(race->order), std::size(ends)) - 1])};
    }
    if (const PathDrift* const path = PathDrift::Current()) return {Translations::Get(path->Verdict())};
    if (!session.isVantrel || !session.rigidPlayer) return {Translations::Get("Time's up!")};
    constexpr const char* places[] = {"You won!", "2nd of 4", "3rd of 4", "4th of 4"};
    const int place = FollowCone::PlaceOf(session.rigidPlayer->coneCollected);
    if (place == 1 && !HasWon(session)) return {Translations::Get("Draw")};
    return {Translations::Get(places[std::min<std::size_t>(std::size_t(place), std::size(places)) - 1])};
}

/// Of an end the buttons come a moment later, as they lie where the driver's were: what he still presses for his car
/// would begin the next game.
void GameSummary::OnEnable() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session) return;
    constexpr double moment = 1; // seconds
    readyFrom = Time::RealNow() + (session->isGameOver ? moment : 0);
    takesKeys = TakesKeys();
    Fill(*session);
    if (takesKeys) SelectFirst(*session);
}

/// A match ends also while its driver reads or answers something.
bool GameSummary::TakesKeys() const { return Time::RealNow() >= readyFrom && !GuiManager::IsOpen(); }

void GameSummary::SelectFirst(const GameSession& session) const {
    if (!first || session.IsReplay) return;
    const PathDrift* const path = PathDrift::Current();
    const bool goesOn = path && path->HasReachedGoal() && nextPath && nextPath->IsActiveItself();
    Object* const next = goesOn ? nextPath.Get() : first.Get();
    if (nextPath) // only one of them is the next step
        for (Object* const button : {nextPath.Get(), first.Get()})
            button->GetInChildren<UIPlate>()->look = button == next ? "go" : "waiting";
    UICamera::Select(next);
}

/// What stands beside it begins behind the longer one of its word and its number.
static void Fit(UILabel& number) {
    Object& fact = *number.object.Parent();
    UILabel& word = *fact.FindChild("Caption")->Get<UILabel>();
    fact.Get<UIArea>()->around = word.TextSize().x > number.TextSize().x ? &word : &number;
}

/// What it tells may change while it stands there: a replay that has jumped to the end knows only afterwards how it came
/// to that, the others tell their last cones late, and from here settings are opened and a first replay is saved, which
/// brings experience.
void GameSummary::OnFrame() {
    for (const Ref<UILabel>* const number :
         {&timeLeft, &cones, &driven, &experience, &wrongWays, &offRoads, &speeding, &score, &best, &drift})
        if (*number) Fit(**number);
    const GameSession* const session = GameSession::instance.Get();
    if (!session) return;
    Fill(*session);
    const bool tookKeys = std::exchange(takesKeys, TakesKeys());
    const Object* const focus = UICamera::Selected(); // a page gives it back to the pause, which may have ended
    if (takesKeys && !tookKeys && !(focus && focus->IsActive())) SelectFirst(*session);
}

void GameSummary::Fill(const GameSession& session) const {
    if (title) title->text = TitleOf(session);
    if (advice) advice->text = session.IsReplay ? "" : AdviceFor(session);
    if (result) {
        const Ending ending = Result(session);
        result->text = ending.text;
        result->color = ColorNamed(ending.color);
    }
    FillDeeds(session);
    FillPoints();
    const PathDrift* const path = session.IsReplay ? nullptr : PathDrift::Current();
    const DriftPath* const next = path ? PathProgress::After(path->Path()) : nullptr;
    const bool isReady = Time::RealNow() >= readyFrom;
    Show(nextPath, isReady && next && PathProgress::IsOpen(*next));
    Show(buttons, isReady && !session.IsReplay);
    Show(notInReplays, !session.IsReplay);
}

/// With the word for it, or neither.
static void Tell(const Ref<UILabel>& label, bool isKnown, const std::string& text) {
    if (!label) return;
    label->text = text;
    label->object.Parent()->SetActive(isKnown);
}

static float SecondsDriven(const GameSession& session) {
    if (const PathDrift* const path = PathDrift::Current()) return path->Run().Seconds();
    const RacingSystem* const race = RacingSystem::Current();
    return race ? race->RaceTime() : session.totalTime;
}

void GameSummary::FillDeeds(const GameSession& session) const {
    const bool isTimed = session.IsAgainstClock();
    Tell(timeLeft, isTimed, ClockText(session.gameTime));
    const int taken = session.rigidPlayer ? session.rigidPlayer->coneCollected : 0;
    Tell(cones, session.HasCones() && !session.isWatcher, std::to_string(taken));
    Tell(driven, !session.isWatcher, ClockText(SecondsDriven(session)));
    Tell(experience, Tricks::instance->experience > 0, "+" + Translations::Number(Tricks::instance->experience));
    Tell(best, session.bestBefore > 0 && !session.IsReplay, Translations::Number(session.bestBefore));

    const float longest = Tricks::instance->longestDrift;
    const RacingSystem* const race = RacingSystem::Current();
    const bool isFined = race && std::ranges::any_of(race->fines, std::identity());
    const bool hasRoom = race ? !isFined : session.isGameOver || !isTimed;
    Tell(drift, hasRoom && longest >= Tricks::ShortestDrift, Tricks::SecondsOf(longest));
}

/// Of a race or a path.
void GameSummary::FillPoints() const {
    const PathDrift* const path = PathDrift::Current();
    const RacingSystem* const race = RacingSystem::Current();
    const auto fillFines = [race](const Ref<UILabel>& label, RacingSystem::Offence why) {
        const int count = race ? race->fines[why] : 0;
        Tell(label, count > 0, std::to_string(count));
    };
    fillFines(wrongWays, RacingSystem::WrongWay);
    fillFines(offRoads, RacingSystem::OutOfRoad);
    fillFines(speeding, RacingSystem::TooFast);
    Tell(score, race || path, race ? Translations::Number(race->FinalScore()) : path ? ScoreOf(*path) : "");
}
