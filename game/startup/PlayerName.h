#pragma once

#include "platform/scene/Only.h"

#include <functional>

class UILabel;

/// Whether somebody can be told apart by it.
bool IsName(const std::string& name);

/// Whether it is one that the game gives to who hasn't chosen any: "player1234".
bool IsNumberedName(const std::string& name);

/// The player is called so from now on, here and for everybody else.
void SetPlayerName(const std::string& name);

/// The same for a name that he has chosen himself: it stays when he signs in the next time.
void ChoosePlayerName(const std::string& name);

/// A page where the player sees who he is for the game, and calls himself something else.
class AccountPage final : public Component {
public:
    Ref<UILabel> PlayerName, PlayerEmail; // the second may be missing

    void EditPlayerName();
    void EditPlayerEmail();

    // ---- Messages of the dialog ----
    void OnOKEditPlayerName(const std::string& name);
    void OnCancelEditPlayerName(const std::string&) {}
    void OnOKEditPlayerEmail(const std::string& email); // asks again until it can be one
    void OnCancelEditPlayerEmail(const std::string&);

    static void Describe(Description<AccountPage>& page);
    void OnEnable() override;
};

/// Gives a name to a player who has none, and asks him once for a better one. Belongs into every garage, beside its
/// GuiManager; when another player signs in there, call OnStart() again.
class EnterNameChecker final : public Component {
public:
    static inline Only<EnterNameChecker> instance;

    /// For what leads to other players: true when he is being asked. `next` follows his answer.
    static bool AsksBefore(std::function<void()> next);

    void OnOK(const std::string& name); // the dialog's message

    static void Describe(Description<EnterNameChecker>& checker) { checker.Messages<&EnterNameChecker::OnOK>(); }
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    std::function<void()> next;
};

/// Opens a screen for players who can be reached by e-mail: asks for the address until there is a good one.
class EnterEmailChecker final : public Component {
public:
    std::string command; // the screen's template

    void OnClick();

    // ---- Messages of the dialog ----
    void OnOK(const std::string& email);
    void OnCancel(const std::string&);

    static void Describe(Description<EnterEmailChecker>& button);

private:
    void CheckEmail();
    void OnEmailEntered();

    std::string playerEmail;
};

/// Keeps what the player writes in the input of its object.
class SetUsername final : public Component {
public:
    std::string key, profileKey; // of the player's data; without a profile that of whoever plays

    void RefreshText();
    void OnSubmit();
    void OnInputChanged() { OnSubmit(); }

    static void Describe(Description<SetUsername>& input);
    void OnEnable() override { RefreshText(); }
};

/// Shows who plays with what, for questions to the makers of the game.
class ShowPlayerID final : public Component {
public:
    Ref<UILabel> PlayerID;

    static void Describe(Description<ShowPlayerID>& label);
    void OnStart() override;

private:
    void Show();
};
