#pragma once

#include "platform/render/Visible.h"

/// Writes for the world, as it comes: on a wall, on a number plate or over a car, with letters of that size in metres.
/// The text's middle lies at the pose's origin; it reads along x. Keep the result and add it to each frame's
/// DrawList::loose.
LooseBatch MakeWorldText(std::string_view role, std::string_view text, float size, const Pose& pose,
                         const Color& color = {});

/// Words in the world at its object, along its x axis.
class WorldLabel : public Visible {
public:
    std::string text;
    std::string role = "head"; // the skin's name for its font
    float size = 0.1f;         // of its letters, in metres
    float width = 0;           // longer texts are made smaller; 0: none are
    Color color = Color::Black;
    Color board{0, 0, 0, 0}; // behind the words, a little larger than they are; none where it can't be seen
    float back = 0;          // metres behind them where they stand again, for who comes from there; 0: nowhere

    static void Describe(Description<WorldLabel>& label);
    void AddTo(DrawList& list) override;

private:
    void AddPlaced(DrawList& list, const LooseBatch& batch, const Color& tint) const;

    LooseBatch words, ground; // around the origin
    std::string written;
};
