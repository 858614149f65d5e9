/*
 * Moves actions along with the session's clock and turns them into file records and back. `Seek`
 * compares the clock with an action's two times and uses its two flags so that nothing is begun or
 * undone twice. `Write` puts the type number first, then both times and the fields of the kind;
 * `ReadAction` takes them in the same order and finds the maker for that number in the table which
 * `Know` fills.
 */
#include "game/session/actions/GameAction.h"

#include "game/session/GameSession.h"
#include "platform/base/Debug.h"

#include <map>
#include <stdexcept>

/// All kinds, by their number in files. Each enters itself before the program starts.
static auto& Kinds() {
    // Being local, the map is built on first use, so `Know` may run during static initialisation,
    // whose order across source files isn't fixed.
    static std::map<std::uint16_t, std::shared_ptr<GameAction> (*)()> kinds{
        {0, [] { return std::make_shared<GameAction>(); }}};
    return kinds;
}

std::uint16_t GameAction::Know(std::uint16_t type, std::shared_ptr<GameAction> (*make)()) {
    if (!Kinds().emplace(type, make).second) throw std::logic_error(Text("two kinds of actions are number ", type));
    return type;
}

Routine GameAction::Apply(GameSession& session) {
    Start(session, true);
    co_return;
}

// For an action from 2 to 5 s, a jump forward to 6 calls `Start` and `End` at once without
// `Update01`; a jump back to 1 undoes `End` first, then `Start`.
void GameAction::Seek(GameSession& session, bool forward) {
    const float span = TimeEnd - TimeStart;
    const float& now = session.CurrentTime; // what starts may move the clock
    try {
        if (forward) {
            if (now >= TimeStart && !startCalled) {
                Start(session, true);
                // Set only after `Start` returns: if it throws, the flag stays false, and `End`
                // and `Update01` are skipped in this call.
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
        // The end is excluded, so an action that takes no time never gets here and `span` can't be
        // zero in the division. From 2 to 5 s, a clock at 3.5 gives 0.5.
        if (TimeStart <= now && now < TimeEnd) Update01(session, forward, (now - TimeStart) / span);
    } catch (const std::exception& error) {
        Debug::LogError(Name(), " at ", TimeStart, " s: ", error.what());
    }
}

std::shared_ptr<GameAction> GameAction::Copy() const {
    std::shared_ptr<GameAction> copy = Clone();
    // `Clone` may carry the flags over from an action already played; left set, they would keep
    // `Seek` from starting the copy.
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

std::shared_ptr<GameAction> GameAction::ReadAction(BinaryReader& reader, float version, bool isLater) {
    const auto type = reader.Read<std::uint16_t>();
    const auto kind = Kinds().find(type);
    std::shared_ptr<GameAction> action = kind == Kinds().end() ? nullptr : kind->second();
    // Records hold no length, so one of an unknown kind can't be skipped and reading has to stop.
    if (!action || action->IsLater() != isLater) throw std::runtime_error(Text("not able to read type ", int(type)));
    action->TimeStart = reader.Read<float>();
    action->TimeEnd = reader.Read<float>();
    Check(action->TimeStart);
    // `Never` lies far above the limit in `Check`, so it is let through by itself.
    if (action->TimeEnd != Never) Check(action->TimeEnd);
    action->ReadFields(reader, version);
    return action;
}

std::size_t GameAction::ReadCount(BinaryReader& reader, std::size_t smallestItem) {
    // The sign is read on a copy, so that `reader` still stands before the count when its own
    // `ReadCount` reads it again. For a negative count it takes over the copy's position, behind
    // the number.
    BinaryReader behind = reader;
    if (behind.Read<std::int32_t>() >= 0) return reader.ReadCount(smallestItem);
    reader = behind;
    return 0;
}

void GameAction::Check(double number) {
    constexpr double most = 1e7;
    // Written as a negation because comparisons with NaN are false: `> most` would let NaN pass.
    if (!(std::abs(number) <= most)) throw std::runtime_error(Text("no game has the number ", number));
}

Vector3 GameAction::ReadVector3(BinaryReader& reader) {
    const Vector3 vector = reader.ReadVector3();
    for (const float part : {vector.x, vector.y, vector.z}) Check(part);
    return vector;
}
