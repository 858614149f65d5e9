#pragma once

#include "platform/ui/UIWidget.h"

/// A bar of tyre tread: as many of its segments as the value says are coloured.
class UIBar : public UIWidget {
public:
    float value = 1; // 0 to 1
    int segments = 7;
    Color empty{1, 1, 1, 0.17f};
    std::vector<Color> colors; // from the first segment to the last, one running into the next; none: its own

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;
    bool IsMirrored() const override { return true; }

    static void Describe(Description<UIBar>& bar);

private:
    int Filled() const;

    int shownFilled = -1, shownSegments = 0;
};

/// Teeth on an arc of 220 degrees, the last ones red, and a needle that runs along them.
class UIDial : public UIWidget {
public:
    float value = 0; // 0 to 1
    int teeth = 24, redTeeth = 5;
    Color red, needle;

    void OnFill(Canvas& canvas) const override;
    bool Refresh() override;

    static void Describe(Description<UIDial>& dial);

private:
    float shownValue = -1;
};
