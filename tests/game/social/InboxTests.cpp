/*
 * Exercises one player's inbox, ann's, as she would meet it: it opens windows, sends clicks, keys
 * and frames, and checks what is shown, selected or logged. Most of the early cases build an
 * AnnsInbox, fill the client with friends by hand and raise the manager's static events in place
 * of a server. The later ones build an OnlineAnn, where running services carry messages between
 * her game and Talkers who play the others. Both fixtures put their client into the static
 * InboxManager::instance and clear the GUI at the end, so only one may live at a time. State
 * changed directly reaches an open window only through an event and some frames, which is why many
 * checks follow a Raise and a Run.
 */
#include "game/cars/physics/CarMain.h"
#include "game/community/clubs/ClubManager.h"
#include "game/community/gifting/GiftingWindow.h"
#include "game/community/gifting/Gifts.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarButton.h"
#include "game/session/GameSession.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/chat/ChatRoom.h"
#include "game/social/chat/Groups.h"
#include "game/social/inbox/Conversation.h"
#include "game/social/inbox/FriendPages.h"
#include "game/social/inbox/FriendRow.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/social/inbox/ModerationPanel.h"
#include "game/social/inbox/NewsPages.h"
#include "game/social/inbox/NotificationCounters.h"
#include "game/social/inbox/PlayerSearch.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/net/Rooms.h"
#include "tests/support/ClickOn.h"
#include "tests/support/RoomGuests.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"
#include "tests/support/Talker.h"
#include "tests/support/TestScreen.h"

using enum IMFriendStates;

namespace {

/// Ann's game, which knows her friends already and needs no servers.
struct AnnsInbox {
    // The members below are already built when this body runs, so client exists. The static
    // instance has to point at it before the other managers join the same object.
    AnnsInbox() {
        ConfigFile::SetUserId("ann");
        ConfigFile::IOSUnderReview = true; // nobody has to sign in
        InboxManager::instance = &client;
        client.object.Add<ChatManager>();
        client.object.Add<GroupsManager>();
        client.object.Add<RizidClubManager>();
    }
    // Runs before the members are destroyed, so the windows go while the screen and the client's
    // object are still there. The review switch is static and would otherwise stay on after this
    // case.
    ~AnnsInbox() {
        GuiManager::ClearGui();
        ConfigFile::IOSUnderReview = false;
    }

    // Puts a friend straight into the client's list without raising an event, so a window that is
    // already open hears of him only through Change. The id serves as his name too. hasWritten is
    // the time of one message from him to ann, and leaving it out means that he has written
    // nothing.
    FriendPtr Know(const std::string& id, IMFriendStates status, const std::string& hasWritten = "") {
        const FriendPtr known = client.allIMFriends.emplace_back(std::make_shared<Friend>(id, id));
        known->status = status;
        if (!hasWritten.empty())
            known->SaveNewMessages({{.time = hasWritten, .userID = id, .to = "ann", .message = "hi"}});
        return known;
    }
    // Raises the event with this one friend, as if the server had sent news of him, then runs two
    // frames for the pages to follow. Passing the status that he already has is a way to announce
    // something else, such as a new message.
    void Change(const FriendPtr& known, IMFriendStates status) {
        known->status = status;
        InboxManager::OnReceiveIMFriends.Raise({known});
        screen.game.Run(2);
    }

    /// The page of wishes to be friends, with its first one.
    static InboxItem& OpenWishes() {
        // The rows of a list begin at child 1, not 0. The result is a place in the list rather
        // than a player: when the order changes, the same InboxItem shows somebody else, and some
        // cases below depend on that.
        InboxUIHandler::Show();
        InboxUIHandler::instance->friendsReqButton->OnClick();
        return *Object::FindFirst<FriendsPage>()->betterList->object.Children()[1]->Get<InboxItem>();
    }

    static std::string OpenTab() {
        // A tab counts as open when the first object that it activates is active, so each tab
        // found must have at least one. The empty result means that none is open.
        for (const Tab* tab : Object::FindAll<Tab>())
            if (tab->activateObjects[0]->IsActive()) return tab->object.name;
        return "";
    }
    template <class Page>
    static std::string Shown() {
        // Reads the page's own list of friends, not the rows drawn, so players scrolled out of
        // sight are included. A space follows each ID, also the last, hence expected values such
        // as "dave carol ".
        std::string names;
        for (const FriendPtr& one : Object::FindFirst<Page>()->friends) names += one->friendID + ' ';
        return names;
    }

    // Built in this order and destroyed in reverse. client is only a reference, so this struct
    // doesn't destroy the object that carries it.
    const NewMachine machine;
    TestScreen screen;
    InboxManager& client = Object::Create("Client").Add<InboxManager>();
};

} // namespace

TEST_CASE("nobody reads that he has no friends before the server has told whom he has") {
    AnnsInbox inbox;
    AnnsInbox::OpenWishes();
    FriendsPage& page = *Object::FindFirst<FriendsPage>();
    // Both passes use the same open page, so the second also checks that it changes from waiting
    // to the plain statement. Exactly one of the two signs may be visible at a time.
    for (const bool isTold : {false, true}) {
        CAPTURE(isTold);
        inbox.client.knowsNews = isTold;
        InboxManager::OnNewNotification.Raise(0, false, {});
        inbox.screen.game.Run(2);
        CHECK(page.NoFriends->IsActive() == isTold);
        CHECK(page.loading->IsActive() != isTold);
    }
}

TEST_CASE("the inbox opens where something new is") {
    // Each row drops the most important thing of the row before, which gives the order: unread
    // messages, then wishes to be friends, then news, and the chat when there is nothing.
    struct {
        bool hasMessage, isAsked, hasNews;
        const char* tab;
    } const cases[] = {
        {true, true, true, "Messages"},
        {false, true, true, "Friends"},
        {false, false, true, "News"},
        {false, false, false, "Chat"},
    };
    for (const auto& now : cases) {
        AnnsInbox inbox;
        if (now.hasMessage) inbox.Know("bob", STATUS_SEND_ACCEPTED, "5");
        if (now.isAsked) inbox.Know("carol", STATUS_RECEIVE_REQUEST);
        if (now.hasNews) inbox.client.latestNews = {{.createTime = "7", .header = "A new beach"}};
        InboxUIHandler::Show();
        inbox.screen.game.Run(2);
        CHECK(AnnsInbox::OpenTab() == std::string(now.tab));
        GuiManager::OnEscape();
        CHECK(!InboxUIHandler::isVisible());

        // This way in looks only for messages. In the second case the inbox opened on "Friends"
        // above because of carol's wish, but here it has to open on "Chat".
        Object::Create("Everybody").Add<OpenBigChat>().OnClick(); // to invite others
        inbox.screen.game.Run(20);
        CHECK(AnnsInbox::OpenTab() == std::string(now.hasMessage ? "Messages" : "Chat"));
    }
}

TEST_CASE("what is counted at a tab of the inbox covers neither its word nor the next tab") {
    AnnsInbox inbox;
    // One message from each of 100 players makes 100, the first number that no longer fits two
    // digits, so the label must read "99+". That is also the widest text that the bounds below
    // have to allow for.
    for (int i = 0; i < 100; ++i) inbox.Know(Text("bob", i), STATUS_SEND_ACCEPTED, "5");
    InboxUIHandler::Show();
    inbox.screen.game.Run(20);
    const Object& tabs = *InboxUIHandler::instance->object.FindChild("Tabs");
    REQUIRE(tabs.FindChild("Messages/Count/Label")->Get<UILabel>()->text == "99+");
    const Rect count = UIBoundsOf(*tabs.FindChild("Messages/Count")).value();
    // The count must end before the next tab's plate begins and stand wholly beyond the upper edge
    // of its own tab's word. Touching the word is allowed, touching the plate is not.
    CHECK(count.high.x < UIBoundsOf(*tabs.FindChild("Friends/Plate"))->low.x);
    CHECK(count.low.y >= UIBoundsOf(*tabs.FindChild("Messages/Label"))->high.y);
}

TEST_CASE("neither the chat's tab nor a click beside it ends a line that the player writes") {
    AnnsInbox inbox;
    InboxUIHandler::Show(); // nothing new: on the chat
    inbox.screen.game.Run();
    Object& tab = InboxUIHandler::instance->globalChatButton->object;
    const Vector2 pixel = UICamera::Of(tab)->ToScreen(tab.Position());
    // ToScreen and Click count y from opposite edges of a screen 720 high, so a tab at 700 has to
    // be clicked at 20.
    inbox.screen.Click(pixel.x, 720 - pixel.y);
    inbox.screen.Type("hi");
    inbox.screen.Click(640, 300);
    inbox.screen.Type("!");
    const ChatRoom& chat = *Object::FindFirst<ChatRoom>();
    ClickOn(*chat.reportBtn); // what he can do about other lines
    inbox.screen.Type(" ");
    CHECK(chat.userInput->text == "hi! ");

    // Going to another tab may take the keyboard from the field, but not the text. Returning to
    // the chat, and later closing and reopening the inbox, must each make the field ready to type
    // in again without a click: "hi! " grows by "again" and then by "?".
    InboxUIHandler::instance->newsButton->object.Send("OnClick"); // he looks there, and goes on
    inbox.screen.game.Run(20);
    tab.Send("OnClick");
    inbox.screen.Type("again");
    InboxUIHandler::instance->OnClose();
    InboxUIHandler::Show();
    inbox.screen.Type("?");
    CHECK(chat.userInput->text == "hi! again?");
}

TEST_CASE("news have a button only when it can lead somewhere") {
    // A scheme alone isn't enough: the file link has one and still gets no button. Plain words,
    // which are no address, get none either.
    const std::pair<std::string, bool> links[] = {
        {"https://example.org/beach", true}, {"", false}, {"the club's page", false}, {"file:///etc/passwd", false}};
    AnnsInbox inbox;
    // OpenNews finds a piece by its createTime, so the link doubles as that key and keeps the four
    // pieces apart.
    for (const auto& [link, leads] : links)
        inbox.client.latestNews.push_back({.createTime = link, .header = "A new beach", .link = link});
    InboxUIHandler::Show();
    for (const auto& [link, leads] : links) {
        CAPTURE(link);
        InboxUIHandler::instance->OpenNews(link);
        CHECK(NewsDetails::Instance->button->IsActive() == leads);
        CHECK(inbox.screen.game.Logged("nobody hears IMUserNewsRead")); // there are no servers
    }
}

TEST_CASE("each piece of news begins its lines where its own language does") {
    AnnsInbox inbox;
    const std::string english = "A new beach", arabic = "شاطئ جديد";
    for (const std::string& text : {english, arabic})
        inbox.client.latestNews.push_back({.createTime = text, .header = text, .detail = text});
    InboxUIHandler::Show();
    for (const bool readsArabic : {false, true}) {
        // The direction of the whole interface is switched while the texts stay the same. All four
        // combinations must give the same result per text, so the text decides and not the
        // interface.
        UIArea::rightToLeft = readsArabic;
        for (const std::string& text : {english, arabic}) {
            CAPTURE(text);
            InboxUIHandler::instance->OpenNews(text);
            inbox.screen.game.Run(2);
            // The pivot lies at the side where reading begins: 1, the right edge, for Arabic and
            // 0, the left edge, for English.
            CHECK(NewsDetails::Instance->details->PivotShare().x == (text == arabic ? 1 : 0));
            CHECK(inbox.screen.game.Logged("nobody hears IMUserNewsRead")); // there are no servers
        }
    }
}

TEST_CASE("keys stay with the piece of news to which they have led when a newer one comes") {
    AnnsInbox inbox;
    auto& news = inbox.client.latestNews;
    news = {{.createTime = "1", .header = "A new beach"}};
    InboxUIHandler::Show();
    InboxUIHandler::instance->newsButton->OnClick();
    inbox.screen.game.Run(20);
    UICamera::SelectByKey(*Object::FindFirst<NewsPage>()->betterList->object.Children()[1]);
    // news refers to the client's own vector, so this changes what the page will read at the next
    // event. The beach moves from first place to second, and the selection has to move along
    // instead of staying on the first row, which now shows snow.
    news.insert(news.begin(), {.createTime = "2", .header = "Snow"});
    InboxManager::OnReceiveIMNews.Raise();
    CHECK(UICamera::Selected()->Get<NewsItem>()->subject->text == "A new beach");
}

TEST_CASE("keys begin at the latest conversation, whether keys or a click have opened the inbox") {
    for (const bool byKeys : {true, false}) {
        CAPTURE(byKeys);
        AnnsInbox inbox;
        inbox.Know("bob", STATUS_SEND_ACCEPTED, "6");
        const FriendPtr carol = inbox.Know("carol", STATUS_SEND_ACCEPTED, "5");
        // Sets which means of control was used last: selecting an unrelated button by key, or
        // clicking in the middle of the screen. The inbox is opened only afterwards, so it meets
        // either state.
        if (byKeys) UICamera::SelectByKey(Object::Create("Button"));
        else inbox.screen.Click(640, 360);
        InboxUIHandler::Show();
        inbox.screen.game.Run(3);
        // The two ways by which keys take hold: asked for directly, or by the first arrow pressed
        // after a click. That first arrow has to land on bob, the first row, and not pass him.
        if (byKeys) UICamera::BeginFocus();
        else inbox.screen.Press(Key::DownArrow);
        // Gives an empty text when nothing is selected or when the selection isn't itself a
        // conversation's row, so a stray selection fails the check instead of crashing.
        const auto selected = [] {
            const Object* const row = UICamera::Selected();
            return row && row->Get<InboxItem>() ? row->Get<InboxItem>()->who->friendID : "";
        };
        CHECK(selected() == "bob");
        // Down leads from bob, who wrote at "6", to carol, who wrote at "5", and Return opens her
        // talk.
        for (const Key key : {Key::DownArrow, Key::Return}) inbox.screen.Press(key);
        CHECK(InboxChatRoom::Instance->currentChatUserId() == "carol");
        CHECK(inbox.screen.game.Logged("nobody hears IMRequestSetRead"));
        // Time "7" is later than bob's "6", so carol moves to the top of the list behind the open
        // talk. Escape then has to return to her at her new place.
        carol->SaveNewMessages({{.time = "7", .userID = "carol", .to = "ann", .message = "hello"}});
        inbox.Change(carol, STATUS_SEND_ACCEPTED); // so that she comes first
        GuiManager::OnEscape();
        CHECK(selected() == "carol"); // and go on from there

        CHECK(inbox.screen.game.Logged("nobody hears IMRequestSetRead"));
    }
}

TEST_CASE("players stand in the lists that they belong to, the latest to have written first") {
    AnnsInbox inbox;
    // The times are texts but must be compared as numbers: by letters "99" would come after "100"
    // and "1000", and carol would wrongly lead the list.
    const FriendPtr bob = inbox.Know("bob", STATUS_SEND_ACCEPTED, "100");
    inbox.Know("carol", STATUS_RECEIVE_ACCEPTED, "99");
    inbox.Know("dave", STATUS_RECEIVE_REQUEST);
    inbox.Know("eve", STATUS_IGNORED, "7");
    inbox.Know("frank", STATUS_STRANGER, "1000");
    InboxUIHandler::Show();
    // Whoever has written is here, even a stranger, unless he is ignored: eve is missing although
    // she wrote at "7", and dave because he has written nothing.
    CHECK(AnnsInbox::Shown<InboxPage>() == "frank bob carol ");
    InboxUIHandler::instance->friendsReqButton->OnClick();
    // Wishes come before friends whatever the time, so dave leads without a message. The stranger
    // frank isn't listed, and bob leaves as soon as he becomes a stranger too.
    CHECK(AnnsInbox::Shown<FriendsPage>() == "dave bob carol ");
    inbox.Change(bob, STATUS_STRANGER);
    CHECK(AnnsInbox::Shown<FriendsPage>() == "dave carol ");
    inbox.Change(bob, STATUS_IGNORED);
    InboxUIHandler::instance->object.FindChild("Tabs/Settings")->Get<Tab>()->OnClick();
    CHECK(AnnsInbox::Shown<BlockListPage>() == "bob eve ");
}

TEST_CASE("whoever wants to be friends has his question beside the buttons that answer it") {
    AnnsInbox inbox;
    inbox.Know("bob", STATUS_RECEIVE_REQUEST);
    CHECK(AnnsInbox::OpenWishes().shortMsg->text == "Be friends?");
}

TEST_CASE("who answers a wish to be friends sees whose it is, however long the name") {
    AnnsInbox inbox;
    const FriendPtr bob = inbox.Know("Abdulrahman Al-Mansouri of the Northern Dunes", STATUS_RECEIVE_REQUEST, "5");
    InboxUIHandler::Show();
    InboxUIHandler::instance->friendsReqButton->OnClick();
    inbox.screen.game.Run(5);
    const InboxItem& row = *Object::FindFirst<InboxItem>();
    Object& badge = row.face->badge->object;
    // Switched on by hand so that the row is at its fullest: a very long name, the flag and the
    // badge must all end before the refuse button begins.
    badge.SetActive(true);
    inbox.screen.game.Run();
    const Rect refuse = UIBoundsOf(*row.refuseButton).value();
    CHECK(UIBoundsOf(row.nameLabel->object)->high.x < refuse.low.x);
    CHECK(UIBoundsOf(row.flag->object)->high.x < refuse.low.x);
    CHECK(UIBoundsOf(badge)->high.x < refuse.low.x);
    bob->isOnline = true;
    inbox.Change(bob, STATUS_RECEIVE_ACCEPTED);
    // Set again because the row has been filled anew since. Without answer buttons it is laid out
    // differently, and the badge now has to keep clear of the online mark vertically.
    badge.SetActive(true);
    inbox.screen.game.Run();
    CHECK(UIBoundsOf(badge)->low.y > UIBoundsOf(*row.statusON)->high.y);
}

TEST_CASE("who no longer looks for a player isn't told that there is none") {
    AnnsInbox inbox;
    InboxUIHandler::Show();
    InboxUIHandler::instance->friendsReqButton->OnClick();
    SearchPage& page = *Object::FindFirst<SearchPage>();
    // Pretends that a search is still under way and lets an empty answer arrive, which means that
    // nobody was found. It tells whether a dialog came up. That dialog isn't closed here, so the
    // case that expects none has to be asked first.
    const auto hear = [&] {
        inbox.screen.game.Run(30); // until the page has come or gone
        page.loadingBar->SetActive(true);
        InboxManager::OnUserSearchReply.Raise(std::vector<IMUserSearch>());
        return Dialogs::lastMsg != nullptr;
    };
    InboxUIHandler::instance->newsButton->OnClick();
    CHECK(!hear());
    InboxUIHandler::instance->friendsReqButton->OnClick();
    CHECK(hear());
    // Hidden by hand, as while results are shown. An answer without a value, unlike an empty list,
    // means that the search failed: the wishes must come back and the dialog must blame the
    // servers, not the name.
    page.requestsPage->SetActive(false);
    page.loadingBar->SetActive(true);
    InboxManager::OnUserSearchReply.Raise(std::nullopt); // the servers are away
    CHECK(page.requestsPage->IsActiveItself());
    CHECK(Dialogs::lastMsg->name == "Messages/ServerNotRespondingTryLater");
}

TEST_CASE("who writes while he waits in a room stays there") {
    AnnsInbox inbox;
    // A Ref turns false once its object is destroyed, so the last check of this case tells whether
    // the room's page has survived.
    const Ref<Object> room = GuiManager::PushGui("ui/Plate"); // stands for its page
    const FriendPtr bob = inbox.Know("bob", STATUS_SEND_ACCEPTED);
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(bob);
    // Must open nothing here. The two escapes prove it as well: the first leads from the talk back
    // to the inbox, the second closes the inbox.
    InboxChatRoom::Instance->OnViewProfile(); // which would take the room's place
    GuiManager::OnEscape();
    CHECK(InboxUIHandler::isVisible());
    GuiManager::OnEscape();
    CHECK(!InboxUIHandler::isVisible());
    CHECK(room);
}

TEST_CASE("what can't be told to the servers now can't be pressed in a talk's menu") {
    AnnsInbox inbox;
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(inbox.Know("bob", STATUS_SEND_ACCEPTED));
    // Collects the names of all enabled buttons, so one comparison fails both when a button that
    // needs the servers is usable and when the one that closes the menu isn't.
    std::string usable;
    for (const UIButton* button : InboxChatRoom::Instance->menu->GetAllInChildren<UIButton>())
        if (button->isEnabled) usable += button->object.name;
    CHECK(usable == "Aside"); // which closes it
}

TEST_CASE("who answers a wish to be friends while the servers are away reads that nobody hears it") {
    AnnsInbox inbox;
    InboxUIHandler::Show();
    inbox.client.AcceptFriendRequest(inbox.Know("carol", STATUS_RECEIVE_REQUEST)->friendID);
    CHECK(inbox.screen.game.Logged("nobody hears IMRequestFriendStatus"));
    CHECK(Object::Find("Messages/ServerNotRespondingTryLater"));
}

TEST_CASE("a double click answers one wish to be friends, and not the next one, which takes its place") {
    AnnsInbox inbox;
    const FriendPtr bob = inbox.Know("bob", STATUS_RECEIVE_REQUEST, "5");
    inbox.Know("carol", STATUS_RECEIVE_REQUEST, "4");
    InboxItem& first = AnnsInbox::OpenWishes();
    inbox.screen.game.Run();
    // Clicks on whatever wish the first row shows and tells whether a request was attempted. This
    // relies on Logged not reporting the same line twice. The dialog about the missing servers has
    // to be closed, or it would remain over the list for the next click.
    const auto answers = [&] {
        ClickOn(*first.object.FindChild("Answers/Accept"));
        const bool isSent = inbox.screen.game.Logged("nobody hears IMRequestFriendStatus"); // there are no servers
        if (isSent) GuiManager::OnEscape();                                                 // the player reads so
        return isSent;
    };
    REQUIRE(first.who == bob);
    CHECK(answers());
    // With bob accepted, carol moves up into the row under the pointer. A click right now must do
    // nothing, since it was meant for bob, but after 30 frames the same button has to work again.
    inbox.Change(bob, STATUS_RECEIVE_ACCEPTED);
    REQUIRE(first.who->friendID == "carol");
    CHECK(!answers());
    inbox.screen.game.Run(30); // half a second
    CHECK(answers());
}

TEST_CASE("keys stay with the player to whom they have led, whoever comes before him meanwhile") {
    AnnsInbox inbox;
    const FriendPtr bob = inbox.Know("bob", STATUS_SEND_ACCEPTED, "100");
    inbox.Know("carol", STATUS_RECEIVE_REQUEST, "99");
    const FriendPtr dave = inbox.Know("dave", STATUS_SEND_ACCEPTED);
    // Saves the message first and then announces the player with a new status, so the list sorts
    // him by the new time. He becomes somebody who wishes to be friends, whatever he was before.
    const auto write = [&](const FriendPtr& one, const char* time) {
        one->SaveNewMessages({{.time = time, .userID = one->friendID, .to = "ann", .message = "hi"}});
        inbox.Change(one, STATUS_RECEIVE_REQUEST);
    };
    // Looks upwards from the selection, because it may be a button inside a row and not the row
    // itself.
    const auto chosen = [] { return UICamera::Selected()->GetInParents<InboxItem>()->who->friendID; };
    InboxUIHandler::Show();
    UICamera::SelectByKey(*Object::FindFirst<InboxPage>()->betterList->object.Children()[2]);
    REQUIRE(chosen() == "carol");
    // dave hadn't written before, so he enters the list at its top: bob, carol becomes dave, bob,
    // carol, and carol's row is the third instead of the second.
    write(dave, "101");
    CHECK(chosen() == "carol");

    InboxUIHandler::instance->friendsReqButton->OnClick();
    const auto& wishes = Object::FindFirst<FriendsPage>()->betterList->object.Children();
    // The wishes are now dave at "101" and carol at "99", so child 2 is carol. When bob writes at
    // "102" he becomes a wish above both, and the selection must reach the same button, "Refuse",
    // in carol's new row.
    UICamera::SelectByKey(*wishes[2]->Get<InboxItem>()->refuseButton);
    REQUIRE(chosen() == "carol");
    write(bob, "102");
    CHECK(chosen() == "carol");
    CHECK(UICamera::Selected()->name == "Refuse");
}

TEST_CASE("a list follows the player to whom keys have led when others push him over its edge") {
    AnnsInbox inbox;
    // The times run from 200 down to 181, so "friend 0" is at the top and there are more players
    // than rows to show them.
    for (int i = 0; i < 20; ++i) inbox.Know(Text("friend ", i), STATUS_SEND_ACCEPTED, Text(200 - i));
    InboxUIHandler::Show();
    inbox.screen.game.Run();
    const BetterList& list = *Object::FindFirst<InboxPage>()->betterList;
    // With the rows beginning at child 1, the one at rowsCount is the last that is visible.
    Object& lowest = *list.object.Children()[std::size_t(list.rowsCount)];
    const FriendPtr chosen = lowest.Get<InboxItem>()->who;
    UICamera::SelectByKey(lowest);
    for (const char* const name : {"bob", "carol"}) {
        // Time "300" is later than all the others, so each newcomer pushes the chosen player one
        // place down, out of sight. The list has to scroll by one to show him in its lowest row
        // again, and the second round checks that this works repeatedly.
        inbox.Change(inbox.Know(name, STATUS_SEND_ACCEPTED, "300"), STATUS_SEND_ACCEPTED);
        inbox.screen.game.Run(20);
        CHECK(UICamera::Selected()->Get<InboxItem>()->who == chosen);
        CHECK(UICamera::Selected() == list.object.Children()[std::size_t(list.rowsCount)]);
    }
}

TEST_CASE("who answers one wish to be friends after the other by keys stays on their buttons") {
    AnnsInbox inbox;
    const FriendPtr bob = inbox.Know("bob", STATUS_RECEIVE_REQUEST, "5");
    inbox.Know("carol", STATUS_RECEIVE_REQUEST, "4");
    InboxItem& first = AnnsInbox::OpenWishes();
    REQUIRE(first.who == bob);
    UICamera::SelectByKey(*first.acceptButton);
    // Here the selection must not follow the player, unlike in the cases above: his row no longer
    // has the button that was selected. It stays at the first place, where the next wish is
    // waiting.
    inbox.Change(bob, STATUS_RECEIVE_ACCEPTED); // he is now below carol, without buttons
    CHECK(first.who->friendID == "carol");
    CHECK(UICamera::Selected() == first.acceptButton.Get());
}

TEST_CASE("who drives alone loses no time while he reads, also from before \"Go!\" on") {
    for (const bool drives : {true, false}) {
        CAPTURE(drives);
        AnnsInbox inbox;
        Object& main = Object::Create("MAIN");
        GameSession& session = main.Add<GameSession>();
        main.Add<CarMain>();
        session.playerCar = &main;
        // False stands for the time before the start, when the way isn't free yet. The game has to
        // pause in both states.
        session.isWayFree = drives;
        InboxUIHandler::Show();
        CHECK(session.gamePaused);
        GuiManager::OnEscape();
        CHECK(!InboxUIHandler::isVisible());
        CHECK(session.gamePaused); // until he is ready

        // The pause is lifted by hand so that the next check proves something: the dialog about
        // the ban must pause the game by itself, although no inbox opens.
        session.SetPaused(false);
        PlayerConfig::isBanned = true;
        InboxUIHandler::Show(); // says why it doesn't open
        CHECK(session.gamePaused);
        PlayerConfig::isBanned = false;
    }
}

TEST_CASE("a gift that begins in the talk with a friend goes to him, and the way back leads there") {
    AnnsInbox inbox;
    inbox.client.object.Add<GiftingPage>();
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(inbox.Know("bob", STATUS_SEND_ACCEPTED));
    InboxChatRoom::Instance->DoGift();
    Dialogs::DestroyLastMessage(); // what gifts are
    // Chooses a car directly. The receiver is already known from the talk, so the next step is a
    // dialog and not the list of friends.
    GiftingWindow::instance->OnClick(&Object::Create("Car").Add<CarButton>());
    CHECK(!GiftingWindow::instance->friendsList->IsActive()); // nobody asks for whom it is
    CHECK(Dialogs::lastMsg);
    Dialogs::DestroyLastMessage();
    inbox.screen.game.Run();
    GuiManager::OnEscape();
    CHECK(InboxChatRoom::Instance->currentChatUserId() == "bob");
}

TEST_CASE("who drives reads at once what somebody writes to him and who invites him, and only that") {
    const NewMachine machine;
    TestScreen screen;
    // Needs no inbox: the notices listen to static events, and the tab gets its label by hand. Its
    // line starts out hidden, so a message has to switch it on.
    Object &line = Object::Create("Written"), &drive = Object::Create("Drive");
    UILabel& label = Object::Create("Label", &line).Add<UILabel>();
    line.SetActive(false);
    ActiveText& tab = line.Add<ActiveText>();
    tab.text = &label;
    tab.visibleDuration = 8;
    drive.Add<MessageNotice>().text = &tab;
    const std::vector<IMMessage> messages{{.name = "Bob", .message = "hi"}};
    // The second argument says whether the messages are new. Old ones, which come again after a
    // start, must not disturb the driver.
    InboxManager::OnNewNotification.Raise(1, false, messages); // from before he came
    CHECK(!line.IsActiveItself());
    InboxManager::OnNewNotification.Raise(1, true, messages);
    CHECK(line.IsActiveItself());
    // The invisible U+2068 isolates the message, so that its writing direction doesn't mix with
    // that of the name before it.
    CHECK(label.text == "Bob: \u2068hi");
    // With 81 letters it is one too long: it will be cut to 80 and an ellipsis. First it has to
    // wait, as the message before it keeps its place for about three seconds.
    InboxManager::OnNewNotification.Raise(1, true, {{.name = "Bob", .message = std::string(81, 'x')}});
    CHECK(label.text == "Bob: \u2068hi"); // which he is still reading
    screen.game.Run(3 * 60 + 2);
    CHECK(label.text == "Bob: \u2068" + std::string(80, 'x') + "…");
    // Twenty messages at three seconds each would take sixty. After little more than nine seconds
    // the last one must be showing already, so waiting messages are skipped.
    for (int i = 1; i <= 20; ++i) InboxManager::OnNewNotification.Raise(1, true, {{.name = "Bob", .message = Text(i)}});
    screen.game.Run(9 * 60 + 6);
    CHECK(label.text == "Bob: \u206820"); // he isn't kept busy with old ones for a minute
    CHECK(tab.IsVisible());
    // Nine seconds are longer than the visibleDuration of 8, so the line has gone by itself. A
    // click then brings it back.
    screen.game.Run(9 * 60);
    CHECK(!tab.IsVisible());
    line.Send("OnClick"); // once more
    CHECK(tab.IsVisible());
    // The invitation below names this ID as its receiver.
    ConfigFile::SetUserId("ann");
    drive.Add<InvitationNotice>();
    const ChatMessage invitation{
        .Type = 1, .SenderId = "bob", .SenderName = "Bob", .Time = ChatManager::Now(), .ReceiverId = "ann"};
    ChatManager::OnReceiveChatMessage.Raise("Global", {invitation});
    CHECK(label.text == WithName("{name} invited you, go to garage chat", "Bob"));
}

TEST_CASE("a moderator's warning is marked until it is read") {
    AnnsInbox inbox;
    Object &button = Object::Create("Button"), &notif = Object::Create("Count", &button),
           &mark = Object::Create("Warning", &button);
    // Inactive while the component gets its fields, so that it doesn't set to work before all
    // three are filled.
    button.SetActive(false);
    ShowInboxCount& count = button.Add<ShowInboxCount>();
    count.notif = &notif;
    count.notif_label = &notif.Add<UILabel>();
    count.warningNotif = &mark;
    button.SetActive(true);
    const std::vector<IMMessage> warning{{.type = "banWarning", .time = "5", .userID = "mod", .message = "Be kind"}};
    const FriendPtr moderator = inbox.Know("mod", STATUS_STRANGER);
    moderator->SaveNewMessages(warning);
    // The same message is announced as not new each time. Whether it is marked must therefore
    // depend on its having been read, not on its arrival, or the warning would return at every
    // start.
    const auto isMarked = [&] { // as after each start, when the latest messages come again
        InboxManager::OnNewNotification.Raise(1, false, warning);
        inbox.screen.game.Run(60);
        return mark.IsActiveItself();
    };
    CHECK(isMarked());
    count.OnClick();
    moderator->MarkAsRead();
    CHECK(!isMarked());
}

TEST_CASE("a ban closes the inbox and keeps it closed") {
    AnnsInbox inbox;
    InboxUIHandler::Show();
    // The inbox is already open when the ban comes. The next Show has to close it and give the
    // reason, and after everything is cleared, another Show must still not open it.
    PlayerConfig::isBanned = true;
    InboxUIHandler::Show();
    CHECK(Dialogs::lastMsg);
    GuiManager::ClearGui();
    InboxUIHandler::Show();
    CHECK(!InboxUIHandler::isVisible());
}

namespace {

/// Ann's game among the services, to which others have come.
struct OnlineAnn {
    // The Talker returned by Come isn't kept: it logs in as ann, hears her friends and is gone
    // before her game signs in. The case may begin only once the client's connection is alive.
    OnlineAnn() {
        Come("ann");
        UICamera::screenSize = {1280, 720};
        game.SignIn();
        InboxManager::instance = &client;
        client.object.Add<ChatManager>();
        client.object.Add<GroupsManager>();
        client.object.Add<RizidClubManager>();
        CHECK(game.RunUntil([&] { return client.IsAlive(); }));
    }
    ~OnlineAnn() { GuiManager::ClearGui(); }

    // Logs another player in and waits for the list of friends that the server sends him, so later
    // calls of Hear start after the login. He stays connected only as long as the caller keeps the
    // pointer.
    std::unique_ptr<Talker> Come(const std::string& id) {
        const IMLogin login{.userID = id, .token = "secret of " + id};
        auto talker = std::make_unique<Talker>(services.Port(), "/TolvaneIM/im", login);
        talker->Hear<IMResponeFriends>();
        return talker;
    }

    // The order matters: the services need the machine's folder, and the game needs the services'
    // address. They are taken down in reverse, the game first.
    const NewMachine machine;
    RunningServices services{machine.folder.path};
    StartedGame game{"ann", services.Address()};
    InboxManager& client = Object::Create("Client").Add<InboxManager>();
};

} // namespace

TEST_CASE("what two players write to each other shows at once, and is read where the talk is open") {
    OnlineAnn ann;
    const auto bob = ann.Come("bob");
    bob->Say(IMMessage{.name = "Bob", .to = "ann", .message = "one"});
    // The sender hears his own message back. Taking it here keeps it from being mistaken for a
    // later one.
    bob->Hear<IMMessage>();
    CHECK(ann.game.RunUntil([&] { return ann.client.totalUnreadMsgsCount() == 1; }));

    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(ann.client.GetFriendById("bob"));
    InboxChatRoom& talk = *InboxChatRoom::Instance;
    // No frame has run since OpenChat, so opening the talk must mark its messages as read at once.
    CHECK(ann.client.totalUnreadMsgsCount() == 0);
    struct Listener : Component {
        int rings = 0;
        // Adds 1 only for events that announce something new, so repeated announcements of old
        // messages don't count.
        void OnNotification(int, bool isNew) { rings += isNew; }
    };
    Listener& listener = ann.client.object.Add<Listener>();
    InboxManager::OnNewNotification.Listen(listener, &Listener::OnNotification);
    bob->Say(IMMessage{.name = "Bob", .to = "ann", .message = "two"});
    const auto messages = [&] { return ann.client.GetFriendById("bob")->Messages().size(); };
    CHECK(ann.game.RunUntil([&] { return messages() == 2 && ann.client.totalUnreadMsgsCount() == 0; }));
    CHECK(listener.rings == 0); // she sees it

    // Spaces and the line break around the text must not be sent: bob hears just "three".
    talk.userInput->SetText("  three \n");
    talk.DoSend();
    CHECK(talk.userInput->text == "");
    CHECK(bob->Hear<IMMessage>().message == "two"); // his own comes back to him
    CHECK(bob->Hear<IMMessage>().message == "three");
    CHECK(ann.game.RunUntil([&] { return messages() == 3; }));

    talk.userInput->SetText("and");
    // Makes a fresh Friend with the same ID each time, so an unfinished line has to be kept by ID
    // and not by object.
    const auto open = [&](const char* who) {
        InboxUIHandler::instance->Reset();
        InboxUIHandler::instance->OpenChat(std::make_shared<Friend>(who, who));
    };
    open("bob");
    CHECK(talk.userInput->text == "and"); // he goes on
    open("carl");
    CHECK(talk.userInput->text == "");             // it was for bob
    // Destroys the window together with the talk, so talk must not be used from here on. The
    // unfinished line has to outlive both and appear in the new window's field.
    InboxUIHandler::instance->object.DestroyNow(); // a match begins
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(ann.client.GetFriendById("bob"));
    InboxChatRoom& later = *InboxChatRoom::Instance;
    CHECK(later.userInput->text == "and");

    later._DoBlockFriendOK();
    CHECK(ann.game.RunUntil([&] { return !later.object.IsActive(); }));
    CHECK(messages() == 0);

    // An unfinished line belongs to the player who wrote it as well as to the friend it is for.
    // After another sign-in on the same machine, the talk with the same bob must begin empty.
    ConfigFile::SetUserId("carl"); // who shares the machine
    ann.client.OnSignIn();
    InboxUIHandler::instance->OpenChat(std::make_shared<Friend>("bob", "bob"));
    CHECK(later.userInput->text == "");
}

TEST_CASE("who reads further up in a talk and writes sees his own message") {
    OnlineAnn ann;
    const auto bob = ann.Come("bob");
    // Enough messages to make the talk longer than its view, otherwise it couldn't be dragged away
    // from its end.
    for (int i = 0; i < 20; ++i) bob->Say(IMMessage{.name = "Bob", .to = "ann", .message = Text("message ", i)});
    REQUIRE(ann.game.RunUntil([&] { return ann.client.totalUnreadMsgsCount() == 20; }));
    InboxUIHandler::Show();
    InboxUIHandler::instance->OpenChat(ann.client.GetFriendById("bob"));
    InboxChatRoom& talk = *InboxChatRoom::Instance;
    // The rows need frames to take their places before there is anything to drag.
    ann.game.game.Run(2);
    talk.chatView->Drag(-300);
    CHECK_FALSE(talk.chatView->IsAtEnd());
    talk.userInput->SetText("mine");
    talk.DoSend();
    REQUIRE(ann.game.RunUntil([&] { return ann.client.GetFriendById("bob")->Messages().size() == 21; }));
    ann.game.game.Run();
    CHECK(talk.chatView->IsAtEnd());
}

TEST_CASE("what somebody has written counts no longer as soon as he is muted, and again when he isn't") {
    OnlineAnn ann;
    const auto bob = ann.Come("bob");
    bob->Say(IMMessage{.to = "ann", .message = "one"});
    REQUIRE(ann.game.RunUntil([&] { return ann.client.totalUnreadMsgsCount() == 1; }));
    InboxUIHandler::Show();
    const Object& count = *InboxUIHandler::instance->inboxButton->object.FindChild("Count");
    CHECK(count.IsActive());
    for (const bool isMuted : {true, false}) {
        ann.client.MuteFriend("bob", isMuted);
        // Nobody writes again in between, so the message must stay stored and unread while bob is
        // muted. Only its count goes and comes back.
        CHECK(ann.game.RunUntil([&] { return count.IsActive() != isMuted; }));
    }
}

TEST_CASE("a friend's new name stands in the player's lists at once") {
    OnlineAnn ann;
    const auto bob = ann.Come("bob");
    bob->Say(IMRequestFriendStatus{"ann", STATUS_SEND_REQUEST});
    REQUIRE(ann.game.RunUntil([&] { return ann.client.totalRequestsCount() == 1; }));
    ann.client.AcceptFriendRequest("bob");
    REQUIRE(ann.game.RunUntil([&] { return ann.client.GetFriendById("bob")->isOnline; }));
    ann.services.Answer("/Tolvane/update_name.jsp", "bob", {{"name", "Drift King"}});
    CHECK(ann.game.RunUntil([&] { return ann.client.GetFriendById("bob")->name == "Drift King"; }));
    // The new name must not arrive by replacing the whole friend with a blank one: that he is
    // online was learnt before and has to remain.
    CHECK(ann.client.GetFriendById("bob")->isOnline);
}

TEST_CASE("a friend who has been in the player's room and left it can be invited once more") {
    OnlineAnn ann;
    const RunningRooms rooms;
    const Company company{rooms.server.Address(), {"carl"}};
    Rooms::Client().Connect(rooms.server.Address(), {"game", "3.0", PassOf("game")});
    REQUIRE(ann.game.RunUntil([] { return Rooms::AreConnected(); }));
    // A room can be joined only once the connection stands, so each step waits for the one before.
    Rooms::Client().JoinRoom("house");
    REQUIRE(ann.game.RunUntil([] { return Rooms::AreWeInside(); }));
    const auto bob = ann.Come("bob");
    bob->Say(IMRequestFriendStatus{"ann", STATUS_SEND_REQUEST});
    REQUIRE(ann.game.RunUntil([&] { return ann.client.totalRequestsCount() == 1; }));
    ann.client.AcceptFriendRequest("bob");
    REQUIRE(ann.game.RunUntil([&] { return ann.client.GetFriendById("bob")->isOnline; }));
    InboxUIHandler::Show();
    // Inviting hides the button. The second round checks that opening the talk again brings it
    // back.
    for (int i = 0; i < 2; ++i) {
        InboxUIHandler::instance->OpenChat(ann.client.GetFriendById("bob"));
        InboxChatRoom& talk = *InboxChatRoom::Instance;
        CHECK(talk.inviteButton->IsActive());
        talk.DoInvite();
        ann.game.game.Run();
        CHECK(!talk.inviteButton->IsActive());
    }
    Translations::SwitchLanguageTo(LanguageCode::ES);
    // bob returns the very text of ann's invitation, written in English, while her game now runs
    // in Spanish. AsRead has to recognise it and show it in her language.
    bob->Say(IMMessage{.to = "ann", .message = bob->Hear<IMMessage>().message}); // his game speaks English
    const auto hasRead = [&] {
        // There may be no message yet, and until bob's arrives the last one is ann's own
        // invitation, so the sender is checked before the text.
        const IMMessage* const last = ann.client.GetFriendById("bob")->LastMessage();
        return last && last->userID == "bob" && InboxManager::AsRead(*last).message == "¡Ven a conducir conmigo!";
    };
    CHECK(ann.game.RunUntil(hasRead));
    Translations::SwitchLanguageTo(LanguageCode::EN);

    // An invitation from the chat may come when she is there already.
    InboxUIHandler::instance->OnClose();
    Object::Create("Notice").Add<InvitationNotice>();
    // An invitation to the room where she already is must show nothing, one to another room must.
    // The label is destroyed first so that an earlier one can't pass for the new.
    for (const std::string& room : {Rooms::Client().RoomName(), std::string("elsewhere")}) {
        Dialogs::DestroyLastLabel();
        ChatManager::OnReceiveChatMessage.Raise(
            "Global",
            {{.Type = 1, .SenderId = "bob", .Time = ChatManager::Now(), .ReceiverId = "ann", .RoomName = room}});
        CHECK(bool(Dialogs::lastLabel) == (room == "elsewhere"));
    }
}

TEST_CASE("a moderator forbids and allows, and only what he changes") {
    OnlineAnn ann;
    // Posted to the services' own loop, so that the list of moderators is changed there and not
    // from the test while they run.
    ann.services.services.loop.Post([&] { ann.services.services.moderators = {"ann"}; });
    const auto bob = ann.Come("bob");
    AdminPanel::Open("bob");
    AdminPanel& panel = *Object::FindFirst<AdminPanel>();
    CHECK(ann.game.RunUntil([&] { return panel.playerId->text == "bob"; }));
    ann.game.game.Run();                                                                // the buttons take their places
    // Two quick clicks must count as one change. If the second took the first back, the gift ban
    // would be off again.
    for (int click = 0; click < 2; ++click) ClickOn(*panel.buttons->FindChild("Gift")); // a double click
    const auto first = bob->Hear<IMUpdateBanInfo>();
    CHECK((first.giftBan && !first.pmBan && !first.reviewBan && !first.avatarBan));
    // Two changes right after each other, the second before the first is confirmed. Neither may
    // undo the other: in the end reviews are forbidden and gifts allowed.
    panel.OnReviewBan();
    panel.OnGiftingBan(); // before anybody has answered
    CHECK(ann.game.RunUntil([&] { return !Dialogs::lastProgress; }));
    // Starts with a gift ban in place, so at least one more answer is read, and intermediate
    // states are passed over. An empty answer ends the loop too, but then fails the check for its
    // missing review ban.
    IMUpdateBanInfo last = first;
    while (last.giftBan) last = bob->Hear<IMUpdateBanInfo>(); // an empty one when none comes
    CHECK((last.reviewBan && !last.giftBan));

    // From here on the request can't succeed. The moderator has to be told so by a dialog, and the
    // failed action has to appear in the log.
    ConfigFile::localServices = "http://127.0.0.1:1"; // where nobody answers
    panel.OnGiftingBan();
    CHECK(ann.game.RunUntil([] { return Dialogs::lastMsg.Get() != nullptr; }));
    CHECK(ann.game.game.Logged("player_inspect_action"));
}
