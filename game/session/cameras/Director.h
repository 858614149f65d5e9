#pragma once

#include "platform/scene/Only.h"

/// The free camera with which a player looks at his drift from all sides and takes pictures.
class Director : public Component {
public:
    static inline Only<Director> instance;
    static inline bool IsVisible = false;
    static inline bool link = false;

    bool shouldPlay = false;
    bool SnapShotMode = false; // hides its controls while a picture is taken
    bool AutoRotateCamera = false;

    void Open() {}
    void Close() {}
};

/// The same in the garage.
class DirectorGarage : public Component {
public:
    static inline Only<DirectorGarage> instance;

    bool snapShotMode = false;
};

/// Chooses what the free camera looks at.
class ChangeTarget : public Component {
public:
    static inline Only<ChangeTarget> instance;

    Ref<Object> Target;

    void SwitchToNormal() {}
};
