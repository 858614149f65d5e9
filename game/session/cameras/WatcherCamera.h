#pragma once

#include "platform/scene/Only.h"

class UILabel;

/// Lets somebody who only looks on follow one car after the other.
class WatcherGui : public Component {
public:
    static inline Only<WatcherGui> instance;

    Ref<Object> Target; // the car
    Ref<UILabel> TargetLabel;

    void TogglePlayPause(); // the next one

    static void Describe(Description<WatcherGui>& watcher);
    void OnCreate() override { instance = this; }
    void OnFrame() override;
};
