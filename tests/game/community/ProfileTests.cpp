/*
 * Plays one player's game frame by frame and checks what she sees of gifts, badges, profile pages,
 * reviews and her avatar. Most cases build AnnAndOthers, ask the services directly for what
 * somebody else does, and then run frames with RunUntil until the game shows the result. Where a
 * case needs late, broken or invented answers, a TestServer with its own handler takes the
 * services' place. Pages are kept behind statics, so the cases that open them with GuiManager or
 * UserInfo::Open clear them at their end.
 */
#include "game/backend/DownloadManager.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/backend/messages/Clubs.h"
#include "game/community/gifting/Gifts.h"
#include "game/community/profile/Badges.h"
#include "game/community/profile/PlayerCard.h"
#include "game/community/profile/Reviews.h"
#include "game/core/text/Translations.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/players/AvatarManager.h"
#include "game/social/players/Players.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/screens/Message.h"
#include "platform/device/Network.h"
#include "services/answers/Answers.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"

#include <future>

namespace {

/// Ann plays here; what others do is asked of the services directly.
struct AnnAndOthers {
    AnnAndOthers() { game.SignIn(); }

    /// Done where the services work.
    template <class Work>
    auto Within(const Work& work) {
        // The future blocks the caller until the loop has run the work, which is why both lambdas
        // may capture by reference. Called from the loop itself this would wait forever.
        std::promise<std::invoke_result_t<Work>> result;
        services.services.loop.Post([&] { result.set_value(work()); });
        return result.get_future().get();
    }

    template <class Reply>
    Reply Ask(const char* path, const std::string& player, Form form) {
        // The token is made from the player's name, so bob and eve can act without a game of their
        // own.
        form.insert({"token", "secret of " + player});
        return FromJson<Reply>(services.Answer(path, player, form)).value();
    }
    bool IsConnected() {
        return Within([&] { return services.services.online.IsConnected("ann"); });
    }

    // The order matters: the game needs the address of services that already run. Destruction goes
    // backwards, so the game ends before the services that it talks to.
    const NewMachine machine;
    RunningServices services;
    StartedGame game{"ann", services.Address()};
};

} // namespace

TEST_CASE("a car that a friend gives arrives, is accepted once, and is counted until then") {
    AnnAndOthers ann;
    Object::Create("Inbox").Add<InboxManager>();
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    // Bob's gift is to arrive over the connection, so he may not send before it stands. The next
    // case covers a gift that was sent too early.
    REQUIRE(ann.game.RunUntil([&] { return ann.IsConnected(); }));
    CHECK(ann.game.RunUntil([&] { return !gifts.MyItems.empty(); }));
    CHECK(gifts.MyItems[0].quantity == 1);
    const auto sent = ann.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "bob",
                                             {{"productID", "windracer"}, {"to", "ann"}, {"fromName", "Bob"}});
    CHECK(sent.error == "");
    REQUIRE(ann.game.RunUntil([&] { return gifts.totalPendingGiftsCount() == 1; }));
    const GiftRequest gift = gifts.ReceiveItems[0];
    CHECK(IsReceived(gift));
    CHECK(!IsSent(gift));
    gifts.Receive(gift); // told twice
    CHECK(gifts.totalPendingGiftsCount() == 1);
    gifts.ClaimGift(gift, GiftStatus::STATUS_ACCEPTED);
    CHECK(ann.game.RunUntil([&] { return gifts.totalPendingGiftsCount() == 0; }));
    // This goes past the game's own list, so it is the services that must refuse a second
    // acceptance.
    const Form again{{"giftID", Text(gift.id)}, {"status", "1"}};
    CHECK(ann.Ask<ResponseGiftReply>("/TolvaneStore/gift_response.jsp", "ann", again).error != "");

    // Two presses before a frame runs, with one car to give: the quantity goes from 1 to 0, and
    // the second press must not take another.
    for (int press = 0; press < 2; ++press) gifts.SendGift({.productID = "windracer", .from = "ann", .to = "bob"});
    CHECK(ann.game.RunUntil([&] { return gifts.IsGiftPending("bob"); }));
    REQUIRE(Dialogs::lastMsg);
    CHECK(Dialogs::lastMsg->Get<Message>()->Captions[0]->text == Translations::Get("Gift Sent successfully"));
    CHECK(gifts.MyItems[0].quantity == 0);
}

TEST_CASE("a gift that was sent while the player wasn't connected waits for him as soon as he is") {
    AnnAndOthers ann;
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    // A filled MyItems shows that the first list is in. Bob sends only after that, so his gift
    // can't have come with it.
    REQUIRE(ann.game.RunUntil([&] { return !gifts.MyItems.empty(); }));
    const Form car{{"productID", "windracer"}, {"to", "ann"}};
    CHECK(ann.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "bob", car).error == "");
    ann.game.game.Run(20);
    CHECK(gifts.totalPendingGiftsCount() == 0);
    Object::Create("Inbox").Add<InboxManager>();
    CHECK(ann.game.RunUntil([&] { return gifts.totalPendingGiftsCount() == 1; }));
}

TEST_CASE("a gift that the player has accepted on another machine no longer waits on this one once he tries") {
    AnnAndOthers ann;
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    REQUIRE(ann.game.RunUntil([&] { return !gifts.MyItems.empty(); }));
    const Form car{{"productID", "windracer"}, {"to", "ann"}};
    CHECK(ann.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "bob", car).error == "");
    gifts.GetGiftingCars();
    REQUIRE(ann.game.RunUntil([&] { return gifts.totalPendingGiftsCount() == 1; }));
    const GiftRequest gift = gifts.ReceiveItems[0];
    const Form accept{{"giftID", Text(gift.id)}, {"status", "1"}};
    CHECK(ann.Ask<ResponseGiftReply>("/TolvaneStore/gift_response.jsp", "ann", accept).error == "");
    // The services refuse this claim, as the gift is accepted already. The game must drop it all
    // the same, or it would wait forever and be refused at each try.
    gifts.ClaimGift(gift, GiftStatus::STATUS_ACCEPTED);
    CHECK(ann.game.RunUntil([&] { return gifts.totalPendingGiftsCount() == 0; }));
}

TEST_CASE("a gift that was just accepted doesn't wait again when an older list comes after that") {
    const NewMachine machine;
    std::atomic<int> lists = 0;
    std::atomic<bool> isAccepting = false;
    TestServer server([&](const std::string& request) {
        if (request.find("gift_response") != request.npos) {
            isAccepting = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(100)); // in which the game asks for the list
            return TestServer::Page("{}");
        }
        if (request.find("get_inventory") == request.npos) return TestServer::Page("", "404 Not Found");
        // Lists one and two say status 0, later ones 1. The first makes the gift appear; the
        // second is the older list, asked for while the acceptance is under way.
        const bool isOlder = ++lists <= 2;
        return TestServer::Page(
            R"({"receiveRequests":[{"id":1,"productID":"skyemir","from":"bob","to":"ann","status":)" +
            std::string(isOlder ? "0" : "1") + "}]}");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    GiftingPage& gifts = Object::Create("Gifts").Add<GiftingPage>();
    REQUIRE(ann.RunUntil([&] { return gifts.totalPendingGiftsCount() == 1; }));
    gifts.ClaimGift(gifts.ReceiveItems[0], GiftStatus::STATUS_ACCEPTED);
    // The handler must be busy with the acceptance before the list is asked for. Asked earlier,
    // the list could be back before the claim had begun.
    REQUIRE(ann.RunUntil([&] { return bool(isAccepting); }));
    gifts.GetGiftingCars();
    int frames = 0;
    // The frames count only from the second list on, because && stops before them. The condition
    // holds at the 101st check after that, which leaves time for the old list to be taken in.
    CHECK(ann.RunUntil([&] { return lists >= 2 && ++frames > 100; }));
    CHECK(gifts.totalPendingGiftsCount() == 0);
}

TEST_CASE("a badge that the player chooses stands beside his name at once") {
    AnnAndOthers ann;
    Players& players = Object::Create("Players").Add<Players>();
    BadgesSystem& badges = Object::Create("Badges").Add<BadgesSystem>();
    CHECK(ann.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}}).error == "");
    ann.Ask<Done>("/Tolvane/update_name.jsp", "ann", {{"name", "Ann"}});
    // The name shows that her record is loaded without a badge, so the badge below can only come
    // from a change to it.
    REQUIRE(ann.game.RunUntil([&] { return !players.LookUp("ann").name.empty(); }));
    CHECK(players.LookUp("ann").badge == "");
    badges.PostPinnedBadge("Club_badge32X32");
    CHECK(ann.game.RunUntil([&] { return players.LookUp("ann").badge == "Club_badge32X32"; }));
}

TEST_CASE("who doesn't wait for his badges isn't shown them when he comes back to his page") {
    AnnAndOthers ann;
    ann.Ask<Done>("/Tolvane/update_name.jsp", "ann", {{"name", "Ann"}});
    Object::Create("Inbox").Add<InboxManager>();
    Object::Create("Badges").Add<BadgesSystem>();
    REQUIRE(ann.game.RunUntil([] { return InboxManager::authenticated(); }));
    const auto open = [&] {
        GuiManager::SetGui("ProfilePage");
        ann.game.game.Run();
        Object::FindFirst<LoadBadgesGui>()->OnClick();
    };
    open();
    // The first round waits and proves that the badges do open. The second leaves right after the
    // click, so its answer finds the page opened anew.
    REQUIRE(ann.game.RunUntil([] { return GuiManager::peek_gui("BadgesGUI"); }));
    open();
    GuiManager::SetGui("ProfilePage");
    int frames = 0;
    CHECK(ann.game.RunUntil([&] { return ++frames > 200; })); // the answer has come
    CHECK(!GuiManager::peek_gui("BadgesGUI"));
    GuiManager::ClearGui();
}

TEST_CASE("who comes back to his own page hasn't visited it again") {
    AnnAndOthers ann;
    for (const char* const player : {"ann", "bob"})
        ann.Ask<Done>("/Tolvane/update_name.jsp", player, {{"name", player}});
    UserInfo::Open("ann", "Ann");
    ann.game.game.Run();
    UserInfo::Open("bob", "Bob"); // covers it
    ann.game.game.Run();
    GuiManager::OnEscape();
    ann.game.game.Run();
    REQUIRE(GuiManager::peek_gui()->name == "ProfilePage");
    GameDataUploader::Upload();
    // Wait for the counter to leave 0 before reading it. A 2 would mean that coming back by Escape
    // counted like opening.
    CHECK(ann.game.RunUntil([] { return GameData::Current().profile_page_visited > 0; }));
    CHECK(GameData::Current().profile_page_visited == 1);
    GuiManager::ClearGui();
}

TEST_CASE("a player's own page says that he is online as soon as he signs in") {
    AnnAndOthers ann;
    ann.Ask<Done>("/Tolvane/update_name.jsp", "ann", {{"name", "Ann"}});
    const UserInfo& page = *Object::Spawn("ProfilePage")->Get<UserInfo>();
    ann.game.game.Run();
    CHECK(!page.isOnline->IsActive()); // the servers haven't answered yet
    CHECK(ann.game.RunUntil([&] { return page.isOnline->IsActive(); }));
    // No frame runs between the callback and the check, so the page has to follow within the
    // callback itself.
    for (const bool isIn : {false, true}) {
        isIn ? Account::SignIn() : Account::SignOut();
        NetworkChecker::SignInCallBack.Raise();
        CHECK(page.isOnline->IsActive() == isIn);
    }
}

TEST_CASE("who opens his own page before the servers know him reads there what they say once they do") {
    AnnAndOthers ann;
    UserInfo::Open("ann", "Ann");
    ann.game.game.Run();
    const UserInfo& page = *Object::FindFirst<UserInfo>();
    // Once the loading sign is gone the question has been answered, so the dash below means that
    // nothing is known and not that nothing has come yet.
    REQUIRE(ann.game.RunUntil([] { return !Manager::Get().loading->IsActiveItself(); }));
    CHECK(ann.game.game.Logged("there is no such player"));
    CHECK(page.joinDate->text == "-");
    // Nobody opens the page again after the upload, so it must fill in the date by itself.
    GameDataUploader::Upload();
    CHECK(ann.game.RunUntil([&] { return page.joinDate->text != "-"; }));
    GuiManager::ClearGui();
}

TEST_CASE("a card tells what the servers know, and nothing where they know nothing") {
    // The second number of game_result is the games won, out of the sum of them all: 3 of 4 is 75
    // %, and 5 of 8 is 62.5, shown as 62 %. An empty list gives 0 % instead of a division by zero.
    // A join_date that is missing or can't be read as a date becomes a dash.
    const struct {
        std::string profile;
        std::string won, games, rating, joined;
    } cases[] = {
        {R"("game_result":[0,3,1,0,0],"rating":4.26)", "75 %", "4", "4.3", "-"},
        {R"("game_result":[0,5,3],"rating":2.5)", "62 %", "8", "2.5", "-"}, // halves go to the even number
        {R"("game_result":[],"join_date":"soon","favourite_area":"Nowhere")", "0 %", "0", "0.0", "-"},
    };
    for (const auto& [profile, won, games, rating, joined] : cases) {
        const NewMachine machine;
        const TestServer server([&](const std::string& request) {
            const bool isProfile = request.find("profile_info.jsp") != request.npos;
            // The case's text goes between name and error, so it has to be bare members without a
            // comma at either end.
            return TestServer::Page(isProfile ? R"({"name":"Bob",)" + profile + R"(,"error":""})" : "{}");
        });
        StartedGame ann("ann", server.Address(""));
        UserInfo& card = *Object::Spawn("FriendsProfile")->Get<UserInfo>();
        card.LoadProfile("bob");
        CHECK(ann.RunUntil([&] { return card.PlayerName->text == "Bob"; }));
        CHECK(card.winloseRatio->text == won);
        CHECK(card.ratedGames->text == games);
        CHECK(card.averageRatings->text == rating);
        CHECK(card.joinDate->text == joined);
        // This load is still unanswered when the card is destroyed. The loading sign must go with
        // the card, or nobody would be left to take it down.
        card.LoadProfile("bob");
        card.object.DestroyNow(); // he didn't want to wait
        ann.game.Run();
        CHECK(!Manager::Get().loading->IsActiveItself());
    }
}

TEST_CASE("a player's favourite car wears on his own page what he has painted it in") {
    const NewMachine machine;
    const TestServer server([](const std::string& request) {
        const bool isProfile = request.find("profile_info.jsp") != request.npos;
        return TestServer::Page(isProfile ? R"({"favourite_car":"JetStallion","error":""})" : "{}");
    });
    StartedGame ann("ann", server.Address(""));
    PlayerPrefsWrapper::SetString("Jet Stallion_bodyTexture", "color_202020");
    for (const bool own : {true, false}) {
        UserInfo& card = *Object::Spawn(own ? "ProfilePage" : "FriendsProfile")->Get<UserInfo>();
        // Her own page loads by itself, a friend's has to be told whom to show. His car keeps the
        // plain picture although a colour for it is stored on this machine, because that colour is
        // hers.
        if (!own) card.LoadProfile("bob");
        CHECK(ann.RunUntil([&] { return card.favouriteCar->text == "Jet Stallion"; }));
        CHECK(card.favCarIcon->File() == (own ? "cars/JetStallion/color_202020" : "cars/JetStallion"));
        card.object.DestroyNow();
    }
}

TEST_CASE("a review changes the average, and a second one by the same player takes the first one's place") {
    AnnAndOthers ann;
    ann.Ask<InventoryReply>("/TolvaneStore/get_inventory.jsp", "bob", {}); // he has played
    // Eve's 2 stays in the average while Ann's reviews replace one another: 5 gives (2 + 5) / 2 =
    // 3.5, then 4 gives 3, 5 gives 3.5 again and 2 gives 2. Counted as a third review, the 4 would
    // make it 11 / 3. These averages are exact in binary, so they can be compared with ==.
    ann.Ask<PostReviewReply>("/TolvaneReview/add_review.jsp", "eve", {{"to", "bob"}, {"rating", "2"}});
    ReviewSystem& reviews = Object::Create("Reviews").Add<ReviewSystem>();
    struct Listener final : Component {
        PostReviewReply last;
        void Hear(PostReviewReply reply) { last = reply; }
        static void Describe(Description<Listener>&) {}
    };
    Listener& card = Object::Create("Card").Add<Listener>();
    ReviewSystem::OnPostReview.Listen(card, &Listener::Hear);
    reviews.Load("bob");
    reviews.PostReview({.userID = "ann", .to = "bob", .review = "Clean slides", .rating = 5});
    CHECK(ann.game.RunUntil([&] { return card.last.rating == 3.5; }));
    reviews.PostReview({.userID = "ann", .to = "bob", .review = "Cut me off", .rating = 4});
    CHECK(ann.game.RunUntil([&] { return card.last.rating == 3; }));
    CHECK(card.last.rating_count == 2);
    const ReviewPage& page = *ReviewPage::instance;
    CHECK(ann.game.RunUntil([&] { return page.writeReviewStars->starsCount == 4; })); // his own, to be changed
    CHECK(page.writeReviewInput->text == "Cut me off");
    reviews.PostReview({.userID = "ann", .to = "bob", .review = "Waited for me", .rating = 5});
    // Hiding must not lose the review: the new average still arrives, but its answer may not bring
    // the page back.
    reviews.Hide(); // he drives on before the answer comes
    CHECK(ann.game.RunUntil([&] { return card.last.rating == 3.5; }));
    CHECK(!page.object.IsActive());
    reviews.PostReview({.userID = "ann", .to = "bob", .review = "Too slow", .rating = 2});
    // The answer about Bob comes while Eve's page is open. It may reach the listener, but must not
    // change whose page it is or overwrite the text begun there.
    reviews.Load("eve"); // or writes of somebody else
    page.writeReviewInput->SetText("Brave");
    CHECK(ann.game.RunUntil([&] { return card.last.rating == 2; }));
    CHECK(page.player == "eve");
    CHECK(page.writeReviewInput->text == "Brave");
    reviews.Load("ann");
    CHECK(page.writeReviewStars->starsCount == 0);
    CHECK(ann.game.RunUntil([&] { return page.noReview->IsActiveItself(); }));
    CHECK(!page.WriteAReview->IsActiveItself()); // nobody praises himself
}

TEST_CASE("a review is as easy to read in however many lines and directions it was written") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    ReviewItem& row = *Object::Spawn("profile/Review")->Get<ReviewItem>();
    // Each line break becomes one space, so the two before Thanks leave two. U+202E, which makes
    // the text after it run from right to left, is dropped; kept, it would turn the rest of the
    // row around.
    row.Show({.name = "Bob", .review = "Fast\nFair\n\n\u202EThanks", .rating = 5});
    CHECK(row.reviewText->text == "Fast Fair  Thanks");
}

TEST_CASE("reviews that can't be loaded leave the player where he was, and he reads why") {
    const NewMachine machine;
    const TestServer server([](const std::string&) { return std::string(); });
    StartedGame ann("ann", server.Address(""));
    Object::Create("Reviews").Add<ReviewSystem>().Load("bob");
    CHECK(ann.RunUntil([] { return Object::Find("Messages/ServerNotRespondingTryLater"); }));
    CHECK(!Object::FindFirst<ReviewPage>());
    CHECK(!Manager::Get().loading->IsActiveItself());
    ann.ExpectErrors();
}

TEST_CASE("who reaches nobody reads that instead of reviews") {
    AnnAndOthers ann;
    ReviewSystem& reviews = Object::Create("Reviews").Add<ReviewSystem>();
    // The network is off just for this call, so Load must decide before it returns. The setting is
    // static and goes back before the REQUIRE, which would leave the case if it failed and keep
    // later ones offline.
    Network::setting = Network::Setting::Off;
    reviews.Load("bob");
    Network::setting = Network::Setting::Auto;
    CHECK(!ReviewPage::instance);
    REQUIRE(Dialogs::lastMsg);
    CHECK(Dialogs::lastMsg->name == "Messages/ConnectThenTryAgain");
}

TEST_CASE("who signs out and in again still has his face") {
    AnnAndOthers ann;
    Object& object = Object::Create("Players");
    object.Add<DownloadManager>();
    Players& players = object.Add<Players>();
    object.Add<AvatarManager>().UploadImage(Image(8, 8), [](const Outcome&) {});
    REQUIRE(ann.game.RunUntil([] { return AvatarManager::myAvatar != nullptr; }));
    REQUIRE(ann.game.RunUntil([&] { return players.LookUp("ann").picture != nullptr; }));
    CHECK(*players.LookUp("ann").picture->TakePixels().At(0, 0) > 250); // white, where there was nothing
    // Emptying the static stands for signing out. No frame runs before the check, so the callback
    // must bring the face back from what is at hand and can't wait for the servers.
    AvatarManager::myAvatar = nullptr;
    NetworkChecker::SignInCallBack.Raise();
    CHECK(AvatarManager::myAvatar);
    AvatarManager::myAvatar = nullptr;
}
