#pragma once

#include "platform/ui/UIWidget.h"

/// How the painted path runs that is chosen by the difficulty of the card above it. A closed one is faint.
class PathPicture : public UIWidget {
public:
    static void Describe(Description<PathPicture>& picture) { picture.Base<UIWidget>(); }
    void OnFill(Canvas& canvas) const override;
};
