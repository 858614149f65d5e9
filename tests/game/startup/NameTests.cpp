#include "game/core/ConfigFile.h"
#include "game/social/messaging/InboxManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/social/players/Players.h"
#include "game/startup/PlayerName.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/device/Network.h"
#include "platform/ui/UIInput.h"
#include "tests/support/StartedGame.h"

namespace {

struct Player {
    Player() : start("ann", "") {
        Account::SignIn();
        Network::setting = Network::Setting::Off;
        PlayerPrefsWrapper::SelectProfile("ann");
        Object::Create("Screens").Add<GuiManager>();
    }
    ~Player() { Network::setting = Network::Setting::Auto; }

    NewMachine machine;
    StartedGame start;
};

std::string Value(const char* key) { return PlayerPrefsWrapper::GetString(key); }

/// Presses a button of the dialog in front, after writing into it.
void Reply(Player& player, const std::string& text, std::size_t button = 0) {
    const std::vector<Message*> open = Object::FindAll<Message>(); // with the word that says why he is asked again
    const auto asks = std::ranges::find_if(open, [](const Message* one) { return !one->Inputs.empty(); });
    REQUIRE(asks != open.end());
    const Message& message = **asks;
    message.Inputs[0]->SetText(text);
    message.Buttons[button]->OnPress(true);
    player.start.game.Run();
}

} // namespace

TEST_CASE("whoever has no name gets one") {
    const struct {
        const char *before, *after;
    } cases[] = {{"", "Ann"}, {"player", "Ann"}, {"Player", "Player"}, {"Drift Queen", "Drift Queen"}};
    for (const auto& [before, after] : cases) {
        CAPTURE(before);
        Player player;
        PlayerPrefsWrapper::SetString("playerName", before);
        Object::Create("garage").Add<EnterNameChecker>();
        player.start.game.Run();
        CHECK(Value("playerName") == after);
        CHECK(Value("GUI").size() == 36);
    }
}

TEST_CASE("a name that only begins like the game's own is the player's") {
    for (const char* given : {"player", "player1234", "Player7"}) CHECK(IsNumberedName(given));
    for (const char* own : {"PlayerKing", "player 7", "Noura", ""}) CHECK_FALSE(IsNumberedName(own));
}

TEST_CASE("who has no name of his own is asked once, before he meets others") {
    Player player;
    Account::name.clear();
    Object::Find("Screens")->Add<EnterNameChecker>();
    player.start.game.Run();
    CHECK(Value("playerName").starts_with("player"));
    CHECK(InboxManager::IsNamed()); // his messages arrive from the first minute

    int opened = 0;
    const auto open = [&](const auto& again) -> void {
        if (!EnterNameChecker::AsksBefore([&] { again(again); })) ++opened;
    };
    open(open);
    CHECK(opened == 0);
    Reply(player, " Drift Queen ");
    CHECK(opened == 1);
    CHECK(Value("playerName") == "Drift Queen");
    open(open);
    CHECK(opened == 2);
}

TEST_CASE("who has a new name has its first letter at once, whatever the servers call him") {
    Player player;
    PlayerFace& face = Object::Create("face").Add<PlayerFace>();
    face.letter = Object::Create("letter").Add<UILabel>();
    PlayerPrefsWrapper::SetString("playerName", "Noura");
    face.Show(ConfigFile::UserId(), "player123");
    CHECK(face.letter->text == "N");
    face.Show("bob", "Bob");
    CHECK(face.letter->text == "B");
    face.Show("ali", "﷽ علي");
    CHECK(face.letter->text == "ب"); // the whole sign is ten times as wide as a picture
}

TEST_CASE("a screen for players who can be reached asks for an address until it gets one, also in a pause") {
    Player player;
    TimeScale pause;
    pause.Set(0);
    EnterEmailChecker& button = Object::Create("Credit").Add<EnterEmailChecker>();
    GuiManager::SetGui(&button.object);
    button.OnClick();
    Reply(player, "ann");
    CHECK(Value("playerEmail").empty());
    CHECK(!Dialogs::lastMsg);
    CHECK(Dialogs::lastLabel); // says why
    player.start.game.Run(60);
    REQUIRE(Dialogs::lastMsg); // with what he wrote
    CHECK(Dialogs::lastMsg->Get<Message>()->Inputs[0]->Text() == "ann");
    Reply(player, " ann@example.com");
    CHECK(Value("playerEmail") == "ann@example.com");
    player.start.game.Run(60);
    CHECK(!Dialogs::lastMsg);
}

TEST_CASE("who opens the question for his address himself, before it comes back, goes on writing in it") {
    Player player;
    EnterEmailChecker& button = Object::Create("Credit").Add<EnterEmailChecker>();
    GuiManager::SetGui(&button.object);
    button.OnClick();
    Reply(player, "ann");
    button.OnClick();
    const Ref<Object> question = Dialogs::lastMsg;
    player.start.game.Run(90);
    CHECK(question);
}

static AccountPage& OpenAccount() {
    Object& account = Object::Create("account");
    account.SetActive(false);
    AccountPage& page = account.Add<AccountPage>();
    page.PlayerName = Object::Create("name").Add<UILabel>();
    page.PlayerEmail = Object::Create("email").Add<UILabel>();
    account.SetActive(true);
    return page;
}

TEST_CASE("who is forbidden to write keeps his name, and reads why") {
    Player player;
    ChoosePlayerName("Ann");
    AccountPage& page = OpenAccount();
    page.EditPlayerName();
    PlayerConfig::isBanned = true; // while he writes
    Reply(player, "Anna");
    CHECK(page.PlayerName->text == "Ann");
    CHECK(Value("playerName") == "Ann");
    CHECK(Dialogs::lastMsg);
    PlayerConfig::isBanned = false;
    page.EditPlayerName();
    Reply(player, "Anna");
    CHECK(page.PlayerName->text == "Anna");
}

TEST_CASE("a player changes his address, also in a pause, and sees it") {
    Player player;
    TimeScale pause;
    pause.Set(0);
    AccountPage& page = OpenAccount();
    page.EditPlayerEmail();
    Reply(player, "ann");
    player.start.game.Run(60);
    REQUIRE(Dialogs::lastLabel); // says why it asks again
    constexpr std::size_t cancel = 1;
    Reply(player, "ann", cancel);
    CHECK_FALSE(Dialogs::lastLabel);
    page.EditPlayerEmail();
    Reply(player, "ann@");
    player.start.game.Run(60);
    Reply(player, "ann@example.com "); // it asked again
    CHECK(Value("playerEmail") == "ann@example.com");
    CHECK(page.PlayerEmail->text == "ann@example.com");
}

TEST_CASE("an input keeps what the player writes, in the profile that it is for") {
    Player player;
    const auto inputFor = [](const std::string& profile) -> UIInput& {
        Object& object = Object::Create("input");
        object.SetActive(false);
        UIInput& input = object.Add<UIInput>();
        SetUsername& keeper = object.Add<SetUsername>();
        keeper.key = "team";
        keeper.profileKey = profile;
        object.SetActive(true);
        return input;
    };
    UIInput& own = inputFor("");
    CHECK(own.text.empty());
    own.OnInput("Foxes");
    CHECK(Value("team") == "Foxes");

    UIInput& other = inputFor("Profile2");
    CHECK(other.text == "Profile2");
    CHECK(!PlayerPrefsWrapper::HasKeyInProfile("Profile2", "team")); // only shown
    other.SetText("");
    other.OnInput("Owls");
    CHECK(PlayerPrefsWrapper::GetStringFromProfile("Profile2", "team") == "Owls");
    CHECK(Value("team") == "Foxes");
}
