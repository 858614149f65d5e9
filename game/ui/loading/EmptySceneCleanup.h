#pragma once

#include "platform/scene/Object.h"

/// Makes room between two levels.
class EmptySceneCleanup final : public Component {
public:
    static void Describe(Description<EmptySceneCleanup>&) {}
    void OnStart() override;
};

/// Waits for the first pictures of a new level, which take longest, and gives back what only they needed.
Routine FirstPictures();
