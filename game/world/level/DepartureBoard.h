#pragma once

#include "platform/render/Visible.h"

/// Tells when planes leave for the game's other places, with one letter on each flap. Flaps turn until theirs comes up.
class DepartureBoard final : public Visible {
public:
    int rows = 6, columns = 30;
    Vector2 flap{0.315f, 0.8f}; // metres

    static void Describe(Description<DepartureBoard>& board);
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    std::u16string Flights() const;
    void Paint();

    std::u16string wanted, shown; // row by row, each from left to right
    int turns = 0;                // since another text is wanted
    double nextTurn = 0;          // game time
    LooseBatch panels, letters;
};
