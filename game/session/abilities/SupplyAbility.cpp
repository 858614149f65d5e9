#include "game/session/abilities/SupplyAbility.h"

#include "game/backend/gamedata/GameData.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/multiplayer/ServerClock.h"
#include "game/session/GameSession.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/hud/ProgressButton.h"
#include "game/world/level/SupplyCrate.h"
#include "game/world/level/SupplyPlace.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/net/NetworkView.h"

static const Register<SupplyAbility> registerSupplyAbility;
static const Register<Supplysupport> registerSupplysupport;

static constexpr const char* LastUse = "supply_last_use";

void SupplyAbility::Describe(Description<SupplyAbility>& ability) {
    ability.Base<Ability>();
    ability.Messages<&SupplyAbility::SupplyButtonClicked>();
}

void SupplyAbility::OnCreate() { Playing::begins.Listen(*this, &SupplyAbility::BeginAnew); }

void SupplyAbility::BeginAnew() {
    if (supplyCrate) supplyCrate->Destroy();
    SupplySpawnPoint::TakeBack();
}

void SupplyAbility::SupplyButtonClicked() { Use<SupplyButtonAction>(); }

std::int64_t SupplyAbility::LastSupplyUseTime() {
    return ReadNumber<std::int64_t>(PlayerPrefsWrapper::GetString(LastUse)).value_or(0);
}

/// Milliseconds since 1970 by the servers' clock, which no player sets; by his own until they have told theirs.
static std::int64_t Now() {
    constexpr std::int64_t earliest = 1'000'000'000'000; // less is how long a room has been there
    const std::int64_t servers = ServerClock::ServerTime();
    return servers > earliest ? servers : Calendar::Milliseconds();
}

/// Seconds until the next ones. Somebody may have set the clock back since.
static std::int64_t SupplyWait() {
    const std::int64_t passed = (Now() - SupplyAbility::LastSupplyUseTime()) / 1000;
    return passed < 0 ? 0 : std::max(SupplyAbility::supplyRefillTime - passed, std::int64_t(0));
}

float SupplyAbility::SupplyShare() const {
    const std::int64_t wait = SupplyWait();
    return wait == 0 ? 1 : 1 - float(wait) / float(supplyRefillTime);
}

std::string SupplyAbility::SupplyTimeLeft() const {
    const std::int64_t wait = SupplyWait();
    return Text(wait / 3600, ":", wait / 60 % 60, ":", wait % 60);
}

void SupplyAbility::WaitForNext() {
    PlayerPrefsWrapper::SetString(LastUse, std::to_string(Now()));
    GameData::SupplyUsed();
}

bool SupplyAbility::IsThere() const {
    const Playing& now = Playing::Now();
    return now.isFreeMode && !now.IsReplay && now.playerCar && now.playerCar->Get<Supplysupport>();
}

void SupplyAbility::ShowOn(ProgressButton& button) const {
    const float share = SupplyShare();
    button.Show(supplyCrate ? 0 : share, bool(supplyCrate), share == 1, 1);
    if (!button.label) return;
    button.SetLabel(SupplyTimeLeft());
    button.label->object.Parent()->SetActive(share < 1);
}

void Supplysupport::TakeCrate(int view) {
    const NetworkView* const found = NetworkView::Find(view);
    if (SupplyCrate* const crate = found ? found->object.Get<SupplyCrate>() : nullptr) crate->BeTaken();
}

// ---- In the log ----

bool SupplyButtonAction::IsAllowed(const GameSession& session) const {
    const SupplyAbility& supplies = session.object.GetOrAdd<SupplyAbility>();
    return session.IsGoingOn() && supplies.IsThere() && !supplies.supplyCrate && supplies.SupplyShare() == 1;
}

Routine SupplyButtonAction::Apply(GameSession& session) {
    Start(session, true);
    TimeEnd = Never;
    co_await Until([crate = session.object.Get<SupplyAbility>()->supplyCrate] { return !crate; });
    TimeEnd = session.CurrentTime;
}

void SupplyButtonAction::Start(GameSession& session, bool forward) {
    Ref<Object>& crate = session.object.GetOrAdd<SupplyAbility>().supplyCrate;
    if (crate) crate->Destroy();
    crate = forward ? SupplyCrate::Drop(session, CarId, TimeStart, TimeEnd) : nullptr;
    if (forward) return SupplySpawnPoint::SpawnAll(TimeStart);
    SupplySpawnPoint::TakeBack();
    const auto calls = GetActions<SupplyButtonAction>(session.actions, TimeStart); // this one is the last
    if (calls.size() > 1) calls[calls.size() - 2]->Start(session, true);
}
