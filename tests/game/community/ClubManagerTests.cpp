/*
 * Plays the life of a club, from founding and joining to events and being sent away, mostly
 * against services that run beside the game. RizidClubManager sends the requests and keeps the
 * result in joinedClub, and the pages of RizidClubUIHandler show it. Answers arrive while the game
 * runs, so most steps are followed by RunUntil with a condition on that state. Other players, and
 * the same player on another machine, act through services.Answer, which passes the game by; it
 * hears of their deeds with a later answer.
 */
#include "game/community/clubs/ClubManager.h"

#include "game/community/clubs/ClubEventPages.h"
#include "game/community/clubs/ClubMemberRow.h"
#include "game/community/clubs/ClubScreen.h"
#include "game/community/clubs/ClubSearchPage.h"
#include "game/community/clubs/CreateClubPage.h"
#include "game/community/clubs/MyClubPage.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatManager.h"
#include "game/ui/screens/Captcha.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/screens/Message.h"
#include "platform/device/Network.h"
#include "platform/net/NetworkView.h"
#include "platform/ui/UICamera.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"
#include "tests/support/Variable.h"

#include <fstream>

TEST_CASE("a player founds a club, locks it, holds an event and leaves") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    CHECK(!clubs.joinedClub);

    // Counts how often a founded club is announced. The count must end at 1 although CreateClub is
    // called twice.
    struct Listener final : Component {
        int clubs = 0;
        void Hear() { ++clubs; }
        static void Describe(Description<Listener>&) {}
    };
    Listener& page = Object::Create("Page").Add<Listener>();
    RizidClubManager::OnCreateClub.Listen(page, &Listener::Hear);
    // Both presses come before the game has run, so the second one meets a request that is still
    // under way and must not lead to a second club.
    for (int press = 0; press < 2; ++press) clubs.CreateClub({.name = "Dune Foxes"});
    REQUIRE(ann.RunUntil([&] { return clubs.IsOwner(); }));
    clubs.ToggleLockClub();
    Dialogs::ShowPleaseWait(); // for something else
    CHECK(ann.RunUntil([&] { return !clubs.joinedClub->club_info.isPublic; }));
    CHECK(page.clubs == 1);
    clubs.GetClubInfo();
    CHECK(ann.RunUntil([&] { return !clubs.isCooking(); }));
    // The wait dialog was opened while the lock was still being changed. Neither that answer nor
    // the one to GetClubInfo may close it, since it belongs to something else; the test closes it
    // itself.
    CHECK(Dialogs::lastProgress);
    Dialogs::DestroyLastProgress();

    // The type isn't handed to CreateEvent but chosen beforehand in a static field. It returns to
    // None once the event is there, so a further event needs a new choice.
    RizidClubManager::chosenEventType = RizidClubEventType::Gold;
    clubs.CreateEvent("First one", Image(20, 10));
    CHECK(ann.RunUntil([&] { return clubs.joinedClub->club_event.has_value(); }));
    CHECK(!clubs.joinedClub->club_event->imageUrl.empty());
    CHECK(RizidClubManager::chosenEventType == RizidClubEventType::None);

    // A part of the name in small letters is enough to find "Dune Foxes".
    clubs.SearchClub("dune");
    CHECK(ann.RunUntil([&] { return clubs.availableRizidClubs.size() == 1; }));
    clubs.StopSearch();
    clubs.LeaveClub();
    // An owner who leaves loses joinedClub but keeps ownedClub.
    CHECK(ann.RunUntil([&] { return !clubs.joinedClub && clubs.ownedClub; }));
    clubs.JoinClub("Dune Foxes"); // its owner needs no number
    CHECK(ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
}

TEST_CASE("a club hears of a name that its member chose before he was connected") {
    const NewMachine machine;
    RunningServices services;
    services.Answer("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}, {"memberName", "Ann"}});
    StartedGame ann("ann", services.Address());
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    // The name is changed before SignIn, when it can't be sent yet. The manager has to hold it
    // back and pass it on later, or the club would keep "Ann" from its founding.
    clubs.ChangeName("Annabel");
    ann.SignIn();
    CHECK(ann.RunUntil([&] { return clubs.joinedClub && clubs.joinedClub->members[0].name == "Annabel"; }));
}

TEST_CASE("who was sent away from a club and has read so on another machine reads it only there") {
    const NewMachine machine;
    RunningServices services;
    // The three requests build on each other: the club must exist before ann can join it, and she
    // must be in it before bob can send her away. All are done before her game starts, so it finds
    // the message waiting.
    services.Answer("/TolvaneIAP/club_create.jsp", "bob", {{"name", "Foxes"}});
    services.Answer("/TolvaneIAP/club_join.jsp", "ann", {{"club", "Foxes"}});
    services.Answer("/TolvaneIAP/club_kick.jsp", "bob", {{"memberIDs", R"(["ann"])"}});
    StartedGame ann("ann", services.Address());
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    ann.SignIn();
    CHECK(ann.RunUntil([&] { return !clubs.message.empty(); }));
    // Both requests are made in ann's name but not through this game, as from a second machine.
    // The next GetClubInfo then has to bring the club and also empty the message that an earlier
    // answer left here.
    services.Answer("/TolvaneIAP/club_search_2.jsp", "ann", {});
    services.Answer("/TolvaneIAP/club_join.jsp", "ann", {{"club", "Foxes"}});
    clubs.GetClubInfo();
    CHECK(ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
    CHECK(clubs.message.empty());
}

TEST_CASE("a hotel's page in place of an answer takes nobody out of his club") {
    const NewMachine machine;
    std::atomic<int> asked = 0;
    const TestServer server([&](const std::string& request) {
        // Other requests get an empty object and aren't counted. So it is the first question about
        // the club that gets the hotel's page and each later one that gets the club, and the test
        // passes only if the manager asks again by itself.
        if (request.find("club_info") == request.npos) return TestServer::Page("{}");
        return TestServer::Page(++asked == 1 ? "<p>Welcome to our network!</p>"
                                             : R"({"club_join":{"club_info":{"ID":3,"name":"Foxes"}}})");
    });
    StartedGame ann("ann", server.Address(""));
    ann.SignIn();
    const RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    CHECK(ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
    CHECK(ann.game.Logged("can't read InfoClubReply"));
}

TEST_CASE("who began to play while the services were away reads so, and is still in his club") {
    const NewMachine machine;
    RunningServices services;
    services.Answer("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}});
    // The services are running, but the game is given an address at which they don't listen, so it
    // can't learn yet that ann has a club.
    StartedGame ann("ann", "http://127.0.0.1:1");
    ann.SignIn();
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    ann.game.Run(100);
    CHECK(clubs.isCooking());
    clubs.CreateClub({.name = "Dunes"});
    CHECK(ann.RunUntil(
        [] { return Dialogs::lastMsg && Dialogs::lastMsg->name == "Messages/ServerNotRespondingTryLater"; }));
    // The first message has to go, or the check after the window has closed would be met by this
    // old one.
    Dialogs::DestroyLastMessage();
    RizidClubUIHandler::Show();
    const Object& window = RizidClubUIHandler::instance->object;
    CHECK(window.IsActive());
    CHECK(ann.RunUntil([&] { return !window.IsActive(); })); // it doesn't wait for them for ever
    CHECK(Dialogs::lastMsg);
    // From here on the game can reach the services. Nothing is called to ask again, so the manager
    // must still be trying after its failures.
    ConfigFile::localServices = services.Address();
    CHECK(ann.RunUntil([&] { return clubs.joinedClub != nullptr; }));
}

TEST_CASE("a club's owner sees that its event has begun, that it is better, and that the club is locked") {
    const NewMachine machine;
    RunningServices services;
    services.Answer("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}, {"memberName", "Ann"}});
    StartedGame ann("ann", services.Address());
    ann.SignIn();
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    Object::Create("Chat").Add<ChatManager>();
    Object::Create("Players").Add<Players>();
    Object& lobby = Object::Create("Lobby");
    lobby.Add<NetworkView>().id = 1;
    lobby.Add<NetworkLobby>();
    RizidClubUIHandler::Show();
    RizidClubUIHandler& window = *RizidClubUIHandler::instance;
    REQUIRE(ann.RunUntil([&] { return window.myClub->IsActiveItself(); }));
    ann.game.Run(); // it no longer waits
    RizidClubManager::chosenEventType = RizidClubEventType::Gold;
    window.EnableTab(window.createEvent.Get());
    CreateEvent& form = *window.createEvent->Get<CreateEvent>();
    form.Create();
    CHECK(UICamera::Selected() == &form.titleInput->object);
    // The selection is taken away first, so that the check below shows that closing the message
    // brings it back to the title. The title is a single blank, which counts as none.
    UICamera::Select(nullptr);
    form.titleInput->SetText(" ");
    form.OnSubmit(); // without a title
    ann.game.Run();
    Dialogs::lastMsg->Get<Message>()->Press(0);
    CHECK(UICamera::Selected() == &form.titleInput->object);
    const std::filesystem::path photo = Files::Data() / "photo.png";
    // A very wide and flat picture. Shrunk to a width of 512 in proportion, it would have 6 * 512
    // / 8000 = 0.384 rows, so this also tries what becomes of a height below one pixel.
    Image(8000, 6).Save(photo);
    const std::filesystem::path chooser = Files::Data() / "zenity", opened = Files::Data() / "opened";
    // Stands in for the system's file chooser: it leaves the file "opened" as a sign that it has
    // started, stays for 0.3 seconds and then prints the path of the photo. The pause leaves time
    // to press the button a second time while the first chooser is open. The quotes keep a path
    // with blanks in one piece.
    std::ofstream(chooser) << "#!/bin/sh\ntouch '" << opened.string() << "'\nsleep 0.3\necho '" << photo.string()
                           << "'\n";
    std::filesystem::permissions(chooser, std::filesystem::perms::owner_all);
    // The folder comes before the rest of PATH, so this script is found ahead of an installed
    // chooser. The old folders stay behind it because the script itself needs touch and sleep.
    const Variable path("PATH", Files::Data().string() + ':' + std::getenv("PATH"));
    form.UploadImage();
    CHECK(ann.RunUntil([&] { return std::filesystem::exists(opened); }));
    form.UploadImage();      // the window takes a moment to appear
    CHECK(ann.RunUntil([&] { // the services take no more than that of a good camera's
        const TexturePtr shown = form.image->Texture().texture;
        return shown && shown->Size().x == 512;
    }));
    // The order matters: the first pass begins an event, the second puts a Gold one in place of
    // the Free one and therefore gets other words. Each pass ends by waiting until the manager is
    // idle and has the event, so that the next request doesn't run into the last one.
    for (const auto& [type, words] : {std::pair(RizidClubEventType::Free, "The event has begun."),
                                      std::pair(RizidClubEventType::Gold, "The event is better.")}) {
        CAPTURE(words);
        window.EnableTab(window.createEvent.Get());
        RizidClubManager::chosenEventType = type;
        clubs.CreateEvent("Cone war");
        CHECK(ann.RunUntil([&] {
            const Message* const answer = Dialogs::lastMsg ? Dialogs::lastMsg->Get<Message>() : nullptr;
            return answer && answer->Captions[0]->text == Translations::Get(words);
        }));
        REQUIRE(ann.RunUntil([&] { return !clubs.isCooking() && clubs.PresentEvent(); }));
    }
    MyClub& page = *window.myClub->Get<MyClub>();
    page.clubImage->object.SetActive(true);
    ann.game.Run();
    CHECK(page.clubImage->object.LocalScale().x > 50); // or nobody sees whose face it is
    page.ShowClubSettings();
    CHECK(page.lockButton->IsActive());
    // Locking has to reach the services first, so the test waits for the other button to appear
    // before it looks whether this one has gone.
    page.ToggleLock();
    CHECK(ann.RunUntil([&] { return page.openButton->IsActive(); }));
    CHECK(!page.lockButton->IsActive()); // so that a double click doesn't open it again
    GuiManager::ClearGui();
    ann.ExpectErrors(); // of the rooms, for which there is no server here
}

TEST_CASE("the window of clubs leads from the best ones into the player's own, and out when he is sent away") {
    const NewMachine machine;
    RunningServices services;
    // Adds both names of the club to a request, since founding asks for "name" and joining for
    // "club". The form is taken by value, so the caller's own isn't changed.
    const auto others = [&](const char* path, Form form) {
        form.insert({{"club", "Foxes"}, {"name", "Foxes"}});
        services.Answer(path, "bob", form);
    };
    others("/TolvaneIAP/club_create.jsp", {});
    // With bob and these twenty, ann will be the 22nd member. That makes the list long enough to
    // scroll, and by order of joining she would stand at its end.
    for (int i = 0; i < 20; ++i) services.Answer("/TolvaneIAP/club_join.jsp", Text("fox", i), {{"club", "Foxes"}});

    StartedGame ann("ann", services.Address());
    ann.SignIn();
    Object::Create("Clubs").Add<RizidClubManager>();
    Object::Create("Chat").Add<ChatManager>();
    Object::Create("Players").Add<Players>();
    Object& lobby = Object::Create("Lobby");
    lobby.Add<NetworkView>().id = 1;
    lobby.Add<NetworkLobby>();
    RizidClubUIHandler::Show();
    RizidClubUIHandler& window = *RizidClubUIHandler::instance;
    const auto shows = [&](const Ref<Object>& page) { return ann.RunUntil([&] { return page->IsActiveItself(); }); };
    REQUIRE(shows(window.joinClub));
    // GotoMyClub follows before the answer to Refresh can have come. The sign for loading must
    // still go away, and as ann has no club yet, the page for founding one is shown.
    window.Refresh();
    window.GotoMyClub(); // without waiting
    CHECK(ann.RunUntil([] { return !Manager::Get().loading->IsActive(); }));
    CHECK(window.createClub->IsActiveItself());
    CreateClub& newClub = *window.createClub->Get<CreateClub>();
    CHECK(UICamera::Selected() == &newClub.nameInput->object);
    UICamera::Select(nullptr);
    newClub.OnSubmit(); // without a name
    ann.game.Run();
    Dialogs::lastMsg->Get<Message>()->Press(0);
    CHECK(UICamera::Selected() == &newClub.nameInput->object);
    window.EnableTab(window.joinClub.Get());
    const BetterList& list = *window.joinClub->Get<class JoinClub>()->betterList;
    ClubItem* foxes = nullptr;
    // The rows are collected anew on every pass, because they appear only after the answer has
    // come.
    CHECK(ann.RunUntil([&] {
        for (ClubItem* const row : list.object.GetAllInChildren<ClubItem>())
            if (row->club.name == "Foxes") foxes = row;
        return foxes != nullptr;
    }));
    foxes->OnPress(true);
    foxes->OnClick();
    REQUIRE(shows(window.myClub));
    MyClub& page = *MyClub::instance;
    const auto isAnn = [](const MemberItem* row) { return row->member.profileID == "ann"; };
    // Looks through the rows that exist at this moment, not through the members of the club. Once
    // the list is dragged far away her row is no longer among them, although she is still a
    // member.
    const auto seesHerself = [&] { // though the others came before her
        return std::ranges::any_of(page.membersList->object.GetAllInChildren<MemberItem>(), isAnn);
    };
    CHECK(ann.RunUntil(seesHerself));
    page.membersList->Drag(-10'000);
    CHECK_FALSE(seesHerself());
    CHECK(!page.playeventButton->isEnabled);
    // Bob begins the event behind the game's back. Ann's button must become usable without her
    // doing anything.
    others("/TolvaneIAP/event_create.jsp", {{"type", "2"}, {"title", "Cone war"}});
    CHECK(ann.RunUntil([&] { return page.playeventButton->isEnabled; }));
    page.ShowEvent();
    CHECK(page.rewardGUI->object.IsActive()); // the first time
    page.ShowEvent();
    page.ShowEvent();
    CHECK(!page.rewardGUI->object.IsActive());
    for (const char* const button : {"Club", "Picture", "Name"}) {
        CAPTURE(button);
        page.reportButton->FindChild(button)->Send("OnClick");
        Dialogs::lastMsg->Get<Message>()->Press(0);
        const auto thanks = [] {
            const Message* const answer = Dialogs::lastMsg ? Dialogs::lastMsg->Get<Message>() : nullptr;
            return answer && answer->Captions[0]->text.starts_with("Thank you");
        };
        // A report ends in one of two ways, with thanks or with a captcha, and the first passes
        // accept either. Escape then closes whichever came, so that the next report starts without
        // it.
        CHECK(ann.RunUntil([&] { return Captcha::Instance->captchaString != "" || thanks(); }));
        GuiManager::OnEscape();
        ann.game.Run();
    }
    CHECK(Captcha::Instance->captchaString != ""); // the third time
    others("/TolvaneIAP/club_kick.jsp", {{"memberIDs", R"(["ann"])"}});
    CHECK(shows(window.joinClub));
    GuiManager::ClearGui();
    CHECK(!window.object.IsActive());
    services.Answer("/TolvaneIAP/club_join.jsp", "ann", {{"club", "Foxes"}}); // on another machine
    RizidClubUIHandler::Show();
    // She has joined again elsewhere, so the window has to ask before it knows which page to open.
    // It is closed during that wait, and the sign for loading must go with it instead of staying
    // over the garage.
    CHECK(Manager::Get().loading->IsActive());
    GuiManager::ClearGui();
    ann.game.Run();
    CHECK(!Manager::Get().loading->IsActive());
    RizidClubUIHandler::Show();
    REQUIRE(shows(window.myClub));
    CHECK(seesHerself());
    Network::setting = Network::Setting::Off;
    CHECK(ann.RunUntil([&] { return !window.object.IsActive(); }));
    // The setting is static and would outlast this test, so it is put back for those that follow.
    Network::setting = Network::Setting::Auto;
    ann.ExpectErrors(); // of the rooms, for which there is no server here
}

TEST_CASE("keys stay with the club to which they have led when another one overtakes it") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    RizidClubManager& clubs = Object::Create("Clubs").Add<RizidClubManager>();
    Object::Create("Players").Add<Players>();
    RizidClubUIHandler& window = *Object::Spawn("clubs/Clubs")->Get<RizidClubUIHandler>();
    window.EnableTab(window.joinClub.Get());
    // Fills the list by hand and announces it as if a search had been answered, then runs the game
    // so that the page can sort its rows.
    const auto find = [&](int points) {
        clubs.availableRizidClubs = {{.ID = 1, .name = "Foxes", .point = 10},
                                     {.ID = 2, .name = "Owls", .point = points}};
        RizidClubManager::OnClubsFound.Raise();
        ann.game.Run();
    };
    find(9);
    UICamera::SelectByKey(*window.joinClub->Get<class JoinClub>()->betterList->object.Children()[1]);
    // The Owls rise from 9 to 11 points and pass the Foxes with their 10. The selection has to
    // move along with the Foxes, not stay at the place in the list where they stood.
    find(11);
    CHECK(UICamera::Selected()->Get<ClubItem>()->club.name == "Foxes");
    window.OnClose();
}
