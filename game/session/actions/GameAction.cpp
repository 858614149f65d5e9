#include "game/session/actions/GameAction.h"

#include "game/session/GameSession.h"
#include "game/session/actions/AbilityActions.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/actions/SessionActions.h"
#include "platform/base/Debug.h"

#include <array>
#include <stdexcept>

namespace {

using Make = std::shared_ptr<GameAction> (*)();

template <class... Actions>
constexpr auto MakersOf() {
    std::array<Make, 32> makers{};
    makers[0] = [] { return std::make_shared<GameAction>(); };
    ((makers[Actions::Id] = []() -> std::shared_ptr<GameAction> { return std::make_shared<Actions>(); }), ...);
    return makers;
}

constexpr auto Makers =
    MakersOf<SessionInitializeAction, SessionStartAction, ShowGameOverAction, SetTimeAction, CarStateAction,
             BallStateAction, TyreHealthAction, CreateCarAction, DestroyCarAction, SpawnConeAction, CollectConeAction,
             NosButtonAction, SmokeButtonAction, EffectButtonAction, SlowButtonAction, LaunchButtonAction,
             SirenButtonAction, VanishButtonAction, AxleButtonAction, DodoDirerWindowAction, PortalButtonAction,
             SupplyButtonAction, TiggerCarAction>();

} // namespace

Routine GameAction::Apply(GameSession& session) {
    Start(session, true);
    co_return;
}

void GameAction::Seek(GameSession& session, bool forward) {
    const float span = TimeEnd - TimeStart;
    const float& now = session.CurrentTime; // what starts may move the clock
    try {
        if (forward) {
            if (now >= TimeStart && !startCalled) {
                Start(session, true);
                startCalled = true;
            }
            if (now >= TimeEnd && !endCalled) {
                End(session, true);
                endCalled = true;
            }
        } else {
            if (now <= TimeEnd && endCalled) {
                End(session, false);
                endCalled = false;
            }
            if (now <= TimeStart && startCalled) {
                Start(session, false);
                startCalled = false;
            }
        }
        if (TimeStart <= now && now < TimeEnd) Update01(session, forward, (now - TimeStart) / span);
    } catch (const std::exception& error) {
        Debug::LogError(Name(), " at ", TimeStart, " s: ", error.what());
    }
}

std::shared_ptr<GameAction> GameAction::Copy() const {
    std::shared_ptr<GameAction> copy = Clone();
    copy->startCalled = copy->endCalled = false;
    return copy;
}

void GameAction::Write(BinaryWriter& writer) const {
    if (TypeId == 0) Debug::LogError("you must override game action");
    writer.Write<std::uint16_t>(TypeId);
    writer.Write<float>(TimeStart);
    writer.Write<float>(TimeEnd);
    WriteFields(writer);
}

std::string GameAction::WriteDebug() const {
    return Text(Name(), " TypeId == ", int(TypeId), " : TimeStart == ", TimeStart, ", TimeEnd == ", TimeEnd, ", ",
                FieldsText());
}

std::shared_ptr<GameAction> GameAction::ReadAction(BinaryReader& reader, float version) {
    const auto type = reader.Read<std::uint16_t>();
    if (type >= Makers.size() || !Makers[type]) throw std::runtime_error(Text("not able to read type ", int(type)));
    std::shared_ptr<GameAction> action = Makers[type]();
    action->Read(reader, version);
    return action;
}

void GameAction::Read(BinaryReader& reader, float version) {
    TimeStart = reader.Read<float>();
    TimeEnd = reader.Read<float>();
    Check(TimeStart);
    if (TimeEnd != ShowGameOverAction::Never) Check(TimeEnd);
    ReadFields(reader, version);
}

std::size_t GameAction::ReadCount(BinaryReader& reader, std::size_t smallestItem) {
    BinaryReader behind = reader;
    if (behind.Read<std::int32_t>() >= 0) return reader.ReadCount(smallestItem);
    reader = behind;
    return 0;
}

void GameAction::Check(double number) {
    constexpr double most = 1e7;
    if (!(std::abs(number) <= most)) throw std::runtime_error(Text("no game has the number ", number));
}

Vector3 GameAction::ReadVector3(BinaryReader& reader) {
    const Vector3 vector = reader.ReadVector3();
    for (const float part : {vector.x, vector.y, vector.z}) Check(part);
    return vector;
}
