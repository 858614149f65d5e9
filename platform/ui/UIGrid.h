#pragma once

#include "platform/ui/UIWidget.h"

/// Puts its active children into cells of one size. The middle of the first cell lies at the grid's own position; the
/// others follow in the direction of reading, and then down.
class UIGrid : public Component {
public:
    enum class Arrangement { Horizontal, Vertical };

    Arrangement arrangement = Arrangement::Horizontal; // along which lines it fills
    float cellWidth = 200, cellHeight = 200;
    int maxPerLine = 0; // 0: all in one
    bool repositionNow = false;

    void Reposition(); // also by itself, when the number of children changes
    void OnLateFrame() override;

    static void Describe(Description<UIGrid>& grid);

private:
    int shownCount = 0;
    bool wasRightToLeft = false;
};

/// Puts its active children one after the other, however large they are, beginning at its own position: in a row, or in
/// as many columns as it has.
class UITable : public Component {
public:
    int columns = 0;       // 0: one row
    bool fromEnd = false;  // the last one of a row ends at its position
    Vector2 padding{8, 8}; // between them
    Ref<UIArea> frame;     // an area around its own that grows with them

    void OnStart() override;
    void OnLateFrame() override;

    static void Describe(Description<UITable>& table);

private:
    float leastHeight = 0; // of the frame
};

/// Shares its UIArea's width evenly among its active children, as the buttons of a dialog do.
class UISharedRow : public Component {
public:
    float gap = 10;

    void OnLateFrame() override;

    static void Describe(Description<UISharedRow>& row);
};
