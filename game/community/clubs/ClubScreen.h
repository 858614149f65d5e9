#pragma once

#include "game/ui/screens/InFront.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"

/// The window of clubs. It shows one page at a time: the player's own club, its next event or its chat, others that he
/// can join, or where he founds one.
class RizidClubUIHandler final : public InFront {
public:
    static inline Only<RizidClubUIHandler> instance;

    /// Opens it, or says why that can't be.
    static void Show();

    Ref<Object> createClub, joinClub, myClub, createEvent, chat; // the pages
    Ref<Object> mineButton, othersButton, chatButton;            // lead to them
    Ref<UILabel> mineLabel;
    Ref<Object> infoPage; // what clubs bring, over all

    void Refresh(); // his club if he is in one, others otherwise; waits until that is known
    void EnableTab(Object* page);

    // ---- Messages of its buttons ----
    void GotoMyClub(); // or where he can found one
    void GotoChat();   // his club's
    void ShowInfo() { infoPage->SetActive(true); }
    void OnClose() { object.SetActive(false); }

    bool IsScreen() const override { return true; }
    void StepBack() override;

    static void Describe(Description<RizidClubUIHandler>& window);
    void OnCreate() override { instance = this; }
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnClubInfo();
    void TellMessage();
    Routine Choose();

    int shownClub = 0; // in which he is; 0: in none
};

/// Opens it.
class ClubButton final : public Component {
public:
    void OnClick() { RizidClubUIHandler::Show(); }

    static void Describe(Description<ClubButton>& button) { button.Messages<&ClubButton::OnClick>(); }
};
