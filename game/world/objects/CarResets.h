#pragma once

#include "platform/scene/Component.h"

/// Puts its car back on its wheels when it has come to lie on its side or roof, and whenever it hears "ResetCarNew".
class GravityPull : public Component {
public:
    void ResetCarNew();

    static void Describe(Description<GravityPull>& pull) { pull.Messages<&GravityPull::ResetCarNew>(); }
    void OnPhysicsStep() override;

private:
    float leansFor = 0; // seconds
};
