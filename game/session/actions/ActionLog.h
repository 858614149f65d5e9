#pragma once

#include "game/session/actions/GameAction.h"

#include <limits>
#include <list>
#include <memory>
#include <ranges>
#include <vector>

/// What has happened in a game, in that order. Shared, because a restart empties the log while actions still run.
using ActionLog = std::list<std::shared_ptr<GameAction>>;

/// The first of a kind in a list of actions; null when there is none.
template <class Action, class Actions = ActionLog>
std::shared_ptr<Action> GetFirstAction(const Actions& actions) {
    for (const auto& action : actions)
        if (auto found = std::dynamic_pointer_cast<Action>(action)) return found;
    return nullptr;
}

template <class Action>
std::shared_ptr<Action> GetLastAction(const ActionLog& actions) {
    return GetFirstAction<Action>(actions | std::views::reverse);
}

/// All of a kind that start until then.
template <class Action>
std::vector<std::shared_ptr<Action>> GetActions(const ActionLog& actions,
                                                float until = std::numeric_limits<float>::infinity()) {
    std::vector<std::shared_ptr<Action>> found;
    for (const auto& action : actions)
        if (auto match = std::dynamic_pointer_cast<Action>(action); match && match->TimeStart <= until)
            found.push_back(std::move(match));
    return found;
}
