#pragma once

#include "platform/ui/UILabel.h"

/// Cheers when the player takes the first cone of a game, and when he takes several in a row.
class ConeSpreeManager : public Component {
public:
    bool firstBlood = false; // somebody has taken the first cone
    Ref<UILabel> coneSpreeLabel;

    void ProcessSpree(int count); // cones that he has taken in a row

    static void Describe(Description<ConeSpreeManager>& spree);
    void OnStart() override { Hide(); }
    void OnDisable() override { Hide(); } // in a pause
    void Hide();

private:
    void Ring(int count);
};
