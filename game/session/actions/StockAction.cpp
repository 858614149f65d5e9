#include "game/session/actions/StockAction.h"

#include "game/world/breaking/Restock.h"

void StockAction::Start(GameSession& /*session*/, bool forward) {
    Restock* const place = Restock::At(Place);
    if (!place) return;
    if (forward) oldWhole = std::exchange(place->told, Whole);
    else place->told = oldWhole;
}
