#pragma once

#include "game/core/text/LocalizeContainer.h"

/// Writes a text on the label of its object letter by letter, like a typewriter.
class UILabelAnimated final : public Localizer {
public:
    int CPS = 1;             // characters a second
    float timeToStart = 0;   // seconds until the first one
    float timeToRestart = 0; // seconds that the whole text stays before it is written anew; 0: for good

    const std::string& Text() const { return text; }
    void SetText(std::string newText); // and begins to write it

    void SwitchLanguage() override; // takes the text of the object's LocalizeContainer, if it has one

    void OnEnable() override;
    void OnFrame() override;

    static void Describe(Description<UILabelAnimated>& label);

private:
    std::string text;
    float timeSinceStart = 0;
};
