#pragma once

#include "platform/scene/Component.h"

/// Moves on steadily and steps back unnoticed by a whole tile of its pattern: the sea that a ship sails through.
class EndlessFlow : public Component {
public:
    Vector3 velocity; // metres per second
    float tile = 1;   // metres after which the pattern repeats along the velocity

    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<EndlessFlow>& flow) { flow.Fields<&EndlessFlow::velocity, &EndlessFlow::tile>(); }

private:
    Vector3 start;
};
