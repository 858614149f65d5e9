#pragma once

#include "game/ui/screens/GuiManager.h"

// What buttons of menus do. Each sits beside a UIButton.

/// A step of the menus: a screen in place of the last one, which comes back when this step is taken back. Those that it
/// depends on stay.
struct CreatePrefabCommand {
    static Object* Do(const std::string& create, const std::string& dependsOn = {}) {
        return GuiManager::PushGui(create, dependsOn);
    }
};

/// Opens a screen in place of all others, when the garage's main screen has made room.
class ClearThenDoCommand final : public Component {
public:
    std::string command; // the screen's template

    void OnClick();

    static void Describe(Description<ClearThenDoCommand>& button);
};

/// Opens a screen in place of all others.
class CreateGuiButton final : public Component {
public:
    std::string gui;

    void OnClick() { GuiManager::SetGui(gui); }

    static void Describe(Description<CreateGuiButton>& button);
};

/// Opens a screen over what another one shows, to which its way back leads.
class PushGuiButton final : public Component {
public:
    std::string gui, parent;

    void OnClick();

    static void Describe(Description<PushGuiButton>& button);
};

/// Leads one step back, as Escape does.
class PopGuiButton final : public Component {
public:
    void OnClick() { GuiManager::OnEscape(); }

    static void Describe(Description<PopGuiButton>& button) { button.Messages<&PopGuiButton::OnClick>(); }
};

/// The same as long as something is open, and then out of the level: from a match, too, the player comes to the garage.
class PopLastCommand final : public Component {
public:
    void OnPress(bool isPressed);

    static void Describe(Description<PopLastCommand>& button) { button.Messages<&PopLastCommand::OnPress>(); }
};

/// Closes all screens at once.
class CloseWhenClicked final : public Component {
public:
    void OnClick() { GuiManager::ClearGui(); }

    static void Describe(Description<CloseWhenClicked>& button) { button.Messages<&CloseWhenClicked::OnClick>(); }
};

/// Opens the page about the game.
class MoreMenuButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<MoreMenuButton>& button) { button.Messages<&MoreMenuButton::OnClick>(); }
};

/// Opens the page about what the game does with what it knows of the player.
class PrivacyPolicyButton final : public Component {
public:
    void OnClick() { GuiManager::PushGui("PrivacyPolicy"); }

    static void Describe(Description<PrivacyPolicyButton>& button) { button.Messages<&PrivacyPolicyButton::OnClick>(); }
};
