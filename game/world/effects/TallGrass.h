#pragma once

#include "platform/physics/Surface.h"
#include "platform/render/Visible.h"

/// Tufts that stand in the lawns of a level, in patches round the eye. They sway in the wind; cars press them down, and
/// they rise again behind them.
class TallGrass : public Visible {
public:
    ModelPtr tuft;              // a foot at its origin
    SurfacePtr grows = nullptr; // on ground of this kind
    float reach = 36;           // metres from the eye
    float share = 0.5f;         // of the lawn, 0 to 1

    static void Describe(Description<TallGrass>& grass);
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    struct Tuft {
        Vector3 place;
        float turn, size;  // degrees, 1 is the model's
        float pressed = 0; // 0 to 1
        Vector3 away;      // from the car that did it
    };
    using Square = std::pair<int, int>; // of the ground, by its place in a grid

    void Grow(const Square& square);
    void Press(const Vector3& place);

    std::map<Square, std::vector<Tuft>> squares; // those round the eye
};
