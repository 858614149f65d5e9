#pragma once

#include "platform/ui/UIWidget.h"

#include <tuple>

/// A picture. An object of scale 1 takes its natural size.
class UITexture : public UIWidget {
public:
    std::string picture;       // a sprite by its name below content/pictures; none: a plain area of its colour
    TexturePtr texture;        // drawn instead, for what was downloaded or is drawn by a camera
    Rect part{{0, 0}, {1, 1}}; // of the picture, from its upper left corner
    float corner = 0;          // radius of its round corners, in screen units
    int repeats = 1;           // beside each other
    bool covers = false;       // keeps its proportions, and loses what reaches over

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;
    Vector2 NaturalSize() const override;
    bool IsMirrored() const override;

    static void Describe(Description<UITexture>& texture);

protected:
    const Sprite& GetSprite() const;

private:
    std::tuple<std::string, TexturePtr, Rect, float, int, bool> shown;
};

/// A picture whose corners keep their shape however large it is: plates, frames, lines.
class UISlicedTexture : public UITexture {
public:
    void OnFill(Canvas& canvas) const override;
    bool IsMirrored() const override { return true; }

    static void Describe(Description<UISlicedTexture>& texture);
};
