/*
 * Follows rewards from the servers' answer to the player's stock: how they are grouped, when the
 * screen that offers them may open, and how a claim survives lost answers, other pages and a
 * change of player. Most cases build a RewardsChecker with AddChecker, fill its Rewards by hand or
 * through a TestServer, and run frames until the claim_reward screen or the stock shows the
 * result. An open claim is stored with the player's preferences and not in the screen, so
 * RewardClaimGui::Claim can finish it later without one.
 */
#include "game/community/rewards/DailyRewards.h"

#include "game/community/clubs/ClubManager.h"
#include "game/community/rewards/RewardClaim.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/InFront.h"
#include "game/ui/screens/Manager.h"
#include "platform/base/Calendar.h"
#include "platform/input/Input.h"
#include "platform/ui/UICamera.h"
#include "tests/support/PressKey.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"
#include "tests/support/Variable.h"

/// As garages have one.
static RewardsChecker& AddChecker() {
    // The button is set before a frame runs, since no garage is loaded here that would bring one.
    // The reference is good as long as the object lives, so a case that destroys it needs a new
    // one.
    RewardsChecker& checker = Object::Create("Rewards").Add<RewardsChecker>();
    checker.checkRewardsButton = Object::Create("Collect");
    return checker;
}

static Reward Won(int id, const char* type, std::vector<std::string> products) {
    return {.Type = type, .ID = id, .Rewards = std::move(products)};
}

TEST_CASE("small things that a club has won come as one of each kind") {
    // Seven rewards become six groups. The single portions of nos from club rewards 2 and 3 are
    // joined, 5 + 3 = 8, and the smoke of reward 4 is a group of 2. Three stay by themselves with
    // count 0: reward 5 offers a choice, 6 isn't a club's, and the amount of 7 can't be read.
    // Reward 1 is empty and goes last.
    const auto groups =
        GroupRewards({Won(1, "ClubOwn", {}), Won(2, "ClubMemberDaily", {"nos_5"}), Won(3, "ClubEvent", {"QRN_nos_3"}),
                      Won(4, "ClubMemberXP", {"smoke_2"}), Won(5, "ClubOwn", {"nos_5", "windracer"}),
                      Won(6, "Daily", {"nos_5"}), Won(7, "ClubOwn", {"nos_many"})});
    REQUIRE(groups.size() == 6);
    CHECK(groups[0].GetIdsArray() == std::vector{2, 3});
    CHECK(groups[0].GetProducts() == std::vector<std::string>{"nos_5", "QRN_nos_3"});
    CHECK(groups[0].count == 8);
    CHECK(groups[1].count == 2);
    for (std::size_t i = 2; i < 6; ++i) CHECK(groups[i].count == 0);
    CHECK(groups[5].GetIdsArray() == std::vector{1}); // there is nothing to choose, so it holds nothing up
}

TEST_CASE("a product says what it is and how much") {
    // Gives 0 both for a product that is no portion and for a portion of something else. The kinds
    // are compared by address, so each of the Consumables has to be one shared object.
    const auto count = [](const char* product, const Consumable& of) {
        const auto portion = PortionOf(product);
        return portion && portion->what == &of ? portion->count : 0;
    };
    // Neither capitals nor the QRN_ in front may change what a product is.
    CHECK(count("NOS_20", Consumables::Nos) == 20);
    CHECK(count("QRN_smoke_3", Consumables::Smoke) == 3);
    CHECK(count("effect_1", Consumables::Effect) == 1);
    for (const char* none : {"windracer", "nos", "nos_", "nos_-4", "nos_x", ""}) CHECK(!PortionOf(none));
}

TEST_CASE("whoever leaves before he hears that a reward is his gets it in the next garage, once") {
    const NewMachine machine;
    std::atomic<const char*> answer = nullptr; // it is lost
    std::atomic<int> asked = 0;
    // The handler alone uses this, so it needs no atomic. It keeps the first request from its
    // once= on, and each later try has to match that; a new number would look like a new wish and
    // could be paid twice.
    std::string once; // by which the services know that it's the same wish
    const TestServer server([&](const std::string& request) {
        if (request.find("claim_reward") == request.npos) return TestServer::Page("{}");
        const std::string number = request.substr(request.find("once="));
        if (asked++ == 0) once = number;
        CHECK(number == once);
        // Read once, so that the test can't change the answer between the check for null and its
        // use.
        const char* const page = answer;
        return page ? TestServer::Page(page) : "";
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker* checker = nullptr;
    const auto enterGarage = [&] {
        if (checker) checker->object.DestroyNow();
        checker = &AddChecker();
    };
    enterGarage();
    checker->Rewards = GroupRewards({Won(1, "ClubOwn", {"nos_5"}), Won(2, "ClubEvent", {"nos_3"})});
    checker->ShowClaim();
    // The screen needs frames to open and lay out its cards before one of them can be clicked.
    ann.game.Run(2);
    RewardClaimGui& screen = *Object::FindFirst<RewardClaimGui>();
    screen.OnClick(screen.cars->object.Children()[0]->Get<CarButton>());
    screen.OnYes();
    REQUIRE(ann.RunUntil([&] { return asked > 0; }));
    CHECK(Manager::Get().loading->IsActiveItself());
    // Leaving takes the loading sign away, but the claim stays open, as the stock of 20 and the
    // later tries show.
    GuiManager::ClearGui();
    CHECK(!Manager::Get().loading->IsActiveItself());
    enterGarage();
    CHECK(Consumables::Nos.Left() == 20);
    const Ref<RewardClaimGui> none;
    // A page that isn't the services' own, as public networks send, is no answer. This try has to
    // end without paying and without closing the claim.
    answer = "<p>Welcome to our hotel's network!</p>";
    const RoutineHandle claiming = checker->StartRoutine(RewardClaimGui::Claim(none));
    REQUIRE(ann.RunUntil([&] { return !claiming.IsRunning(); }));
    answer = R"({"Error":""})";
    // Both routines are running when the good answer comes, and the portion may be added once: 20
    // + 8 = 28, not 36. The 50 frames afterwards give the slower one time to do it wrongly.
    for (int game = 0; game < 2; ++game) checker->StartRoutine(RewardClaimGui::Claim(none)); // both hear it
    CHECK(ann.RunUntil([] { return !RewardClaimGui::IsClaiming(); }));
    ann.game.Run(50);
    CHECK(Consumables::Nos.Left() == 28);
    ann.ExpectErrors();
}

TEST_CASE("a reward that another game of the same player has collected brings nothing, and the next one comes") {
    const NewMachine machine;
    const TestServer server([](const std::string& request) {
        // The IDs travel as a percent-encoded JSON array, so this finds the claim for reward 1
        // alone.
        const bool isFirst = request.find("%5B1%5D") != request.npos; // [1]
        return TestServer::Page(isFirst ? R"({"Error":"it is claimed already"})" : R"({"Error":""})");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    checker.Rewards = GroupRewards({Won(1, "Daily", {"nos_5"}), Won(2, "Weekly", {"smoke_3"})});
    checker.ShowClaim();
    // The refused reward leaves the list like the paid one, so the sizes go 1, 0. Nos stays at 20,
    // while smoke goes from 20 to 23.
    for (const std::size_t left : {1u, 0u}) {
        ann.game.Run(2);
        const auto screens = Object::FindAll<RewardClaimGui>();
        // Exactly one screen: the one before must be gone when the next reward opens.
        REQUIRE(screens.size() == 1);
        screens[0]->OnClick(screens[0]->cars->object.Children()[0]->Get<CarButton>());
        screens[0]->OnYes();
        CHECK(ann.RunUntil([&] { return checker.Rewards.size() == left; }));
    }
    CHECK(Consumables::Nos.Left() == 20);
    CHECK(Consumables::Smoke.Left() == 23);
}

TEST_CASE("Return and a gamepad's A show where the keys are among rewards, also when a button behind them led there") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    RewardsChecker& checker = AddChecker();
    checker.Rewards = GroupRewards({Won(1, "Daily", {"nos_5"})});
    for (const Key key : {Key::Return, Key::JoystickButton0}) {
        // The selection starts on the button behind the rewards. If it stayed there, the key would
        // press that button again instead of leading to the first card.
        UICamera::SelectByKey(*checker.checkRewardsButton);
        checker.ShowClaim();
        ann.game.Run();
        Input::Handle({.kind = InputEvent::Kind::KeyDown, .key = key});
        ann.game.Run();
        CHECK(UICamera::Selected() == Object::FindFirst<PrizeCards>()->object.Children()[0]);
        GuiManager::ClearGui();
    }
}

TEST_CASE("a car that is held back leaves no gap among the things to win") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    RewardsChecker& checker = AddChecker();
    checker.Rewards = GroupRewards({Won(1, "Weekly", {"nobodys", "nos_5"})});
    checker.ShowClaim();
    ann.game.Run();
    const auto& cards = Object::FindFirst<PrizeCards>()->object.Children();
    // The first card goes to the first product that may be shown, not to the first in the list, so
    // nos_5 stands at offset 0 and the second card stays off.
    CHECK(cards[0]->Get<CarButton>()->CarId == "nos_5");
    CHECK(cards[0]->Get<UIArea>()->offset.x == 0);
    CHECK_FALSE(cards[1]->IsActive());
}

TEST_CASE("a reward that offers only a car that is held back doesn't keep the others from the player") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    RewardsChecker& checker = AddChecker();
    // Nothing of reward 1 can be shown. Were it opened all the same, there would be no card to
    // choose and reward 2 could never follow.
    checker.Rewards = GroupRewards({Won(1, "Weekly", {"nobodys"}), Won(2, "Daily", {"nos_5"})});
    checker.ShowClaim();
    ann.game.Run();
    const Object& first = *Object::FindFirst<PrizeCards>()->object.Children()[0];
    CHECK(first.IsActive());
    CHECK(first.Get<CarButton>()->CarId == "nos_5");
}

TEST_CASE("a car that another edition's servers offer is shown, too") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Object::Spawn("garage/Cars");
    PrizeCards& cards = *Object::Spawn("claim_reward")->GetInChildren<PrizeCards>();
    cards.Show({"QRN_windracer"});
    // The QRN_ must not get into the picture's path, or no picture would be found.
    const Object& card = *cards.object.Children()[0];
    CHECK(card.IsActiveItself());
    CHECK(card.Get<CarButton>()->icon->picture == "cars/WindRacer");
}

TEST_CASE("the cars for thirty days are shown in a level too") {
    const NewMachine machine;
    const TestServer server([](const std::string&) {
        return TestServer::Page(R"({"Error":"","Rewards":["landcruiser","skyemir","windracer"]})");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    // Of the three cars skyemir is hidden and landcruiser is hers already, so the first card has
    // to be windracer, the last in the answer.
    hiddenCars = "skyemir";
    GuiManager::SetGui("ProfileCarsGui");
    const auto card = [] { return Object::FindFirst<PrizeCards>()->object.Children()[0]; };
    REQUIRE(ann.RunUntil([&] { return card()->IsActive(); })); // one of the others is his
    CHECK(card()->FindChild("Name")->Get<UILabel>()->text == "Wind Racer");
    CHECK(card()->Get<CarButton>()->icon->picture == "cars/WindRacer");
    CHECK(!Object::FindFirst<BuyCarButton>()); // the garage is far
}

TEST_CASE("who asks for his rewards sees that he waits; if he can't be told of them he may ask again") {
    const NewMachine machine;
    const TestServer server([](const std::string&) { return std::string(); });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    ann.game.Run();
    checker.CheckMyRewards();
    // The button is hidden while the question is open, so that it can't be asked twice, and comes
    // back with the failure. Without that the player couldn't try again.
    CHECK_FALSE(checker.checkRewardsButton->IsActive());
    CHECK(Manager::Get().loading->IsActive());
    CHECK(ann.RunUntil([&] { return checker.checkRewardsButton->IsActive(); }));
    CHECK_FALSE(Manager::Get().loading->IsActive());
    ann.ExpectErrors();
}

static std::string AnswerWithReward(const std::string& request) {
    // The reward is given at each asking; everything else gets an empty object, which counts as an
    // answer without content.
    const bool areWanted = request.find("get_rewards") != request.npos;
    return TestServer::Page(areWanted ? R"({"WinRewards":[{"ID":1,"Type":"Daily","Rewards":["nos_5"]}]})" : "{}");
}

TEST_CASE("rewards that come late wait until the page is closed that the player has opened meanwhile") {
    const NewMachine machine;
    const TestServer server(AnswerWithReward);
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    ann.game.Run();
    Object::Create("Hints").Add<InFront>(); // which he needn't read first
    checker.CheckMyRewards();
    // The page opens after the question was asked and before its answer can be taken in. The
    // reward must then wait in Rewards and open by itself once the page is cleared.
    GuiManager::SetGui(&Object::Create("page"));
    REQUIRE(ann.RunUntil([&] { return !checker.Rewards.empty(); }));
    ann.game.Run(3);
    CHECK(GuiManager::peek_gui("page"));
    GuiManager::ClearGui();
    CHECK(ann.RunUntil([] { return GuiManager::peek_gui("claim_reward"); }));
}

TEST_CASE("no reward opens behind the shutter while a level or replay comes") {
    const NewMachine machine;
    const TestServer server(AnswerWithReward);
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    ann.game.Run();
    GuiManager::SetGui(&Object::Create("replays"));
    checker.CheckMyRewards();
    REQUIRE(ann.RunUntil([&] { return !checker.Rewards.empty(); }));
    // The load begins before the page is cleared, so the garage is never uncovered without a level
    // on its way. The page before that kept the reward from opening at once.
    ProgressLoadingLevel::loadLevel("Dialogs");
    GuiManager::ClearGui();
    ann.game.Run(3);
    CHECK_FALSE(GuiManager::peek_gui("claim_reward"));
}

TEST_CASE("rewards never come between a player and the button to which he moves the pointer") {
    const NewMachine machine;
    const TestServer server(AnswerWithReward);
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    float x = 0;
    // Each call moves one unit further, so every event is a real movement.
    const auto move = [&] { UICamera::Handle({.kind = InputEvent::Kind::PointerMove, .position = {++x, 200}}); };
    // The pointer moves during the wait, too. If it rested there, the reward could open before the
    // 100 frames below begin.
    REQUIRE(ann.RunUntil([&] {
        move();
        return !checker.Rewards.empty();
    }));
    for (int i = 0; i < 100; ++i) {
        move();
        ann.game.Run();
    }
    CHECK_FALSE(GuiManager::peek_gui("claim_reward"));
    CHECK(ann.RunUntil([] { return GuiManager::peek_gui("claim_reward"); }));
}

TEST_CASE("who signs in is offered his own rewards, not those of the player before") {
    const NewMachine machine;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        asked += request.find("get_daily_xp") != request.npos;
        return TestServer::Page("{}");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RewardsChecker& checker = AddChecker();
    REQUIRE(ann.RunUntil([&] { return asked == 1; }));
    checker.Rewards = GroupRewards({Won(1, "Daily", {"nos_5"})});
    checker.checkRewardsButton->SetActive(true);
    // A Stored is just a key: assigning to it writes the preference of the current profile and
    // leaves the object alone, which is why it can be constexpr.
    constexpr Stored<std::string> helmet{"driver_helmet_texture"}, claim{"OpenClaim"};
    claim = ToJson(Questions::ClaimRewards{.competitionIDs = {2}, .products = {"goldhelmet"}});
    checker.StartRoutine(RewardClaimGui::Claim()); // the answer comes when she has gone
    const std::string annsProfile = PlayerPrefsWrapper::GetCurrentProfile();
    // Ann's claim is still on its way when the profile changes. Its answer must not put her helmet
    // into ben's preferences, and back in her profile the claim has to be open still, so that she
    // gets it later.
    PlayerPrefsWrapper::SelectProfile("ben");
    checker.object.Send("OnUserDataChanged");
    CHECK(checker.Rewards.empty());
    CHECK_FALSE(checker.checkRewardsButton->IsActive());
    CHECK(ann.RunUntil([&] { return asked == 2; }));
    ann.game.Run(50);
    CHECK(helmet.Get().empty());
    PlayerPrefsWrapper::SelectProfile(annsProfile);
    CHECK(RewardClaimGui::IsClaiming());
}

TEST_CASE("who is in his garage when his club's event ends is offered his prize there") {
    const NewMachine machine;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        const bool areWanted = request.find("get_rewards") != request.npos;
        // && stops at other questions, so asked counts those for rewards alone. The first finds
        // nothing, and later ones find the prize.
        return areWanted && asked++ == 0 ? TestServer::Page("{}") : AnswerWithReward(request);
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    RewardsChecker& checker = AddChecker();
    REQUIRE(ann.RunUntil([&] { return asked == 1; }));
    RizidClubInfo falcons;
    // The event ends 100 milliseconds from now, after the garage has asked in vain. Nobody presses
    // anything, so the checker must ask again by itself when the end has passed.
    falcons.club_event = RizidClubEvent{.end = Text(Calendar::Milliseconds() + 100)};
    clubs.joinedClub = std::make_shared<const RizidClubInfo>(falcons);
    CHECK(ann.RunUntil([&] { return !checker.Rewards.empty(); }));
}

TEST_CASE("who comes back to a game that was left open overnight begins his new day there") {
    const NewMachine machine;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        asked += request.find("get_daily_xp") != request.npos;
        return TestServer::Page("{}");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    AddChecker();
    {
        // In TZ a plus means west of Greenwich, so this is UTC-12 and the next one UTC+12. They
        // lie 24 hours apart: at 15:00 UTC on the 5th it is 03:00 on the 5th here and 03:00 on the
        // 6th there. The C library keeps the zone that it has read, so each change needs tzset.
        const Variable west("TZ", "West+12");
        tzset();
        REQUIRE(ann.RunUntil([&] { return asked == 1; }));
        PressKey(ann.game, Key::A);
        CHECK(asked == 1);
    }
    {
        const Variable east("TZ", "East-12"); // always a day later
        tzset();
        ann.game.Run(100);
        CHECK(asked == 1); // nobody is there
        PressKey(ann.game, Key::A);
        CHECK(ann.RunUntil([&] { return asked == 2; }));
    }
    tzset();
}

TEST_CASE("what a daily visit brings is told for a while, whatever page covers it meanwhile") {
    const NewMachine machine;
    TestGame game;
    Object& row = Object::Create("Rewards");
    Object& panel = Object::Create("Today", &row);
    panel.SetActive(false);
    row.SetActive(false);
    DailyXPReward& daily = row.Add<DailyXPReward>();
    daily.panel = panel;
    const GameData& player = GameData::Current();
    DailyXpReply fifty;
    fifty.RewardXP = 50;
    // A covering page switches off the row and with it the panel inside, so the checks ask
    // IsActiveItself, which the row doesn't change. The panel has to last through 350 covered
    // frames and be gone after 350 uncovered ones.
    const auto cover = [&](bool isCovered) {
        row.SetActive(!isCovered);
        game.Run(7 * 50);
    };
    for (const bool wasCovered : {false, true}) {
        row.SetActive(!wasCovered);
        // The total grows to 50 and then 100, and the player's points follow it. Showing the same
        // reply again leaves them at 100: adding its 50 once more would make 150.
        fifty.TotalXP += 50;
        daily.Show(fifty);
        cover(true);
        CHECK(panel.IsActiveItself());
        cover(false);
        CHECK_FALSE(panel.IsActiveItself());
    }
    CHECK(player.MYXP == 100);
    CHECK(player.competition_xp == 0); // which is for driving
    daily.Show(fifty);                 // his last drive's answer came first, and had it
    CHECK(player.MYXP == 100);
}
