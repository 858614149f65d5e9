#pragma once

#include "platform/scene/Only.h"

/// Videos that are watched for a reward. There are none on this machine.
class AdManager : public Component {
public:
    static inline Only<AdManager> Instance;

    void Init() {}
    static void ShowPlayGameAd() {}
    static void ShowGameExitAd() {}
};
