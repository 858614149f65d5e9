#pragma once

#include "game/ui/screens/InFront.h"

/// What the game shows instead of going on when there is a newer one, or when nobody has signed in for what it is to do.
class UpdateScreen final : public InFront {
public:
    void OpenStorePage();
    void SignIn();
    void Leave();

    void StepBack() override {} // only its buttons lead on

    static void Describe(Description<UpdateScreen>& screen);
    void OnStart() override;
};
