#pragma once

#include "game/session/GameChoice.h"
#include "game/session/actions/GameAction.h"

#include <algorithm>
#include <limits>
#include <vector>

/// Finding actions of one kind in a log; times and games as players read them.
namespace GameSessionUtil {

/// Minutes and seconds, "1:5"; the last five seconds are red.
std::string toTimeString(float seconds);
std::string SecondsToTimeString(float seconds); // without a colour

std::string Padded(std::string time); // "1:5" as people read it, "1:05"

/// What the player calls this way to play.
std::string NameOf(const GameChoice& choice);

/// The first that starts later than `time`, or the log's end.
template <class Action>
ActionLog::const_iterator GetFirstActionIter(const ActionLog& actions,
                                             float time = -std::numeric_limits<float>::infinity()) {
    return std::find_if(actions.begin(), actions.end(), [&](const auto& action) {
        return action->TimeStart > time && dynamic_cast<const Action*>(action.get());
    });
}

template <class Action>
std::shared_ptr<Action> GetFirstAction(const ActionLog& actions, float time = -std::numeric_limits<float>::infinity()) {
    const auto found = GetFirstActionIter<Action>(actions, time);
    return found == actions.end() ? nullptr : std::static_pointer_cast<Action>(*found);
}

/// The last that starts between the two times, but at neither.
template <class Action>
std::shared_ptr<Action> GetLastAction(const ActionLog& actions,
                                      float startTime = -std::numeric_limits<float>::infinity(),
                                      float endTime = std::numeric_limits<float>::infinity()) {
    for (auto action = actions.rbegin(); action != actions.rend(); ++action) {
        if ((*action)->TimeStart <= startTime || (*action)->TimeStart >= endTime) continue;
        if (auto found = std::dynamic_pointer_cast<Action>(*action)) return found;
    }
    return nullptr;
}

/// All that start between the two times or at one of them.
template <class Action>
std::vector<std::shared_ptr<Action>> GetActions(const ActionLog& actions, float startTime, float endTime) {
    std::vector<std::shared_ptr<Action>> found;
    for (const auto& action : actions) {
        if (action->TimeStart < startTime || action->TimeStart > endTime) continue;
        if (auto match = std::dynamic_pointer_cast<Action>(action)) found.push_back(std::move(match));
    }
    return found;
}

} // namespace GameSessionUtil
