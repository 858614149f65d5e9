#pragma once

#include "platform/ui/UIWidget.h"

/// Text in any mix of scripts, joined and in the order it is read. Its object's scale is the size of its letters; a
/// scale of 1 is replaced by that of the role. A UIArea that stretches it sets `lineWidth`.
class UILabel : public UIWidget {
public:
    enum class Effect { None, Shadow, Outline };

    std::string text;
    std::string role = "text";         // the skin's name for its font and size
    float lineWidth = 0;               // in screen units; longer lines are wrapped, 0: never
    int maxLineCount = 0;              // dots stand for the rest; 0: no limit
    bool shrinks = false;              // until it fits into lineWidth and maxLineCount
    Effect effectStyle = Effect::None; // text over the open world needs one
    Color effectColor{0.08f, 0.09f, 0.106f};
    /// "[ff8800]" colours what follows, "[-]" ends that; see TextBlock. Never for what players can write.
    bool supportEncoding = false;
    float digitWidth = 0; // in letter sizes: all digits take this much, so that counting doesn't tremble
    std::optional<std::size_t> caret; // the player writes here, behind so many bytes of the text

    // These are true at once after a field was set.
    bool Fits() const;        // nothing was left out, broken within a word or made smaller
    Vector2 TextSize() const; // in screen units
    const TextBlock& Block() const; // in letter sizes, before it is made smaller

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;
    Vector2 RelativeSize() const override;
    Vector2 NaturalSize() const override;
    void SetWidth(float width) override { lineWidth = width; }
    void SetHeight(float) override {}

    static void Describe(Description<UILabel>& label);

protected:
    virtual const std::string& ShownText() const { return text; } // asked in every frame

private:
    /// What the block was laid out from.
    struct Source {
        std::string text, role;
        TextOptions options;
        bool shrinks = false;
        Effect effect = Effect::None;
        Color effectColor;

        bool operator==(const Source&) const = default;
    };
    void LayOut() const;

    mutable Source shown;
    mutable TextBlock block;
    mutable const Font* font = nullptr;
    mutable float shrunkTo = 1;
    mutable int version = 0; // rises whenever it looks different
    int shownVersion = 0;
};
