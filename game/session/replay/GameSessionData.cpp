#include "game/session/replay/GameSessionData.h"

#include "game/session/GameSession.h"
#include "game/session/actions/CarActions.h"
#include "game/session/actions/ConeActions.h"
#include "game/session/actions/SessionActions.h"
#include "game/session/actions/StockAction.h"
#include "platform/base/Debug.h"
#include "platform/base/Files.h"

static ActionLog CopyOf(const ActionLog& actions) {
    ActionLog copies;
    for (const auto& action : actions) copies.push_back(action->Copy());
    return copies;
}

static bool IsCount(const GameAction& action) {
    return dynamic_cast<const ConeCountAction*>(&action) || dynamic_cast<const GoalCountAction*>(&action);
}

/// Cones and goals that were told late belong to the end. Whatever else came after it doesn't: a siren that its driver
/// switched off at last, or a newcomer.
void GameSessionData::FillFrom(const GameSession& session) {
    actions = CopyOf(session.actions);
    const auto end = GetFirstAction<ShowGameOverAction>(actions);
    if (!end) return;
    std::erase_if(actions, [&](const auto& action) { return action->TimeStart > end->TimeStart && !IsCount(*action); });
    for (const auto& action : actions) action->TimeStart = std::min(action->TimeStart, end->TimeStart);
}

void GameSessionData::SetTo(GameSession& session) const {
    session.actions = CopyOf(actions);
    const auto start = GetLastAction<SessionStartAction>(session.actions);
    std::erase_if(session.actions, [&](const auto& action) { // older games wrote down how cars waited for it
        return start && action->TimeStart < start->TimeStart && dynamic_cast<const CarStateAction*>(action.get());
    });
    LinkStates(session.actions);
}

float GameSessionData::GetPeriod() const {
    return actions.empty() ? 0 : actions.back()->TimeStart - actions.front()->TimeStart;
}

std::string GameSessionData::WriteText() const {
    std::string text = Text("version : ", version, "\nactions count : ", actions.size(), "\nname : ", name, "\n\n\n");
    int number = 0;
    for (const auto& action : actions) text += Text(number++, "-", action->WriteDebug());
    return text;
}

// ---- Files: version, name, lastBallHitTime, the number of actions, the actions ----
//
// Then, if there are any, the word "CarSwitches", the number of later kinds' actions, and they. Earlier games, and others
// that read these files, stop before that word.

static constexpr std::string_view moreFollows = "\vCarSwitches"; // a text begins with its length
static constexpr std::size_t smallestAction = 10;

static void Write(BinaryWriter& writer, const ActionLog& actions) {
    writer.Write<std::int32_t>(std::int32_t(actions.size()));
    for (const auto& action : actions) action->Write(writer);
}

std::string GameSessionData::Write() const {
    ActionLog first = actions, later;
    first.sort([](const auto& a, const auto& b) { return a->Age() < b->Age(); }); // equal ones stay in their order
    later.splice(later.end(), first, std::ranges::find_if(first, [](const auto& a) { return a->IsLater(); }),
                 first.end());
    BinaryWriter writer;
    writer.Write<float>(version);
    writer.WriteText(name);
    writer.Write<float>(lastBallHitTime);
    ::Write(writer, first);
    if (later.empty()) return writer.Take();
    writer.Append(moreFollows);
    ::Write(writer, later);
    return writer.Take();
}

/// A car's switches and looks were written down just before its place.
static bool IsBefore(const GameAction& more, const GameAction& action) {
    if (action.TimeStart != more.TimeStart) return action.TimeStart > more.TimeStart;
    if (dynamic_cast<const StockAction*>(&more)) return true; // cars are written down after it
    if (more.Age() > 2) return false;                         // it corrects what the others have counted
    const auto* const switches = dynamic_cast<const CarSwitchesAction*>(&more);
    const auto* const looks = dynamic_cast<const CarLooksAction*>(&more);
    const auto* const state = dynamic_cast<const CarStateAction*>(&action);
    return (!switches && !looks) || (state && state->CarId == (switches ? switches->CarId : looks->CarId));
}

/// Puts them where they belong. A replay is whole without them, so damage costs only what follows it.
static void ReadMore(BinaryReader& reader, ActionLog& actions, float version) try {
    auto place = actions.begin();
    float latest = 0;
    for (std::size_t left = GameAction::ReadCount(reader, smallestAction); left > 0; --left) {
        std::shared_ptr<GameAction> more = GameAction::ReadAction(reader, version, true);
        if (more->TimeStart < std::exchange(latest, more->TimeStart)) place = actions.begin(); // another age
        place = std::find_if(place, actions.end(), [&](const auto& action) { return IsBefore(*more, *action); });
        actions.insert(place, std::move(more));
    }
} catch (const std::runtime_error& error) {
    Debug::LogError("a replay lacks its last switches, fines and whatever came later: ", error.what());
}

GameSessionData GameSessionData::Read(std::string_view bytes) {
    BinaryReader reader(bytes);
    GameSessionData replay;
    const auto fileVersion = reader.Read<float>();
    constexpr float mostVersions = 100; // damage reads as any number
    if (!(fileVersion > 0 && fileVersion < mostVersions)) throw std::runtime_error("its version is unknown");
    if (fileVersion > version) throw LaterVersion(Text("version ", fileVersion, " of the game's replays made it"));
    replay.name = reader.ReadText();
    replay.lastBallHitTime = reader.Read<float>();
    for (std::size_t left = GameAction::ReadCount(reader, smallestAction); left > 0; --left)
        replay.actions.push_back(GameAction::ReadAction(reader, fileVersion));
    if (reader.Left() > moreFollows.size() && reader.ReadBytes(moreFollows.size()) == moreFollows)
        ReadMore(reader, replay.actions, fileVersion);
    return replay;
}

// ---- The places ----

std::filesystem::path Replays::FileOf(int slot) { return Files::Data() / Text("replay", slot, ".dat"); }

int Replays::GetFreeSlot() {
    std::error_code error;
    for (int slot = 0; slot < maxReplyCount; ++slot)
        if (!std::filesystem::exists(FileOf(slot), error) && !error) return slot;
    return -1;
}

bool Replays::SaveReplay(GameSessionData& replay, int slot) {
    if (!Files::Replace(FileOf(slot), replay.Write())) return false;
    replay.fileName = FileOf(slot);
    return true;
}

std::optional<GameSessionData> Replays::LoadReplay(const std::filesystem::path& file) {
    std::error_code none;
    if (!std::filesystem::exists(file, none)) return {};
    const std::optional<std::string> bytes = Files::Read(file, longestFile);
    if (!bytes) {
        Debug::LogError("replay ", file.string(), " can't be read");
        return {};
    }
    try {
        GameSessionData replay = GameSessionData::Read(*bytes);
        replay.fileName = file;
        return replay;
    } catch (const GameSessionData::LaterVersion& error) {
        Debug::LogError("replay ", file.string(), " can't be read: ", error.what());
        return {};
    } catch (const std::exception& error) {
        Debug::LogError("replay ", file.string(), " is damaged: ", error.what());
        std::error_code ignored;
        std::filesystem::remove(file, ignored);
        return {};
    }
}

std::array<std::optional<GameSessionData>, Replays::maxReplyCount> Replays::GetReplaies() {
    std::array<std::optional<GameSessionData>, maxReplyCount> replays;
    for (int slot = 0; slot < maxReplyCount; ++slot) replays[std::size_t(slot)] = LoadReplay(FileOf(slot));
    return replays;
}

GameSessionData Replays::Open(const std::filesystem::path& file) {
    const std::optional<std::string> bytes = Files::Read(file, longestFile);
    if (!bytes) throw std::runtime_error(file.string() + " can't be read");
    try {
        return GameSessionData::Read(*bytes);
    } catch (const std::exception& error) {
        throw std::runtime_error(file.string() + " is no replay: " + error.what());
    }
}

void Replays::Delete(const GameSessionData& replay) {
    if (replay.fileName.empty()) return Debug::LogError("file is empty");
    std::error_code error;
    if (std::filesystem::remove(replay.fileName, error))
        return Debug::Log("file : ", replay.fileName.string(), " is deleted successfully");
    if (error) return Debug::LogError(replay.fileName.string(), ": ", error.message());
    Debug::LogError("not able to find replay file :  ", replay.fileName.string());
}
