#include "game/community/clubs/ClubManager.h"

#include "game/core/storage/Stored.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TemporaryFolder.h"

TEST_CASE("a player founds a club, locks it, holds an event and leaves") {
    const NewMachine machine;
    const TemporaryFolder folder;
    RunningServices services(folder.path);
    StartedGame ann("ann", services.Address());
    PlayerPrefsWrapper::SelectProfile("ann");
    ConfigFile::SetUserId("ann");
    playerName = "Ann";
    ConfigFile::UserToken() = "secret of ann";
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    CHECK(!clubs.joinedClub);

    clubs.CreateClub({.name = "Dune Foxes"});
    REQUIRE(ann.RunUntil([&] { return clubs.IsOwner(); }));
    clubs.ToggleLockClub();
    CHECK(ann.RunUntil([&] { return !clubs.joinedClub->club_info.isPublic; }));

    RizidClubManager::chosenEventType = RizidClubEventType::Gold;
    clubs.CreateEvent("First one", Image(20, 10));
    CHECK(ann.RunUntil([&] { return clubs.joinedClub->club_event.has_value(); }));
    CHECK(!clubs.joinedClub->club_event->imageUrl.empty());
    CHECK(RizidClubManager::chosenEventType == RizidClubEventType::None);

    clubs.SearchClub("dune");
    CHECK(ann.RunUntil([&] { return clubs.availableRizidClubs.size() == 1; }));
    clubs.StopSearch();
    clubs.LeaveClub();
    CHECK(ann.RunUntil([&] { return !clubs.joinedClub && clubs.ownedClub; }));
    clubs.JoinClub("Dune Foxes"); // its owner needs no number
    CHECK(ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
}
