#pragma once

#include "platform/scene/Object.h"

class UIInput;
class UILabel;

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
    void OnCancelEditPlayerEmail(const std::string&) {}

    static void Describe(Description<AccountPage>& page);
    void OnEnable() override;
};

/// Gives a name to a player who has none. Belongs into every garage; when another player signs in there, call OnStart()
/// again.
class EnterNameChecker final : public Component {
public:
    static void Describe(Description<EnterNameChecker>&) {}
    void OnStart() override;
};

/// Opens a screen for players who can be reached by e-mail: asks for the address until there is a good one.
class EnterEmailChecker final : public Component {
public:
    std::string command; // the screen's template

    void OnClick();

    // ---- Messages of the dialog ----
    void OnOK(const std::string& email);
    void OnCancel(const std::string&) {}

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
};
