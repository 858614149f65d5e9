#pragma once

#include "platform/scene/Object.h"

/// What the game shows instead of going on: that there is a newer one, or that somebody has to sign in.
class UpdateScreen final : public Component {
public:
    void OpenStorePage();
    void SignIn();
    void Leave();

    static void Describe(Description<UpdateScreen>& screen);
};
