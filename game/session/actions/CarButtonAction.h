#pragma once

#include "game/session/actions/ActionFields.h"

/// The base of what one car does at once.
template <class Action, std::uint16_t TypeNumber>
class CarButtonAction : public ActionOf<Action, TypeNumber> {
public:
    std::int32_t CarId = 0; // NetworkRigidbody::sessionId

    static void Fields(auto& action, auto&& field) { field("", action.CarId); }
};
