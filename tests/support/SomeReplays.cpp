#include "tests/support/SomeReplays.h"

#include "game/session/abilities/CarSwitches.h"
#include "game/session/abilities/GateAbility.h"
#include "game/session/abilities/SupplyAbility.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/actions/SessionActions.h"
#include "platform/base/Random.h"

#include <stdexcept>

template <class... Actions>
static ActionLog OneOfEach() {
    ActionLog log;
    (log.push_back(std::make_shared<Actions>()), ...);
    return log;
}

static std::shared_ptr<SessionInitializeAction> Start() {
    auto start = std::make_shared<SessionInitializeAction>();
    start->Scene = "ParkingRizid";
    start->CarModel = "StreetComet";
    start->Choice.gameLogicType = "free";
    start->Date = 46000.5;
    return start;
}

GameSessionData SomeReplays::OfEveryKind() {
    GameSessionData replay;
    replay.name = "Über die Düne";
    replay.actions =
        OneOfEach<SessionStartAction, SpawnConeAction, CarStateAction, BallStateAction, CreateCarAction,
                  CollectConeAction, ShowGameOverAction, SmokeButtonAction, NosButtonAction, SlowButtonAction,
                  SetTimeAction, EffectButtonAction, DestroyCarAction, VanishButtonAction, SirenButtonAction,
                  AxleButtonAction, LaunchButtonAction, PortalButtonAction, SupplyButtonAction, DodoDirerWindowAction,
                  TiggerCarAction, TyreHealthAction>();
    replay.actions.push_front(Start());
    return replay;
}

GameSessionData SomeReplays::Long(int cars, float minutes) {
    GameSessionData replay;
    replay.actions = {Start(), std::make_shared<SessionStartAction>()};
    for (int tenth = 0; tenth < int(minutes * 600); ++tenth)
        for (int car = 0; car < cars; ++car) {
            auto state = std::make_shared<CarStateAction>();
            state->CarId = car;
            state->TimeStart = float(tenth) / 10;
            state->TimeEnd = state->TimeStart + 0.1f;
            state->Rotation = Quaternion::AngleAxis(float(tenth), Vector3::Up);
            state->Position = state->Rotation * Vector3(float(20 + car * 4), 0, 0);
            replay.actions.push_back(std::move(state));
        }
    return replay;
}

std::string SomeReplays::Damaged(std::string_view file) {
    std::string bytes(
        file.substr(0, Random::Below(4) == 0 ? std::size_t(Random::Below(int(file.size()) + 1)) : file.size()));
    for (int more = Random::Below(8) == 0 ? Random::Below(40) : 0; more > 0; --more) bytes += char(Random::Below(256));
    for (int change = Random::Below(8); change > 0 && !bytes.empty(); --change)
        bytes[std::size_t(Random::Below(int(bytes.size())))] = char(Random::Below(256));
    return bytes;
}

bool SomeReplays::IsRead(std::string_view file) {
    try {
        return !GameSessionData::Read(file).actions.empty();
    } catch (const std::runtime_error&) {
        return false;
    }
}
