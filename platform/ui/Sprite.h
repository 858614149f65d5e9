#pragma once

#include "platform/ui/Atlas.h"
#include "platform/ui/Flat.h"

#include <string_view>

/// A small picture of the interface, found by its name below content/pictures and drawn from an atlas that all of them
/// share. The table "sprites" says how large they are and which borders never stretch. Some stand side by side in one
/// picture: "themes/Default/badges:pressed".
struct Sprite {
    TexturePtr texture;                            // its own, where it is too large for the atlas
    Rect texels;                                   // in the atlas, y down
    Vector2 size;                                  // in screen units
    float top = 0, end = 0, bottom = 0, start = 0; // borders, in screen units; `start` is where reading begins
    bool isFlat = false;                           // see WithoutLip
    bool turns = false;                            // it points along the line, so Arabic mirrors it

    /// Pressed down flat: its lower edge looks like the upper one.
    Sprite WithoutLip() const;

    static const Sprite& Find(std::string_view name);
    static bool Has(std::string_view name);
    static void ForgetLarge();   // those with a texture of their own, until somebody asks again
    static bool ForgetTooMany(); // as Font does

    static Sprite Of(const TexturePtr& texture);
    static const Sprite& Plain() { return Find(""); } // a white spot, for areas of one colour
    static Atlas& Pictures();                         // of all sprites
};
