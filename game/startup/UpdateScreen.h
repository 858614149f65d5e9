#pragma once

#include "game/ui/screens/InFront.h"

/// What the game shows instead of going on: that there is a newer one, or that somebody has to sign in.
class UpdateScreen final : public InFront {
public:
    void OpenStorePage();
    void SignIn();
    void Leave();

    bool IsQuestion() const override { return true; }
    bool StepBack() override { return true; } // only its buttons lead on

    static void Describe(Description<UpdateScreen>& screen);
    void OnStart() override;
};
