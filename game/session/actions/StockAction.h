#pragma once

#include "game/session/actions/ActionFields.h"

#include <optional>

/// What is whole from now on at a place that is kept filled with things that break. Older files don't tell.
class StockAction : public ActionOf<StockAction, 39> {
public:
    static constexpr std::string_view ClassName = "StockAction";

    Vector3 Place;          // of the Restock
    std::int32_t Whole = 0; // a bit for each of its things

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("", action.Place);
        field("    Whole : ", action.Whole);
    }

private:
    std::optional<std::int32_t> oldWhole; // until then
};
