/*
 * Founds a club, or brings an owner back to the one he has. OnEnable() chooses between the two by
 * the manager's ownedClub. OnSubmit() sends what he has written, and the manager's OnCreateClub
 * leads to OnCreated(), which tells him the password of a locked club. His OK runs OnEnable()
 * again, which now finds the club and shows the way back to it.
 */
#include "game/community/clubs/CreateClubPage.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatMessages.h"
#include "game/startup/PlayerName.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/ui/UICamera.h"

static const Register<CreateClub> registerPage;

void CreateClub::Describe(Description<CreateClub>& page) {
    using C = CreateClub;
    page.Fields<&C::avatarImage, &C::nameInput, &C::titleInput, &C::descInput, &C::isPublic, &C::createClubPage,
                &C::alreadyRegisteredPage, &C::yourclubinfo>();
    page.Messages<&C::OnSubmit, &C::OnRejoin, &C::OnCreateClubOK>();
}

/// Only its owner is told the password.
static std::string PasswordOf(const RizidClub& club, const char* words) {
    // Starts with a line break, so that it can follow other text directly; a public club adds
    // nothing.
    return club.isPublic ? "" : Text('\n', Translations::Get(words), ": ", club.password);
}

void CreateClub::OnEnable() {
    RizidClubManager::OnCreateClub.ListenWhileRunning(*this, &CreateClub::OnCreated);
    avatarImage->Show(ConfigFile::UserId(), playerName);
    const auto owned = RizidClubManager::instance->ownedClub;
    createClubPage->SetActive(!owned);
    alreadyRegisteredPage->SetActive(owned != nullptr);
    if (owned) yourclubinfo->text = owned->club_info.name + PasswordOf(owned->club_info, "PIN");
    else UICamera::Select(&nameInput->object); // there he begins
}

void CreateClub::OnSubmit() {
    if (nameInput->text.empty()) {
        UICamera::Select(&nameInput->object); // there he goes on
        return void(Dialogs::ShowCustomMessage(Translations::Get("Name is missing")));
    }
    // The other fields keep their defaults. Title and description may be empty, the name may not.
    RizidClubManager::instance->CreateClub({.name = nameInput->text,
                                            .isPublic = isPublic->isChecked,
                                            .title = titleInput->text,
                                            .description = descInput->text});
}

void CreateClub::OnCreated() {
    // Read without a test: ownedClub must be set before OnCreateClub is raised.
    const RizidClub& club = RizidClubManager::instance->ownedClub->club_info;
    const std::string message = Sentence(club.name + ' ' + Translations::Get("Club created successfully."));
    Dialogs::ShowCreateClubMessage(&object, message + PasswordOf(club, "Your Password is"));
}

void CreateClub::OnRejoin() {
    // This copy of the pointer keeps name and password alive while JoinClub() runs, even if
    // ownedClub changes meanwhile.
    const auto owned = RizidClubManager::instance->ownedClub;
    if (owned) RizidClubManager::instance->JoinClub(owned->club_info.name, owned->club_info.password);
}
