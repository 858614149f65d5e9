#include "game/world/race/RacingSystem.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/cars/ai/Traffic.h"
#include "game/cars/cameras/CameraControl.h"
#include "game/cars/cameras/LookAtCameras.h"
#include "game/core/audio/Radio.h"
#include "game/core/audio/SpeechClips.h"
#include "game/core/text/Dates.h"
#include "game/core/text/StringVault.h"
#include "game/core/text/Translations.h"
#include "game/session/GameSession.h"
#include "game/session/Tricks.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/effects/Onlookers.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Random.h"

static const Register<RacingSystem> registerRacingSystem;

void RacingSystem::Describe(Description<RacingSystem>& race) {
    race.Fields<&RacingSystem::requiredLapNumber, &RacingSystem::line, &RacingSystem::grid, &RacingSystem::startLights,
                &RacingSystem::confetti, &RacingSystem::racingAudio>();
}

RacingSystem* RacingSystem::Current() {
    const GameSession* const session = GameSession::instance.Get();
    return session && session->gameMode == GameSession::RaceMode ? instance.Get() : nullptr;
}

void RacingSystem::OnStart() { GameSession::begins.Listen(*this, &RacingSystem::BeginAnew); }

Pose RacingSystem::GridPlace(int opponent) const { return grid->Children().at(std::size_t(opponent))->WorldPose(); }

void RacingSystem::BeginAnew() {
    racers.clear();
    static_cast<RaceState&>(*this) = {};
    if (Current()) return;
    PlayMusic(false); // a replay shows another game where he has just raced
    startLights->SetActive(false);
    confetti->SetActive(false);
}

/// Shows what has just happened in the race, and has it called if somebody has spoken it.
static void Tell(GameSession& session, const std::string& value, const std::string& words, float seconds) {
    Tricks::instance->ShowEvent(value, "race", words.c_str(), seconds);
    if (!session.IsReplay) TextToSpeech::Say(words);
}

void RacingSystem::OnPhysicsStep() {
    GameSession* const session = GameSession::instance.Get();
    if (session && session->isHangout && !session->IsReplay) return LeadLapping(*session);
    if (!Current()) return;
    LineUp(*session);
    if (!began)
        if (const auto clock = GetFirstAction<SetTimeAction>(session->actions)) began = clock->TimeStart;
    startLights->SetActive(!session->isWayFree || ReplayPlayer::ShowsCountdown());
    PlayMusic(!startLights->IsActive() && !session->isGameOver);
    const float passed = session->CurrentTime - std::exchange(latest, session->CurrentTime);
    const bool jumped = std::abs(passed) > ReplayPlayer::Leap || Time::Delta() == 0;
    if (jumped) {
        Recount(*session);
        WatchPlayer(*session); // his place tells how it ends
    }
    ShowEnd(*session);
    if (session->isGameOver && !jumped) return;
    for (Racer& racer : racers) {
        if (!racer.car) continue;
        Follow(racer);
        const bool isThrough = racer.progress.Total() >= float(requiredLapNumber);
        if (!isThrough) racer.finishTime = 0; // a replay ran back
        else if (racer.finishTime == 0) Finish(racer, *session);
    }
    if (++sinceLook == LookAbout) SpreadOut();
    KeepTogether(*session);
    const int driven = lapNumber;
    WatchPlayer(*session);
    TellPlace(*session);
    if (lapNumber > std::max(driven, 0) && lapNumber == requiredLapNumber - 1 && !jumped)
        Tell(*session, ClockText(RaceTime()), "Last lap", 3);
}

void RacingSystem::OnFrame() {
    if (ReplayPlayer::HasLeft(latest)) OnPhysicsStep();
}

void RacingSystem::Follow(Racer& racer) {
    if (!racer.driver) racer.driver = racer.car->object.Get<AI4OrvikVehiclePhysics>();
    if (racer.driver && racer.driver->applyInput) racer.progress = racer.driver->AI.progress; // he has just looked
    else racer.progress.Follow(*line, racer.car->object.Position());
}

/// Among friends who drive freely nobody counts the laps, but opponents keep clear of everybody.
void RacingSystem::LeadLapping(const GameSession& session) {
    LineUp(session);
    for (Racer& racer : racers)
        if (racer.car) Follow(racer);
    if (++sinceLook == LookAbout) SpreadOut();
}

static float AnyForm() { return Random::Between(-120, 120); }

/// The share of his usual speed that somebody drives who is so far behind where he wants to be.
static float Hurry(float behind, float far, float most) { return 1 + std::clamp(behind / far, -1.0f, 1.0f) * most; }

/// A race is a race as long as one sees the others: who is far ahead of the player takes it easier, who is behind
/// hurries. Among each other opponents are as good as their form is, or the quickest car would win each time.
void RacingSystem::KeepTogether(const GameSession& session) {
    constexpr float usual = 1.02f, lasts = 60; // of the speed, seconds of the same form
    const auto player = std::ranges::find(racers, session.rigidPlayer, &Racer::car);
    if (player == racers.end()) return;
    const auto metres = [this](const Racer& racer) { return racer.progress.Total() * line->Length(); };
    float middle = 0, opponents = 0;
    for (Racer& racer : racers) {
        if (!racer.driver) continue;
        if (Random::Chance(Time::PhysicsStep / lasts)) racer.form = AnyForm();
        middle += metres(racer) - racer.form;
        ++opponents;
    }
    for (const Racer& racer : racers) {
        if (!racer.driver) continue;
        const float toPlayer = metres(*player) - metres(racer);
        const float toOwnPlace = middle / opponents + racer.form - metres(racer);
        racer.driver->AI.effort = usual * Hurry(toPlayer, 150, 0.06f) * Hurry(toOwnPlace, 50, 0.09f);
    }
}

void RacingSystem::PlayMusic(bool isDriven) {
    if (std::exchange(hasMusic, isDriven) == isDriven || !RadioChanger::instance) return;
    if (isDriven) RadioChanger::instance->PlayInstead(racingAudio);
    else RadioChanger::instance->GoOn();
}

/// Who has come home rolls to the side of the road and stops there.
static void Park(AI4OrvikVehiclePhysics& driver, float seconds, float speed) {
    constexpr float fastest = 35, braking = 5, atRest = 1; // m/s, m/s²
    driver.AI.speedLimit = std::max(std::min(driver.AI.speedLimit, fastest - braking * seconds), 0.1f);
    if (speed < atRest) driver.Stop();
}

/// Lets opponents pass others and make room for them.
void RacingSystem::SpreadOut() {
    constexpr float pace = 3.5f; // m/s to the side
    sinceLook = 0;
    std::vector<CarOnLine> cars;
    std::vector<RacingLineNode> roads;
    std::vector<AI4OrvikVehiclePhysics*> drivers;
    std::vector<float> home; // seconds since they came there
    for (const Racer& racer : racers) {
        if (!racer.car) continue;
        const RacingLineNode& road = roads.emplace_back(line->GetNode(racer.progress.trackPercentage));
        const Vector3 away = racer.car->object.Position() - road.position;
        cars.push_back({.along = racer.progress.trackPercentage * line->Length(),
                        .aside = Dot(away, road.rotation * Vector3::Right),
                        .speed = racer.car->object.Get<CarControl>()->Speed()});
        drivers.push_back(racer.driver && racer.driver->applyInput ? racer.driver.Get() : nullptr);
        home.push_back(racer.finishTime > 0 ? latest - racer.finishTime : 0);
    }
    for (std::size_t me = 0; me < cars.size(); ++me) {
        if (!drivers[me]) continue;
        std::swap(cars[0], cars[me]);
        const auto find = home[me] > 0 ? FindParking : FindPlace;
        const PlaceInTraffic place = find(cars[0], std::span(cars).subspan(1), roads[me], line->Length());
        ProRacingAI& driver = drivers[me]->AI;
        driver.aside = MoveTowards(driver.aside, place.aside, pace * LookAbout * Time::PhysicsStep);
        driver.speedLimit = place.speed;
        if (home[me] > 0) Park(*drivers[me], home[me], cars[0].speed);
        std::swap(cars[0], cars[me]);
    }
}

void RacingSystem::LineUp(const GameSession& session) {
    for (std::size_t i = racers.size(); i < session.cars.size(); ++i) {
        const Ref<NetworkRigidbody>& car = session.cars[i];
        racers.push_back({.car = car, .driver = {}, .opponent = {}, .progress = {}, .form = AnyForm()});
        if (!car) continue;
        racers.back().opponent = car->object.Get<FollowCone>();
        racers.back().progress.Begin(*line, car->object.Position());
        if (AI4OrvikVehiclePhysics* const driver = car->object.Get<AI4OrvikVehiclePhysics>())
            driver->AI.SetRacingLine(line.Get(), car->object.Position());
    }
}

/// Follows all cars through the log, up to where they are now.
void RacingSystem::Recount(const GameSession& session) {
    wrongWayTime = 0;
    for (Racer& racer : racers) {
        if (!racer.car) continue;
        bool isFirst = true;
        float before = racer.finishTime = 0;
        for (const auto& action : session.actions) {
            const auto* const state = dynamic_cast<const CarStateAction*>(action.get());
            if (!state || state->CarId != racer.car->sessionId) continue;
            if (std::exchange(isFirst, false)) racer.progress.Begin(*line, state->Position);
            if (state->TimeStart > session.CurrentTime) continue; // as all do in the countdown
            const float driven = racer.progress.Total();
            racer.progress.Follow(*line, state->Position);
            const float time = std::exchange(before, state->TimeStart);
            if (racer.progress.Total() < float(requiredLapNumber) || racer.finishTime > 0) continue;
            const float share = (float(requiredLapNumber) - driven) / (racer.progress.Total() - driven);
            racer.finishTime = Lerp(time, state->TimeStart, share); // between two entries
        }
        if (racer.car == session.rigidPlayer) latestTotal = racer.progress.Total();
    }
}

void RacingSystem::Finish(Racer& racer, GameSession& session) {
    racer.finishTime = session.CurrentTime;
    if (racer.car != session.rigidPlayer) return;
    WatchPlayer(session);
    session.ShowGameOver();
    ShowEnd(session);
}

/// A replay gets there and back as it likes.
void RacingSystem::ShowEnd(const GameSession& session) {
    if (ended.has_value() == session.isGameOver) return;
    if (session.isGameOver) ended = session.CurrentTime;
    else ended.reset();
    constexpr int podium = 3;
    const bool isCheered = ended && order <= podium;
    confetti->SetActive(isCheered);
    AudioSource* const cheers = object.Get<AudioSource>();
    if (cheers && isCheered) cheers->Play();
    if (isCheered) reactionManager::Cheer(100, 12);
    if (ended && session.cameraControl)
        session.cameraControl->object.Get<CamSmoothLookAt>()->WaitAt(BesideRoad(trackPercentage + leftOut));
}

/// Where one sees cars come home.
Vector3 RacingSystem::BesideRoad(float finish) const {
    constexpr float beyond = 42, aside = 4, height = 1.3f; // metres
    return line->GetNode(finish + beyond / line->Length()).Beside(aside) + Vector3::Up * height;
}

void RacingSystem::WatchPlayer(GameSession& session) {
    const auto player = std::ranges::find(racers, session.rigidPlayer, &Racer::car);
    if (player == racers.end()) return;
    const LineProgress& progress = player->progress;
    lapNumber = int(std::floor(progress.Total()));
    trackPercentage = progress.Total() - float(lapNumber);
    TellShortCut(session, progress.leftOut);
    order = 1 + int(std::ranges::count_if(
                    racers, [&](const Racer& racer) { return racer.car && racer.Rank() > player->Rank(); }));

    const float now = progress.Total(), way = now - std::exchange(latestTotal, now);
    if (session.carControl) WatchOffences(*session.carControl, session.speed < 0 ? -way : way); // of a replay run back
}

/// Or he wonders why his lap doesn't end at the start.
void RacingSystem::TellShortCut(GameSession& session, float laps) {
    constexpr float another = 0.01f;
    if (laps > std::exchange(leftOut, laps) + another)
        Tell(session, Text('+', int(laps * line->Length()), " ", Translations::Get("metres")),
             "A short cut makes no lap shorter", 4);
}

/// Who passes somebody on the road, and stays in front for a moment, reads so.
void RacingSystem::TellPlace(GameSession& session) {
    constexpr float moment = 0.7f; // seconds
    newPlace = order == toldOrder || isOutOfRoad ? 0 : newPlace + Time::PhysicsStep;
    if (newPlace < moment) return;
    newPlace = 0; // who drives side by side changes places all the time
    const int before = std::exchange(toldOrder, order);
    if (order < before)
        Tell(session, Text(order, "/", RacerCount()), order == 1 ? "In the lead" : StringVault::GetString("Nice pass!"),
             2);
}

// A car with one wheel on the grass is still on the road.
void RacingSystem::WatchOffences(const CarControl& car, float way) {
    constexpr int patience = 5; // steps
    if (way > 0) wrongWayTime = 0;
    else if (way < 0) ++wrongWayTime;
    if (!std::exchange(isInWrongWay, wrongWayTime > patience) && isInWrongWay) Fine(WrongWay);

    const auto wheelsOff = std::ranges::count_if(car.wheelsHitMaterial, [](const std::string& ground) {
        return !ground.empty() && !ground.starts_with("Default");
    });
    constexpr int moment = 25; // steps: who drives along the edge of the grass leaves the road once
    offRoadTime = wheelsOff > 1 ? moment : std::max(offRoadTime - 1, 0);
    if (!std::exchange(isOutOfRoad, offRoadTime > 0) && isOutOfRoad) Fine(OutOfRoad);
    if (isOutOfRoad) totalOutOfRoadTime += Time::PhysicsStep;
}

void RacingSystem::Fine(Offence why) {
    auto action = std::make_shared<RaceFineAction>();
    action->Offence = why;
    GameSession::instance->Do(std::move(action));
}

int RacingSystem::FinalScore() const {
    const int beaten = int(racers.size()) - order;
    const int points = 10000 * (beaten + 1) - 100 * (fines[TooFast] + fines[WrongWay]) - 10 * fines[OutOfRoad];
    return int(float(points) - 10 * RaceTime());
}

bool RacingSystem::AreOthersHome() const {
    return racers.size() > 1 && std::ranges::all_of(racers, [](const Racer& racer) {
               return (racer.finishTime > 0) != (racer.car == GameSession::instance->rigidPlayer);
           });
}

float RacingSystem::Now() const { return ended.value_or(GameSession::instance->CurrentTime); }

float RacingSystem::RaceTime() const { return began ? std::max(Now() - *began, 0.0f) : 0; }

std::vector<RacingSystem::Standing> RacingSystem::GetRanking() const {
    constexpr float pace = 24; // m/s, usual on the line
    std::vector<Racer> sorted = racers;
    std::ranges::stable_sort(sorted, {}, &Racer::Rank);
    const auto behind = [&](const Racer& racer) {
        const Racer& first = sorted.back();
        if (racer.finishTime > 0) return racer.finishTime - first.finishTime;
        const float sinceThen = first.finishTime > 0 ? Now() - first.finishTime : 0;
        const float way = std::min(first.progress.Total(), float(requiredLapNumber)) - racer.progress.Total();
        return sinceThen + way * line->Length() / pace;
    };
    std::vector<Standing> ranking;
    for (const Racer& racer : sorted)
        ranking.push_back({.name = racer.opponent ? racer.opponent->name : GameSession::instance->playerName,
                           .isPlayer = racer.car == GameSession::instance->rigidPlayer,
                           .behind = behind(racer)});
    return ranking;
}
