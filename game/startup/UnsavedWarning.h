#pragma once

#include "platform/scene/Component.h"

/// Tells the player when nothing that he does can be saved: in the garage, and once.
class UnsavedWarning final : public Component {
public:
    static void Describe(Description<UnsavedWarning>&) {}
    void OnStart() override;

private:
    Routine Watch();
};
