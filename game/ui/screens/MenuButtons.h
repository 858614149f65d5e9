#pragma once

#include "platform/scene/Component.h"

// What buttons of menus do. Each sits beside a UIButton.

/// Takes back the last step of the menus.
class PopLastCommand final : public Component {
public:
    void OnPress(bool isPressed);

    static void Describe(Description<PopLastCommand>& button);
};

/// Leads one step back, as Escape does.
class PopGuiButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<PopGuiButton>& button);
};

/// The same, and closes the window with what others think of a player first.
class BackWhenClicked final : public Component {
public:
    void OnClick();

    static void Describe(Description<BackWhenClicked>& button);
};

/// Closes all screens.
class CloseWhenClicked final : public Component {
public:
    void OnClick();

    static void Describe(Description<CloseWhenClicked>& button);
};

/// Opens a screen in place of all others.
class CreateGuiButton final : public Component {
public:
    std::string gui;

    void OnClick();

    static void Describe(Description<CreateGuiButton>& button);
};

/// Opens a screen over what another one shows, to which its way back leads.
class PushGuiButton final : public Component {
public:
    std::string gui, parent;

    void OnClick();

    static void Describe(Description<PushGuiButton>& button);
};

/// Opens a screen in place of what one set of menus shows.
class ClearThenDoCommand final : public Component {
public:
    std::string command; // the screen's template
    std::string poolName = "MainMenuView";

    void OnClick();

    static void Describe(Description<ClearThenDoCommand>& button);
};

/// Opens the page about the game.
class MoreMenuButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<MoreMenuButton>& button);
};

/// Opens the page about what the game does with what it knows of the player.
class PrivacyPolicyButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<PrivacyPolicyButton>& button);
};
