/*
 * Lists the clubs that were found and lets the player join one. DoSearch() empties the list and
 * asks the manager, whose OnClubsFound leads to Refresh(); that sorts a copy and hands it to
 * Show(), and the list asks UpdateItems() for its rows. A row keeps the club that was pressed
 * through the questions that may follow, whether he leaves his club and then for the password,
 * until JoinClub().
 */
#include "game/community/clubs/ClubSearchPage.h"

#include "game/community/clubs/ClubManager.h"
#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/widgets/ButtonBehaviours.h"
#include "game/ui/widgets/RowColors.h"

static const Register<JoinClub> registerPage;
static const Register<ClubItem> registerRow;

// ---- The page ----

void JoinClub::Describe(Description<JoinClub>& page) {
    using C = JoinClub;
    page.Fields<&C::searchInput, &C::searchButton, &C::resetButton, &C::betterList, &C::clubCounLabel, &C::empty>();
    page.Messages<&C::DoSearch, &C::DoReset, &C::OnSearchInputChanged, &C::UpdateItems>();
}

void JoinClub::OnEnable() {
    RizidClubManager::OnClubsFound.ListenWhileRunning(*this, &JoinClub::Refresh);
    // His club decides a row's colours and its button, so the rows are filled again at news of it.
    RizidClubManager::OnClubInfo.ListenWhileRunning(*this, &JoinClub::Refresh);
    DoReset();
}

void JoinClub::OnDisable() {
    if (RizidClubManager::instance) RizidClubManager::instance->StopSearch();
}

void JoinClub::DoReset() {
    searchInput->SetText("");
    DoSearch();
}

void JoinClub::DoSearch() {
    Show({});
    clubCounLabel->text = "";
    empty->text = Translations::Get("Connecting");
    empty->object.SetActive(true);
    // Kept before OnSearchInputChanged() compares the input with it, which then offers to reset.
    lastSearch = searchInput->text;
    RizidClubManager::instance->SearchClub(lastSearch);
    OnSearchInputChanged();
}

void JoinClub::OnSearchInputChanged() {
    // After a search for "red" the button resets; with "reds" or nothing written it searches.
    ShowOneOfTwo(*searchButton, *resetButton, searchInput->text.empty() || searchInput->text != lastSearch);
}

void JoinClub::Refresh() {
    std::vector<RizidClub> found = RizidClubManager::instance->availableRizidClubs;
    // Stable: of the points 50, 80, 50 the 80 comes first and the two others keep their order.
    std::ranges::stable_sort(found, std::greater(), &RizidClub::point);
    clubCounLabel->text = Text(Translations::Get("Clubs"), ": ", Translations::Number(std::int64_t(found.size())));
    empty->text = Translations::Get("There is no such club");
    empty->object.SetActive(found.empty());
    Show(std::move(found));
}

void JoinClub::Show(std::vector<RizidClub> found) {
    // Before DoFilling(), as UpdateItems() looks its entries up in this sorted list, not in the
    // manager's.
    clubs = std::move(found);
    betterList->DoFilling(int(clubs.size()));
}

void JoinClub::UpdateItems(int) {
    betterList->FillRows(
        [this](Object& row, int entry) { row.Get<ClubItem>()->Setup(clubs[std::size_t(entry)], entry); },
        [this](int entry) { return clubs[std::size_t(entry)].name; });
}

// ---- A club ----

void ClubItem::Describe(Description<ClubItem>& row) {
    using C = ClubItem;
    row.Base<RankedItem>();
    row.Fields<&C::about, &C::members, &C::locker, &C::joinButton>();
    row.Messages<&C::OnPress, &C::OnClick, &C::_DoLeaveOK, &C::OnPasswordSubmit, &C::OnPasswordCancel>();
}

void ClubItem::Setup(const RizidClub& newClub, int index) {
    club = newClub;
    const bool isMine = RizidClubManager::instance->IsMember(club);
    ShowRanked(club.ownerId, club.name, isMine, index, club.point);
    const char* const between = club.title.empty() || club.description.empty() ? "" : "  ·  ";
    about->text = Translations::Get(club.title) + between + club.description;
    members->text = std::to_string(club.memberCount);
    const RowColors colors(isMine);
    about->color = colors.faint;
    members->color = colors.text;
    locker->SetActive(!club.isPublic);
    joinButton->SetActive(CanBeJoined(club));
}

bool ClubItem::CanBeJoined(const RizidClub& which) const {
    // A full club is closed to all but its owner, who can still come back to it.
    return !RizidClubManager::instance->IsMember(which) && (IsMe(which.ownerId) || which.memberCount < MostClubMembers);
}

void ClubItem::OnPress(bool down) {
    if (down) pressed = club;
}

void ClubItem::OnClick() {
    // Tested on the pressed club, as the button tells about the one that the row holds now.
    if (!CanBeJoined(pressed)) return;
    // His yes comes back to this row as _DoLeaveOK(), which goes on to Join().
    if (RizidClubManager::instance->joinedClub) Dialogs::ShowLeaveClubConfirmation(&object);
    else Join();
}

void ClubItem::Join() {
    if (pressed.isPublic || IsMe(pressed.ownerId)) RizidClubManager::instance->JoinClub(pressed.name);
    else Dialogs::ShowEnterPasswordMessage(&object);
}

void ClubItem::OnPasswordSubmit(std::string password) { RizidClubManager::instance->JoinClub(pressed.name, password); }
