#pragma once

#include "game/social/players/Players.h"
#include "platform/ui/UIInput.h"

/// Where a player founds a club. Who has one already and has left it comes back to it here.
class CreateClub final : public Component {
public:
    Ref<PlayerFace> avatarImage;
    Ref<UIInput> nameInput, titleInput, descInput;
    Ref<UICheckbox> isPublic;
    Ref<Object> createClubPage, alreadyRegisteredPage;
    Ref<UILabel> yourclubinfo;

    // ---- Messages of the buttons ----
    void OnSubmit();
    void OnRejoin();
    void OnCreateClubOK() { OnEnable(); }

    static void Describe(Description<CreateClub>& page);
    void OnEnable() override;

private:
    void OnCreated();
};
