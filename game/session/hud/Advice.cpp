#include "game/session/hud/Advice.h"

#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/cars/input/RelayGUIInput.h"
#include "game/cars/physics/CarControl.h"
#include "game/cars/physics/CarTyrePuncher.h"
#include "game/core/Playing.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/session/Tricks.h"
#include "game/world/football/FootballGame.h"
#include "game/world/paths/PathDrift.h"
#include "game/world/race/RacingSystem.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Gravity.h"

static const Register<Advice> registerAdvice;

void Advice::Describe(Description<Advice>& advice) { advice.Fields<&Advice::place, &Advice::hint, &Advice::label>(); }

void Advice::OnStart() { Playing::begins.Listen(*this, &Advice::BeginAnew); }

void Advice::OnFrame() {
    const bool isDriven = Playing::Now().playerCar && Playing::Now().IsGoingOn() && !Playing::Now().IsReplay;
    if (isDriven) Look();
    left -= Time::Delta();
    const RacingSystem* const race = RacingSystem::Current();
    constexpr float fines = 64; // screen units; above it in a race, where warnings stand in the same place
    place->offset.y = race ? -fines : 0;
    hint->SetVisible(isDriven && left > 0 && !(race && race->isInWrongWay));
    label->text = Translations::Get(told) + number;
    constexpr float around = 26; // screen units
    hint->object.Get<UIArea>()->size.y = label->TextSize().y + around;
}

void Advice::Tell(const char* text, float seconds, const std::string& itsNumber) {
    told = text;
    number = itsNumber;
    left = seconds;
}

/// Until it is no longer so, or he has had time to read it.
void Advice::TellWhile(bool isSo, bool& wasSo, const char* text) {
    if (std::exchange(wasSo, isSo) == isSo) return;
    if (isSo) Tell(text, 8);
    else left = 0;
}

static bool IsConeAhead() {
    constexpr float inFront = 60; // degrees to either side
    const Object* const cone = Playing::Now().StandingCone();
    if (!cone) return true;
    const Object& car = *Playing::Now().playerCar;
    return std::abs(Aside(car, cone->Position() - car.Position())) < inFront;
}

void Advice::Look() {
    const bool isAlone = FootballGameController::IsMatch() && Rooms::Client().players.size() == 1;
    TellWhile(isAlone, wasAlone, "Waiting for opponents");

    const RacingSystem* const race = RacingSystem::Current();
    TellWhile(race && race->AreOthersHome(), wasLast, "Everyone else is home");

    const CarTyrePuncher* const tyres = Playing::Now().playerCar->Get<CarTyrePuncher>();
    const bool areBurst = tyres && !tyres->CanSmoke();
    TellWhile(areBurst, wereBurst, RelayGUIInput::DrivesByKeys() ? "Tip new tyres" : "Tip restart");

    if (Playing::Now().gameMode == Playing::FreeMode && Tricks::bestDrift > 0 && !std::exchange(hasAim, true))
        Tell("Beat your longest drift:", 6, " " + Tricks::SecondsOf(Tricks::bestDrift));

    LookForCone();
    LookForPath();
}

/// Whoever has taken so many drives round one because he likes to.
static bool KnowsHowToTurn() {
    const PlayerTotals& his = GameData::Current();
    return his.ConeEasyCount + his.ConeMediumCount + his.ConeHardCount + his.ConeMultiCount >= 100;
}

/// Who drives past it, or round it, reads how cars turn.
void Advice::LookForCone() {
    constexpr Stored<int> hasRead{"TutorialTurn"};
    const float patience = hasRead == 1 ? 8 : 3; // seconds; who still circles a cone reads it again
    const int cones = Playing::Now().rigidPlayer->coneCollected;
    if (std::exchange(taken, cones) != cones) {
        missed = 0;
        if (told == "Tip turn") left = 0; // he can do it
    }
    const CarControl& car = *Playing::Now().carControl;
    const bool isDriving = car.Speed() > 1 && !car.IsInAir(); // who parks would never get rid of it
    if (isDriving && !IsConeAhead()) missed += Time::Delta();
    if (missed < patience || KnowsHowToTurn()) return;
    hasRead = 1;
    missed = 0;
    Tell("Tip turn", 7);
}

/// Who leaves it faster than the opponent drives reads what helps, and again when that took him no farther.
void Advice::LookForPath() {
    constexpr int tries = 3;
    const PathDrift* const path = PathDrift::Current();
    const bool isOff = path && path->Run().state == PathRun::Left;
    if (std::exchange(wasOffPath, isOff) == isOff || !isOff) return;
    const bool isTooFast = Playing::Now().carControl->Speed() > path->Path().rivalSpeed;
    if (isTooFast && carriedOff++ % tries == 0) Tell("Tip path", 7);
}
