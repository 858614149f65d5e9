#pragma once

#include "game/ui/screens/InFront.h"

/// Opens a web page, or a letter, outside the game. Where no program does, the player reads where the page is.
void OpenOutside(const std::string& address);

/// Leads to a page of the game's makers, or to a letter to them. The table "servers" has the addresses under
/// "contacts"; without one the button is missing.
class ContactButton final : public Component {
public:
    std::string contact; // the name of an address there

    void OnClick();

    static void Describe(Description<ContactButton>& button);
    void OnStart() override;
};

/// An invitation to the game, in front of the page: a step back closes only this.
class TellAFriend final : public InFront {
public:
    static void Describe(Description<TellAFriend>&) {}
};

/// Opens and closes what its page holds under the name "TellAFriend".
class ShareButtonToggle final : public Component {
public:
    Ref<Object> toggleTarget;

    void OnClick();

    static void Describe(Description<ShareButtonToggle>& button) { button.Messages<&ShareButtonToggle::OnClick>(); }
    void OnStart() override;
    void OnFrame() override;
};

/// Copies an invitation to a game, for the player to paste wherever he talks with his friends.
void CopyInvitation(const std::string& call, const std::string& address);

/// Copies one to this game.
class ShareButton final : public Component {
public:
    void OnClick();

    static void Describe(Description<ShareButton>& button) { button.Messages<&ShareButton::OnClick>(); }
    void OnStart() override;
};

/// Asks the player for a good word about the game, where others find it.
class RateButton final : public Component {
public:
    void OnClick();
    void OnRate();

    static void Describe(Description<RateButton>& button) {
        button.Messages<&RateButton::OnClick, &RateButton::OnRate>();
    }
};

/// A letter to those who help players, begun with what they must know of this one and his machine.
std::string LetterTo(const std::string& helper);
