#pragma once

#include "game/ui/screens/InFront.h"

/// What the game shows instead of going on when there is a newer one.
class UpdateScreen final : public InFront {
public:
    void OpenStorePage();
    void Leave();

    void StepBack() override {} // only its buttons lead on

    static void Describe(Description<UpdateScreen>& screen);
    void OnStart() override;
};
