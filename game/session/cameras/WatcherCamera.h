#pragma once

#include "platform/scene/Only.h"

/// The camera of those who watch others play.
class WatcherGui : public Component {
public:
    static inline Only<WatcherGui> instance;

    bool SnapShotMode = false;
    bool AutoRotateCamera = false;
};
