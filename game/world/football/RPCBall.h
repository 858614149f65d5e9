#pragma once

#include "platform/scene/Object.h"

/// A ball that lies about for friends to play with. Each of them has his own; where something hits it, the others' get a
/// push, too.
class RPCBall : public Component {
public:
    void SendCollisionInfo(Vector3 velocity); // of what has hit it elsewhere

    static void Describe(Description<RPCBall>& ball);
    void OnContactEnter(const Contact& contact) override;
};
