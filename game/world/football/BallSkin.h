#pragma once

#include "platform/scene/Object.h"

/// On what one sees of a ball. Where it hides the car that one follows, one looks through it, as through leaves.
class BallSkin : public Component {
public:
    static void Describe(Description<BallSkin>& /*skin*/) {}
    void OnStart() override;
};
