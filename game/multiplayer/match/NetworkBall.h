#pragma once

#include "platform/scene/Object.h"

/// The football as one player sees it.
class NetworkBall : public Component {
public:
    static inline Ref<NetworkBall> MyBall;

    void ClearHits() {}
};
