#pragma once

#include "game/core/text/Translations.h"
#include "platform/scene/Only.h"

class LanguageButton;

/// The first thing in the game: has the player choose his language, once for each version of the game.
class CheckLanguage final : public Component {
public:
    static void Describe(Description<CheckLanguage>&) {}
    void OnStart() override;
};

/// Where he chooses. All texts change with each choice, so that he sees what he gets. The arrow keys and a gamepad move
/// the choice itself, so nothing here takes the focus.
class SelectLanguageGui final : public Component {
public:
    static inline Only<SelectLanguageGui> Instance;

    std::vector<Ref<LanguageButton>> buttons; // from the upper one to the lower one
    Ref<Object> goOn;                         // Return presses it
    Ref<LanguageButton> selectedLanguage;

    void SelectLanguage(LanguageCode language);
    void OnContinueClicked();

    static void Describe(Description<SelectLanguageGui>& screen);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void Step(int by);

    bool isDone = false;
};
