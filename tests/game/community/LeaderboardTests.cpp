/*
 * Opens the boards, competitions, rewards and gifts of the garage and compares what they show with
 * what was put into the services or into a ready answer. Most tests first fill the store, then
 * create AnnsGarage, then send clicks or keys and run the game until the answers have reached the
 * page. Results count for the day or week in which they were won, so several tests move that
 * period or the clock's zone instead of waiting. Requests made with services.Answer change the
 * services without the game's knowledge, which is how friends and other machines take part.
 */
#include "game/community/boards/Leaderboard.h"

#include "game/backend/gamedata/GameData.h"
#include "game/community/boards/CompetitionBoard.h"
#include "game/community/boards/Competitions.h"
#include "game/community/gifting/GiftingWindow.h"
#include "game/community/gifting/Gifts.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/storage/PlayerProgress.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/economy/Consumables.h"
#include "game/session/GameSession.h"
#include "game/social/chat/ChatMessages.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/Tabs.h"
#include "game/world/paths/DriftPath.h"
#include "platform/base/Colors.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"
#include "tests/support/PressKey.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"
#include "tests/support/Variable.h"

namespace {

/// Ann in her garage.
struct AnnsGarage : StartedGame {
    // The screen gets its size and the player is signed in before the scene is loaded, so that the
    // garage starts with both. The three frames afterwards let it settle before a test looks for
    // its buttons.
    explicit AnnsGarage(const RunningServices& services) : StartedGame("ann", services.Address()) {
        UICamera::screenSize = {1280, 720};
        SignIn();
        Scene::Load("MainmenuGarage");
        game.Run(3);
    }
    // This runs before the base class is destroyed, so the windows are closed while their game
    // still exists.
    ~AnnsGarage() { GuiManager::ClearGui(); }

    void Press(Key key) { PressKey(game, key); }
    // Gives the text of one part of a row, for example of "Rows/1/Value". A row that isn't there
    // yet gives an empty text, so this can be asked again and again while the board is still
    // loading.
    static std::string Shown(const char* row, const char* part) {
        const Object* const shown = Object::Find(Text("Rows/", row, '/', part));
        return shown ? shown->Get<UILabel>()->text : "";
    }
};

// Writes a player's results straight into the store. The experience goes into the total and into
// those of the day, the week and the competition alike, while the cones count for Easy only.
// lastWon is set to the current period, because results of an earlier one would not count for
// today. The name is made long on purpose, to see how the boards cut it.
void HasWon(RunningServices& services, const std::string& id, int experience, int cones) {
    services.store.Change<StoredPlayer>(id, [&](StoredPlayer& player) {
        player.name = id + " with a long name";
        player.country = "ES";
        player.lastWon = Period::Current();
        player.totals.MYXP = player.totals.day_xp = experience;
        player.totals.week_xp = player.totals.competition_xp = experience;
        player.totals.ConeEasyCount = cones;
    });
}

} // namespace

TEST_CASE("players find each other and themselves on all boards") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "bob", 9000, 3);
    HasWon(services, "ann", 8000, 900);
    AnnsGarage ann(services);
    ann.game.Run();
    Object::Find("Pages/Leaderboard")->Send("OnClick");
    REQUIRE(ann.RunUntil([&] { return ann.Shown("1", "Value") == "9,000 XP"; }));
    // Of the 20 characters of "bob with a long name" the board shows the first 15.
    CHECK(ann.Shown("1", "Label") == "bob with a long");
    CHECK(Object::Find("Place/Value")->Get<UILabel>()->text == "#2");
    CHECK(!Object::Find("Rows/1/Join"));

    LeaderBoardView2& boards = *LeaderBoardView2::instance;
    ann.Press(Key::LeftArrow);
    CHECK(boards.LType() == LeaderBoardView2::LeaderboardType::Country);
    for (int i = 0; i < 4; ++i) ann.Press(Key::RightArrow);
    CHECK(boards.LType() == LeaderBoardView2::LeaderboardType::Easy);
    // The order differs from board to board: by experience bob leads with 9000 to 8000, by cones
    // ann with 900 to 3.
    CHECK(ann.Shown("1", "Value") == "900 cones");
    boards.SetLType(LeaderBoardView2::LeaderboardType::Overall);
    ann.Press(Key::LeftArrow);
    CHECK(boards.LType() == LeaderBoardView2::LeaderboardType::Goals);

    boards.SetLType(LeaderBoardView2::LeaderboardType::Overall);
    // One step right and one step left end on the same tab, but now the keys have led there. From
    // it Return enters the list, and one step down reaches row 2, which is ann's own with her
    // 8000.
    ann.Press(Key::RightArrow);
    ann.Press(Key::LeftArrow);
    ann.Press(Key::Return); // leads from the tab to the players
    ann.Press(Key::DownArrow);
    REQUIRE(UICamera::Selected());
    CHECK(UICamera::Selected()->Path().ends_with("Rows/2"));
    ann.Press(Key::Return);
    CHECK(GuiManager::peek_gui()->name == "ProfilePage"); // ann's own
    GuiManager::OnEscape();
    ann.game.Run();
    // The page was covered by the profile in between, so it is asked for anew through instance,
    // and must have kept its tab.
    CHECK(LeaderBoardView2::instance->LType() == LeaderBoardView2::LeaderboardType::Overall); // as she left it

    GuiManager::OnEscape();
    CHECK(!LeaderBoardView2::Visible);
}

TEST_CASE("the boards of another edition say that they load until they are there, or the player has turned back") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "ann", 8000, 0);
    AnnsGarage ann(services);
    Object::Find("Pages/Leaderboard")->Send("OnClick");
    REQUIRE(ann.RunUntil([&] { return ann.Shown("1", "Value") == "8,000 XP"; }));
    LeaderBoardView2& boards = *LeaderBoardView2::instance;
    boards.SetLType(LeaderBoardView2::LeaderboardType::Goals);
    // The text for an empty board has to be there first, or its absence during loading would prove
    // nothing.
    REQUIRE(!boards.empty->text.empty()); // nobody stands there
    const auto isLoading = [] { return Object::Find("Progress") != nullptr; };

    boards.editions->SetIndex(1);
    CHECK(isLoading());
    CHECK(boards.empty->text.empty());
    // She turns back before the other edition has arrived. One frame later the sign for loading
    // must be gone, without waiting for an answer that is no longer wanted.
    boards.editions->SetIndex(0);
    ann.game.Run();
    CHECK(!isLoading());
}

TEST_CASE("who stays up past midnight has won nothing yet in the new day") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "ann", 8000, 0);
    AnnsGarage ann(services);
    // The game keeps totals of its own beside those of the services. They are set to the same 8000
    // so that both agree before the day changes.
    GameData::Current().MYXP = GameData::Current().day_xp = 8000;
    // Reads the labels without asking whether they exist, so it may be used only once the page has
    // been opened.
    const auto isShown = [](const char* place, const char* value) {
        return Object::Find("Place/Value")->Get<UILabel>()->text == place &&
               Object::Find("Own/Value")->Get<UILabel>()->text == value;
    };
    Object::Find("Pages/Leaderboard")->Send("OnClick");
    REQUIRE(ann.RunUntil([&] { return isShown("#1", "8,000 XP"); }));
    // Setting her last win back by a day has the same effect as midnight passing. Her 8000 then
    // belong to yesterday: for today she has no place and 0 XP.
    services.store.Change<StoredPlayer>("ann", [](StoredPlayer& player) { --player.lastWon.day; });
    CHECK(ann.RunUntil([&] { return isShown("-", "0 XP"); }));
    // One collected item is worth 10 here. Her own value follows at once, from 0 to 10 for the day
    // and from 8,000 to 8,010 overall, while the place stays as the services last gave it.
    GameData::ItemCollectedAt({}, GameData::Item::Experience);
    LeaderBoardView2::instance->SetLType(LeaderBoardView2::LeaderboardType::Daily);
    CHECK(isShown("-", "10 XP"));
    LeaderBoardView2::instance->SetLType(LeaderBoardView2::LeaderboardType::Overall);
    CHECK(isShown("#1", "8,010 XP"));
}

TEST_CASE("who comes back to a game that was left open overnight has only today's experience for today") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "ann", 80, 0);
    {
        // In TZ the sign is turned round: "West+12" lies 12 hours behind UTC and "East-12" 12
        // hours ahead. The change is therefore exactly one day at any hour: 18:00 UTC on the 5th
        // is 06:00 on the 5th in the first zone and 06:00 on the 6th in the second. The C library
        // takes a new TZ over for certain when tzset is called.
        const Variable west("TZ", "West+12");
        tzset();
        AnnsGarage ann(services);
        GameData::Current().day_xp = 8000;    // yesterday's
        const Variable east("TZ", "East-12"); // always a day later
        tzset();
        ann.Press(Key::A);
        // The store holds 80 for her and the game 8000, so this can't be true at the start; it
        // becomes true once the two have been brought together.
        const auto isToday = [&](int won) { return won == services.store.Find<StoredPlayer>("ann").totals.day_xp; };
        CHECK(ann.RunUntil([&] { return isToday(GameData::Current().day_xp); }));
    }
    // The block has ended and both variables with it, so TZ has its old value again. Without this
    // call the library could go on with the eastern zone in later tests.
    tzset();
}

TEST_CASE("the best by cones stand beside a trial's result, for each difficulty") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "bob", 9000, 3);
    HasWon(services, "ann", 8000, 900);
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    // The session with its mode and difficulty must be there before the result is spawned, because
    // the board beside it opens with the difficulty that was played.
    GameSession& session = Object::Create("MAIN").Add<GameSession>();
    session.gameMode = GameSession::TimetrialMode;
    session.choice.gameDifficulty = "Easy";
    const Object& board = *Object::Spawn("world/GameOver")->FindChild("TenBest");
    const auto shows = [&](const char* row, const char* name, const char* cones) {
        const Object& shown = *board.FindChild(row);
        return shown.IsActive() && shown.FindChild("Label")->Get<UILabel>()->text.starts_with(Sentence(name)) &&
               shown.FindChild("Value")->Get<UILabel>()->text == cones;
    };
    CHECK(ann.RunUntil([&] { return shows("1", "1  ann with", "900"); }));
    board.FindChild("Difficulties")->Get<TabButtonsGroup>()->SetIndex(2); // where neither has one
    CHECK(shows("1", "1  Layla", "130"));
    ann.ExpectErrors(); // of the summary: nobody has driven
}

TEST_CASE("what a player has won waits for him in the garage, and he gets it once") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "ann", 1, 0);
    const std::vector<std::string> prizes = {"windracer", "nos_40"};
    // Two rewards with the same two prizes, told apart by their times. After the first claim the
    // car is hers, which changes what the second has to offer.
    for (const char* const time : {"one", "two"})
        GiveReward("ann", time, {.Type = "Score", .Message = "6,000 XP", .Rewards = prizes}, services.services);
    AnnsGarage ann(services);
    // Waits for the window, takes the first thing that it offers and confirms. The first time this
    // is the car; the second time the car is left out, so the same click gets the 40 of "nos_40".
    const auto claimFirst = [&] {
        REQUIRE(ann.RunUntil([] { return GuiManager::peek_gui("claim_reward"); }));
        ann.game.Run(2);
        Object::Find("Things/1")->Send("OnClick");
        ann.game.Run();
        GuiManager::peek_gui("claim_reward")->guiObj->Send("OnYes");
    };
    REQUIRE(ann.RunUntil([] { return GuiManager::peek_gui("claim_reward"); }));
    CHECK(!RewardsChecker::IHaveCar("windracer"));
    claimFirst();
    REQUIRE(ann.RunUntil([] { return RewardsChecker::IHaveCar("windracer"); }));
    const int before = Consumables::Nos.Left();
    claimFirst(); // the same car again would bring her nothing
    CHECK(ann.RunUntil([&] { return Consumables::Nos.Left() == before + 40; }));
    ann.game.Run();
    CHECK(!GuiManager::peek_gui("claim_reward"));
    CHECK(RewardsChecker::instance->Rewards.empty());
    CHECK(InstantiateCars::Selected()->name == "WindRacer"); // now she sees it
}

TEST_CASE("who closes the screen before the servers have answered gets what he has chosen") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "ann", 1, 0);
    GiveReward("ann", "one", {.Type = "Score", .Message = "1,000 XP", .Rewards = {"nos_7"}}, services.services);
    AnnsGarage ann(services);
    REQUIRE(ann.RunUntil([] { return GuiManager::peek_gui("claim_reward"); }));
    ann.game.Run(2);
    const int before = Consumables::Nos.Left();
    Object::Find("Things/1")->Send("OnClick");
    GuiManager::peek_gui("claim_reward")->guiObj->Send("OnYes");
    // The window goes before the game has run again, so the answer finds nobody who waits for it
    // there. The 7 of "nos_7" must still be added.
    GuiManager::ClearGui();
    CHECK(ann.RunUntil([&] { return Consumables::Nos.Left() == before + 7; }));
}

TEST_CASE("a competition that is over shows who has won, and the running one what can be won") {
    const NewMachine machine;
    RunningServices services;
    HasWon(services, "bob", 9000, 0);
    // HasWon counts for the current week, so bob's result is moved into the one before. That makes
    // him the winner of the finished competition, while ann's 10 stay in the running one.
    services.store.Change<StoredPlayer>("bob", [](StoredPlayer& player) { --player.lastWon.week; });
    HasWon(services, "ann", 10, 0);
    // The answer is kept in a static field and may be left over from an earlier test. Emptied, it
    // makes the wait below one for this game's own answer.
    CompetitionManager::lastSuccees.reset();
    AnnsGarage ann(services);
    REQUIRE(ann.RunUntil([] { return CompetitionManager::lastSuccees.has_value(); }));
    Object::Find("Rewards/Competition")->Send("OnClick");
    ann.game.Run();
    CHECK(Object::Find("Prizes"));
    CHECK(!Object::Find("Winners"));
    CHECK(!Object::Find("CompetitionBoard/Next"));
    Object::Find("CompetitionBoard")->Send("PrevButtonClicked");
    REQUIRE(ann.RunUntil([] { return Object::Find("Winners"); }));
    CHECK(!Object::Find("Prizes"));
    CHECK(Object::Find("First/Name")->Get<UILabel>()->text == "bob with a long name");
    CHECK(!Object::Find("Second"));        // nobody else drove
    // When the profile is taken away again, the board must come back with the finished competition
    // that was open, not with the running one with which it starts.
    GuiManager::PushGui("FriendsProfile"); // covers it
    GuiManager::Pop();
    ann.game.Run();
    CHECK(Object::Find("Winners"));
}

TEST_CASE("who isn't signed in sees how long the competition takes, too") {
    const NewMachine machine;
    const RunningServices services;
    CompetitionManager::lastSuccees.reset();
    // There is no SignIn in this test, yet the answer about the competition has to arrive once the
    // garage is loaded.
    StartedGame guest("ann", services.Address());
    GVariable::reply.Variables.emplace(); // they have answered
    Scene::Load("MainmenuGarage");
    CHECK(guest.RunUntil([] { return CompetitionManager::lastSuccees.has_value(); }));
    guest.ExpectErrors();
}

TEST_CASE("who has won a competition together gets the same medal") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    CompetitionReply finished;
    // A place is one more than the number of those with a better result: bob and cem with 20 are
    // both first, and dan with 10 is third. So gold is given twice, silver not at all, and dan
    // gets bronze.
    finished.Top = {{"bob", 20, "bob", ""}, {"cem", 20, "cem", ""}, {"dan", 10, "dan", ""}};
    CompetitionBoard::Open(finished);
    ann.game.Run();
    const auto medal = [](const char* row) { return Object::Find(Text(row, "/Medal"))->Get<UITexture>()->color; };
    CHECK(medal("First") == ColorNamed("gold"));
    CHECK(medal("Second") == ColorNamed("gold"));
    CHECK(medal("Third") == ColorNamed("bronze"));
}

TEST_CASE("who has signed out still reads his place in the competition") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    // Only the id is set, without signing in. It is enough to find her as the second entry of the
    // answer, with her 10 points.
    ConfigFile::SetUserId("ann");
    CompetitionReply running;
    running.Top = {{"bob", 20, "bob", ""}, {"ann", 10, "ann", ""}};
    CompetitionBoard::Open(running);
    ann.game.Run();
    CHECK(Object::Find("Place/Value")->Get<UILabel>()->text == "#2");
    CHECK(Object::Find("Own/Value")->Get<UILabel>()->text == "10 XP");
}

TEST_CASE(
    "a car to give away is faint from when it is given until it comes back, also one that the giver can't drive") {
    const NewMachine machine;
    RunningServices services;
    services.Answer("/TolvaneStore/get_inventory.jsp", "bob", {});
    AnnsGarage ann(services);
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    // Takes the position of a card in the list, not the id of a car. It also checks that the
    // card's car is one that ann can't drive, since such a car must show just as clearly whether
    // it can be given.
    const auto isBright = [](std::size_t car) {
        const CarButton& card = *GiftingWindow::instance->carList->object.Children()[car]->Get<CarButton>();
        CHECK(card.getCarInfo()->IsLocked());
        return card.icon->color.a == 1;
    };
    gifts.SendGift({.productID = "skyemir", .to = "bob"});
    REQUIRE(ann.RunUntil([&] { return gifts.IsGiftPending("bob"); }));
    GiftingWindow::Show();
    ann.game.Run(5);
    CHECK(isBright(0));
    CHECK(!isBright(1));
    GiftingWindow::instance->AskToSend(Friend("bob", "Bob"));
    CHECK_FALSE(Object::Find("Messages/GiftSendConfirmation")); // before he has answered
    GuiManager::ClearGui();
    // Bob's reply sends the car back. The game isn't told of it, so the window, opened once more,
    // has to learn it from the services before the card becomes bright.
    services.Answer("/TolvaneStore/gift_response.jsp", "bob", {{"giftID", "1"}, {"status", "2"}});
    GiftingWindow::Show();
    CHECK(ann.RunUntil([&] { return isBright(1); }));

    GiftingWindow::instance->LogButton->OnClick();
    ann.game.Run(20);
    GiftingPage::OnSend.Raise();                           // the answer comes late
    CHECK(!GiftingWindow::instance->carsPage->IsActive()); // they would lie over the log
}

TEST_CASE("who tries to give a car that he has given on another machine sees that it is gone") {
    const NewMachine machine;
    RunningServices services;
    for (const char* const friendId : {"bob", "cat"}) services.Answer("/TolvaneStore/get_inventory.jsp", friendId, {});
    AnnsGarage ann(services);
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    // Her items must have been loaded before the gift from the other machine. The game then still
    // believes that she has the car, which is the case to be tried; loaded later, they would
    // already show that it is gone.
    REQUIRE(ann.RunUntil([&] { return !gifts.MyItems.empty(); }));
    services.Answer("/TolvaneStore/gift_send.jsp", "ann", {{"productID", "windracer"}, {"to", "bob"}});
    CHECK(gifts.MyItems[0].quantity == 1);
    gifts.SendGift({.productID = "windracer", .to = "cat"});
    // The gift to cat is refused, and the refusal must also correct what the game believes: none
    // of this car is left, and the one who has been asked is bob.
    CHECK(ann.RunUntil([&] { return gifts.MyItems[0].quantity == 0 && gifts.IsGiftPending("bob"); }));
}

TEST_CASE("a car to give away tells of itself, also while another one is held back") {
    const NewMachine machine;
    RunningServices services;
    AnnsGarage ann(services);
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    REQUIRE(ann.RunUntil([&] { return !gifts.MyItems.empty(); }));
    gifts.MyItems[1].quantity = 0;
    // Without its car in the garage the first item gets no card, so the second item moves up to
    // card 0. From here on the positions of cards and items differ by one, and a lock chosen by
    // the wrong position would appear on the wrong card.
    InstantiateCars::Find(gifts.MyItems[0].produdctID)->object.DestroyNow();
    GiftingWindow::Show();
    GiftingPage::OnReceiveItems.Raise();
    const auto& cards = GiftingWindow::instance->carList->object.Children();
    CHECK(cards[0]->Get<CarButton>()->CarId == gifts.MyItems[1].produdctID);
    CHECK(cards[0]->FindChild("Lock")->IsActiveItself());
    CHECK_FALSE(cards[1]->FindChild("Lock")->IsActiveItself());
}

TEST_CASE("a car that a friend has given doesn't close the page that the player has opened since he accepted it") {
    const NewMachine machine;
    RunningServices services;
    AnnsGarage ann(services);
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    REQUIRE(ann.RunUntil([&] { return !gifts.MyItems.empty(); }));
    services.Answer("/TolvaneStore/gift_send.jsp", "bob", {{"productID", "skyemir"}, {"to", "ann"}});
    GiftingWindow::Show();
    REQUIRE(ann.RunUntil([&] { return gifts.totalPendingGiftsCount() == 1; }));
    gifts.ClaimGift(gifts.ReceiveItems[0], GiftStatus::STATUS_ACCEPTED);
    // The profile takes the place of the gifts before the answer to the claim has come. The answer
    // has to unlock the car and name it, but leave this page open.
    GuiManager::SetGui("ProfilePage");
    CHECK(ann.RunUntil([] { return !InstantiateCars::Find("skyemir")->IsLocked(); }));
    CHECK(GuiManager::peek_gui("ProfilePage"));
    CHECK(Dialogs::lastLabel); // which car it is
}

TEST_CASE("of two friends who give the same car, only one has given it away, however quickly both are accepted") {
    const NewMachine machine;
    RunningServices services;
    AnnsGarage ann(services);
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    REQUIRE(ann.RunUntil([&] { return !gifts.MyItems.empty(); }));
    for (const char* giver : {"bob", "cat"})
        services.Answer("/TolvaneStore/gift_send.jsp", giver, {{"productID", "skyemir"}, {"to", "ann"}});
    gifts.GetGiftingCars();
    REQUIRE(ann.RunUntil([&] { return gifts.totalPendingGiftsCount() == 2; }));
    // A copy, because the answers to the claims change the list in the manager while the loop and
    // the later claim still need the gifts as they were received.
    const std::vector<GiftRequest> received = gifts.ReceiveItems;
    for (const GiftRequest& gift : received) gifts.ClaimGift(gift, GiftStatus::STATUS_ACCEPTED);
    REQUIRE(ann.RunUntil([&] { return gifts.totalPendingGiftsCount() < 2; }));
    // The second gift is claimed once more after at least one answer has come, in case its first
    // claim was held back. However it went, she accepts one car and the other gift ends as
    // STATUS_OWNED, which leaves that car with its giver.
    gifts.ClaimGift(received[1], GiftStatus::STATUS_ACCEPTED);
    REQUIRE(ann.RunUntil([&] { return gifts.totalPendingGiftsCount() == 0; }));
    CHECK(gifts.ReceiveItems[0].status == GiftStatus::STATUS_ACCEPTED);
    CHECK(gifts.ReceiveItems[1].status == GiftStatus::STATUS_OWNED);
}

TEST_CASE("the best results stand in order, as far as the filters let them through") {
    const TestFolder data;
    TestScreen screen;
    // The names are put together from place, mode and level, and the filters of the page go by
    // these parts. The result of a drift path is kept separately through PathProgress but must
    // appear in the same list.
    PlayerProgress::SetScoreForLevel("ParkingRizid_Cone Mode Easy", 12);
    PlayerProgress::SetScoreForLevel("SkiVarnoRizid_Cone Mode Hard", 1);
    PlayerProgress::SetScoreForLevel("track1_Race Easy", 58225);
    PathProgress::Keep(DriftPaths::All()[0], 61);
    const Object& page = *Object::Spawn("best_results");
    // Runs a few frames so that the page can follow the filters, then joins the values from top to
    // bottom. Rows that aren't needed stay in the list and are merely switched off, so they have
    // to be passed over.
    const auto shown = [&] {
        screen.game.Run(3);
        std::string all;
        for (const Object* row : page.FindChild("List/Content/Rows")->Children())
            if (row->IsActiveItself()) all += row->FindChild("Value")->Get<UILabel>()->text + "; ";
        return all;
    };
    const auto press = [&](const char* filter, int times) {
        for (int i = 0; i < times; ++i) page.FindChild(filter)->Send("OnClick");
    };
    // The order goes by the bare number, whatever its unit: 58225, 61, 12, 1. A single cone is
    // written without the plural.
    CHECK(shown() == "58,225 points; 61 points; 12 cones; 1 cone; ");
    press("Mode", 1);
    CHECK(shown() == "12 cones; 1 cone; ");
    press("Level", 3);
    CHECK(shown() == "1 cone; ");
    press("Place", 2);
    CHECK(shown() == "");
    CHECK(page.FindChild("Empty")->IsActive());
    // The filters go on from where they stood, so the clicks add up: 2 + 9 = 11 for Place, 3 + 1 =
    // 4 for Level and 1 + 3 = 4 for Mode. With these choices the drift path's 61 points are the
    // one result that passes all three.
    press("Place", 9);
    press("Level", 1);
    press("Mode", 3);
    CHECK(shown() == "61 points; ");
}
