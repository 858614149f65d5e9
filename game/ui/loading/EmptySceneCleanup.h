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

/// From one level to another. With `sync` it is read at once, so that the screen stands still meanwhile.
Routine ChangeLevel(std::string to, bool sync = false);
