#include "game/session/actions/StockAction.h"

#include "game/world/breaking/Restock.h"

void StockAction::Start(GameSession& /*session*/, bool forward) {
    constexpr float near = 0.5f; // metres
    for (Restock* const place : Object::FindAll<Restock>()) {
        if (Distance(place->object.Position(), Place) > near) continue;
        if (forward) oldWhole = std::exchange(place->told, Whole);
        else place->told = oldWhole;
    }
}
