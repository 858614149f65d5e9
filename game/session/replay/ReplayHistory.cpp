#include "game/session/replay/ReplayHistory.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

#include <ctime>

static const Register<ReplayHistory> registerReplayHistory;
static const Register<ReplayHistoryItem> registerReplayHistoryItem;

// ---- The page ----

void ReplayHistory::Describe(Description<ReplayHistory>& page) {
    page.Fields<&ReplayHistory::betterList, &ReplayHistory::emptyObj>();
    using P = ReplayHistory;
    page.Messages<&P::UpdateItems, &P::Refresh, &P::Watch, &P::onDeleteYes, &P::onDeleteNo, &P::onOverrideYes,
                  &P::onOverrideNo, &P::onNameChanged, &P::OnOK>();
}

void ReplayHistory::OnCreate() {
    instance = this;
    UICamera::Select(nullptr); // keys begin on this page, not in the pause, also after a dialog that comes with it
    TakeGame();
    GameSession::begins.Listen(*this, &ReplayHistory::LeaveGame);
}

void ReplayHistory::OnStart() {
    emptyObj->SetActive(false);
    StartRoutine(Load());
}

/// One a frame, for long ones take a while.
Routine ReplayHistory::Load() {
    const int justKept = GameSession::instance ? GameSession::instance->replayPlace : -1;
    for (int slot = 0; slot < Replays::maxReplyCount; ++slot) {
        loaded = slot;
        if (!std::filesystem::exists(Replays::FileOf(slot))) continue;
        replaies[std::size_t(slot)] = Replays::LoadReplay(Replays::FileOf(slot));
        Refresh();
        if (slot == justKept) betterList->SelectEntry(slot);
        co_await NextFrame();
    }
    loaded = Replays::maxReplyCount;
    Refresh();
    betterList->SelectFirst();
}

void ReplayHistory::Refresh() {
    const bool areNone = std::ranges::none_of(replaies, [](const auto& replay) { return replay.has_value(); });
    const bool isPointless = areNone && IsGarage(Scene::Name());
    emptyObj->SetActive(isPointless);
    betterList->DoFilling(isPointless ? 0 : Replays::maxReplyCount);
}

void ReplayHistory::UpdateItems(int) {
    betterList->FillRows([](Object& row, int entry) { row.Get<ReplayHistoryItem>()->SetItem(entry); });
}

// ---- Watching ----

/// Or waits with others for their next match.
static bool IsDriving() {
    const GameSession* const session = GameSession::instance.Get();
    return session && !session->IsReplay && session->isWayFree && (!session->isGameOver || Match::Running());
}

void ReplayHistory::AskToWatch(int place) {
    asked = place;
    if (IsDriving()) Dialogs::Show("WatchReplay", &object);
    else Watch();
}

void ReplayHistory::Watch() {
    if (!Asked()) return;
    GameSessionData replay = *Asked();
    if (!ReplayPlayer::CanPlay(replay))
        return void(Dialogs::ShowCustomMessage(Translations::Get("This replay can't be played.")));
    GuiManager::ClearGui();
    ReplayPlayer::Instance().ShowFullReplay(std::move(replay));
}

// ---- Deleting ----

void ReplayHistory::AskToDelete(int place) {
    asked = place;
    Dialogs::ShowDeleteReplayConfirmation(&object);
}

/// The next quick save of this game takes a place of its own.
static void LeavePlace(int place) {
    GameSession* const session = GameSession::instance.Get();
    if (session && session->replayPlace == place) session->replayPlace = -1;
}

void ReplayHistory::onDeleteYes() {
    if (!Asked()) return;
    LeavePlace(asked);
    Replays::Delete(*Asked());
    if (!std::filesystem::exists(Replays::FileOf(asked))) Asked().reset();
    Refresh();
}

// ---- Keeping the game that is being played ----

static std::string PlaceAndMode(const std::string& scene, const GameChoice& choice) {
    const TrackData* const track = TrackListData::GetDataOf(scene);
    return track ? Translations::Get(track->readableName) + "  ·  " + NameOf(choice) : NameOf(choice);
}

/// While the player looks for a place, or thinks of a name, the next match may begin.
void ReplayHistory::TakeGame() {
    const GameSession* const session = GameSession::instance.Get();
    if (session && !session->IsReplay && session->isWayFree) game.emplace().FillFrom(*session);
}

void ReplayHistory::AskToReplace(int place) {
    if (isPlayed) TakeGame(); // with what has happened since
    asked = place;
    if (std::filesystem::exists(Replays::FileOf(place))) Dialogs::ShowOverrideReplayConfirmation(&object);
    else onOverrideYes();
}

void ReplayHistory::onOverrideYes() {
    const GameSession& session = *GameSession::instance;
    name = usualName = PlaceAndMode(Scene::Name(), session.choice);
    Dialogs::Show("NameReplay", &object, {.input = name});
}

void ReplayHistory::onNameChanged(MessageInput* input) { name = Trimmed(input->Text()); }

void ReplayHistory::OnOK() {
    GameSessionData kept = *game;
    if (name != usualName) kept.name = name; // else it follows the language
    if (!Replays::SaveReplay(kept, asked)) {
        Dialogs::ShowCustomMessage(Translations::Get("The replay couldn't be saved."));
        return;
    }
    LeavePlace(asked);
    GameSession* const session = GameSession::instance.Get();
    if (session && !std::exchange(session->isReplaySaved, true)) GameData::VideoRecorded();
    Asked() = std::move(kept);
    Refresh();
}

// ---- A place ----

void ReplayHistoryItem::Describe(Description<ReplayHistoryItem>& row) {
    using R = ReplayHistoryItem;
    row.Fields<&R::index, &R::replayName, &R::about, &R::period, &R::thumb, &R::playButton, &R::deleteButton,
               &R::replaceButton>();
    row.Messages<&R::OnClick, &R::OnView, &R::OnDelete, &R::Replace>();
}

static std::string DayAndTime(double days) {
    const std::time_t seconds = Calendar::ToMilliseconds(days) / 1000; // local time already
    char text[40] = "";
    std::strftime(text, sizeof text, "%d/%m/%Y %H:%M", std::gmtime(&seconds));
    return text;
}

/// What stands in a place from which no replay was read, or not yet.
static std::string NameWithout(int place, bool isForThisGame) {
    if (!std::filesystem::exists(Replays::FileOf(place)))
        return Translations::Get(isForThisGame ? "Save the replay here" : "Empty");
    return place <= ReplayHistory::instance->loaded ? Translations::Get("Made by a newer version") : "";
}

void ReplayHistoryItem::SetItem(int newPlace) {
    place = newPlace;
    const std::optional<GameSessionData>& replay = Item();
    const auto start = replay ? GetFirstAction<SessionInitializeAction>(replay->actions) : nullptr;
    const TrackData* const track = start ? TrackListData::GetDataOf(start->Scene) : nullptr;
    const bool isForThisGame = ReplayHistory::instance->game.has_value();
    index->text = Text(place + 1, ".");
    const std::string what = start ? PlaceAndMode(start->Scene, start->Choice) : Translations::Get("Replay");
    const bool isNamed = replay && !replay->name.empty();
    replayName->text = !replay ? NameWithout(place, isForThisGame) : isNamed ? replay->name : what;
    replayName->object.Get<UIArea>()->offset.y = replay ? 13 : 0; // nothing stands below
    period->text = replay ? ClockText(ReplayPlayer::LengthOf(*replay)) : "";
    about->text = start ? (isNamed ? what + "  ·  " : "") + DayAndTime(start->Date) : "";
    thumb->object.SetActive(track);
    if (track) thumb->picture = track->icon;
    playButton->SetActive(start != nullptr);
    deleteButton->SetActive(replay.has_value());
    replaceButton->SetActive(isForThisGame);
}

void ReplayHistoryItem::OnClick() {
    if (Item()) OnView();
    else if (replaceButton->IsActiveItself()) Replace();
}

void ReplayHistoryItem::OnView() { ReplayHistory::instance->AskToWatch(place); }
void ReplayHistoryItem::OnDelete() { ReplayHistory::instance->AskToDelete(place); }
void ReplayHistoryItem::Replace() { ReplayHistory::instance->AskToReplace(place); }
