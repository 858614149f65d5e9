#pragma once

#include <string>

/// How much this machine can show.
class QualityManager {
public:
    static inline const std::string gui_theme_reselution = "HD"; // the folder of the interface's pictures
    static inline int DeviceQuality = 50;                        // above 50: effects that cost something
};

/// What the player switched on and off.
class MobileSettings {
public:
    static inline bool isDamageSpark = true;
};
