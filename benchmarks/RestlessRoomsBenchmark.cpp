#include "benchmarks/Benchmark.h"
#include "benchmarks/Possessions.h"
#include "benchmarks/RestlessHands.h"
#include "game/backend/LocalServices.h"
#include "game/backend/gamedata/GameData.h"
#include "game/cars/NetworkRigidbody.h"
#include "game/core/scene/IsGarage.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/QuickPlay.h"
#include "game/multiplayer/match/Match.h"
#include "game/multiplayer/rooms/RoomJoiner.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/GoToFirstScene.h"
#include "game/session/hud/Hud.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "platform/audio/Audio.h"
#include "platform/base/Content.h"
#include "platform/base/Random.h"
#include "platform/device/Account.h"
#include "platform/input/Input.h"
#include "platform/net/NetworkView.h"
#include "platform/render/Camera.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "tests/support/ConeDriver.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"
#include "tests/support/Wanderer.h"

#include <atomic>
#include <cstdio>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Six whole games on one machine play with each other as restless people do: they look for a game, join one from the
// list, open rooms, drive, leave, start again, and lose their connection. It fails when one of them logs an error, sees
// a car that nobody drives, misses one that somebody drives, leads a room that another one leads, sees another clock,
// place or number of cones than the driver himself, or keeps more and more of anything:
//
//     benchmark "six restless players, an hour"
//     benchmark "six restless players, minutes"     five

namespace {

/// What each game tells of itself, so that the others can compare it with what they see. They all share this memory.
struct Truth {
    std::atomic<std::size_t> leads;        // the room; 0: none
    std::atomic<std::size_t> room;         // where he drives in a match; 0: nowhere
    std::atomic<int> left = -1, cones = 0; // seconds of the match; -1: it isn't counted
    std::atomic<float> x = 0, z = 0;       // metres, of his car
};
using Truths = std::array<Truth, 6>;

class RestlessGuest {
public:
    RestlessGuest(int number, Truths& truths)
        : name("guest" + std::to_string(number)), truths(truths), mine(truths.at(std::size_t(number - 1))) {
        Account::id = "player-" + name;
        Account::name = name;
        Debug::SetSink([this](Debug::Level level, std::string_view line) {
            const bool isUsual =
                line == "Game data uploader error : Empty File"; // two at a time: nothing is left for one
            if (level == Debug::Level::Error && !isUsual) Complain(line);
        });
        Random::Seed(std::uint32_t(number));
        UICamera::screenSize = {1280, 720};
        services.Start();
        services.WaitUntilReady();
        GameManager::Instance();
        Object::Spawn("startup/StartUp");
        ProgressLoadingLevel::loadLevel(NetworkChecker::sceneToLoad());
    }
    ~RestlessGuest() {
        Rooms::End();
        TellNothing();
        GameData::DestroyAll();
    }

    bool Play(double seconds) {
        const double end = Time::RealNow() + seconds;
        Run(Random::Between(3, 8));
        while (Time::RealNow() < end) {
            if (!IsGarage(Scene::Name())) GoBack();
            after.push_back(Possessions::Now());
            Say("in the garage");
            Click(Random::Between(5, 20));
            if (IsGarage(Scene::Name())) FindGame();
            for (int things = 1 + Random::Below(4); things > 0 && !IsGarage(Scene::Name()); --things) Fidget();
        }
        if (const std::string more = Possessions::WhatGrows(after); !more.empty()) Complain("more and more " + more);
        return isContent;
    }

private:
    void FindGame() {
        const OnlineGame& game = OnlineGames::All()[std::size_t(Random::Below(int(OnlineGames::All().size())))];
        const auto rooms = NetworkLobby::LobbyRooms.Sorted();
        const int wish = Random::Below(4);
        if (wish == 0) {
            GuiManager::SetGui("single_player_gui");
            GuiManager::PushGui("online_rooms", "single_player_gui");
            Run(4);
            const auto open = NetworkLobby::LobbyRooms.Sorted();
            Say(Text("sees ", open.size(), " rooms"));
            if (!open.empty()) RoomJoiner::Join(open[std::size_t(Random::Below(int(open.size())))]);
            Run(6);
        } else if (wish == 1) {
            GuiManager::SetGui("single_player_gui");
            GuiManager::PushGui("online_CreateGame", "single_player_gui");
            Run(1);
            if (Object* const page = Object::Find("online_CreateGame")) page->Send("OnApply");
            Run(Random::Between(4, 12));
        } else {
            Say("looks for " + game.name);
            GuiManager::ClearGui();
            NetworkLobby::Instance->StartQuickPlay(game);
        }
        const double end = Time::RealNow() + 45;
        while (IsGarage(Scene::Name()) && Time::RealNow() < end) {
            if (Object* const room = Object::Find("online_multiplayer_players"); room && Random::Chance(0.5f))
                room->Send("GetReady");
            Run(1);
            if (wish < 2 && !Rooms::AreWeInside()) return;
        }
        if (IsGarage(Scene::Name())) Complain("finds no game in 45 seconds");
    }

    void Fidget() {
        if (GameSession* const session = GameSession::instance.Get(); session && session->playerCar) {
            if (Random::Chance(0.5f)) session->playerCar->GetOrAdd<ConeDriver>();
            else session->playerCar->GetOrAdd<Wanderer>();
        }
        Click(Random::Between(5, 40));
        if (IsGarage(Scene::Name())) return;
        switch (Random::Below(5)) {
        case 0:
            Say("leaves the room");
            Rooms::Client().LeaveRoom();
            break;
        case 1:
            Say("starts again");
            if (GUIManager::instance) GUIManager::instance->Restart();
            break;
        case 2: Hang(); break;
        case 3: LoseConnection(); break;
        default: break;
        }
        Run(3);
    }

    /// His machine hangs, but its line holds.
    void Hang() {
        Say("hangs");
        TellNothing();
        std::this_thread::sleep_for(std::chrono::seconds(8 + Random::Below(10)));
    }

    /// Where the others are still there, he mostly goes back to them.
    void LoseConnection() {
        Say("loses the connection");
        Rooms::disconnected.Raise(RoomFarewell::Lost);
        Rooms::Client().Disconnect();
        const auto isAsked = [] { return Dialogs::lastMsg && Dialogs::lastMsg->name.ends_with("BackToMatch"); };
        for (int moments = 0; moments < 40 && !isAsked(); ++moments) Run(0.5f);
        if (!isAsked() || Random::Chance(0.2f)) return;
        Say("goes back to the others");
        Run(2); // he reads it
        if (!isAsked()) return;
        Dialogs::lastMsg->Get<Message>()->Press(0);
        const double end = Time::RealNow() + 45;
        while (Time::RealNow() < end && !Match::Running() && !Dialogs::lastMsg) Run(0.5f);
        if (Match::Running()) Say("is back");
        else if (Dialogs::lastMsg) Say("reads " + Dialogs::lastMsg->name);
        else Complain("neither comes back to the others nor reads why");
    }

    void Click(float seconds) {
        fidgets = true;
        Run(seconds);
        fidgets = false;
        hands.LetGo();
        const std::string held = RestlessHands::ComeBack([this](float moment) { Run(moment); });
        if (!held.empty()) Complain("can't go on: " + held);
    }

    void GoBack() {
        Say("goes back");
        Object::Create("exit").Add<GoToFirstScene>().OnPress(true);
        const double end = Time::RealNow() + 40;
        while (!IsGarage(Scene::Name()) && Time::RealNow() < end) Run(0);
        if (!IsGarage(Scene::Name())) Complain("never comes back to the garage");
        Run(3); // until the shutter is open
    }

    void Run(float seconds) {
        const double end = Time::RealNow() + seconds;
        do {
            loop.RunFrame(1 / 60.0f);
            LookAround();
            nextFrame =
                std::max(nextFrame, Clock::now() - std::chrono::milliseconds(500)) + std::chrono::microseconds(16667);
            std::this_thread::sleep_until(nextFrame);
        } while (Time::RealNow() < end);
    }

    // ---- What he sees of the others ----

    void TellNothing() { mine.leads = mine.room = 0; }

    void Tell() {
        const std::size_t room =
            Rooms::AreWeInside() ? std::hash<std::string>()(Rooms::Client().RoomName()) : std::size_t();
        mine.leads = Rooms::AreWeInside() && Rooms::Client().IsMaster() ? room : 0;
        const GameSession* const session = GameSession::instance.Get();
        const bool plays = room != 0 && Match::Running() && session && session->gameStarted && !session->isGameOver;
        mine.left = plays && !session->isFreeMode ? int(session->gameTime) : -1;
        mine.cones = PlayerKeys::Score.In(Rooms::Client().Me().properties);
        if (plays && session->playerCar) {
            mine.x = session->playerCar->Position().x;
            mine.z = session->playerCar->Position().z;
        }
        mine.room = plays && session->playerCar ? room : 0;
    }

    /// Empty: he sees the other's car, cones and clock as the other one does.
    std::string WhatDiffersFor(const RoomPlayer& player) const {
        const Truth& his = truths.at(std::size_t(player.nickname.back() - '1'));
        if (&his == &mine || mine.room == 0 || his.room != mine.room) return "";
        constexpr int late = 4;   // seconds
        constexpr float far = 60; // metres, which a car drives in two
        const Object* const car = Match::CarOf(&player);
        if (car && std::hypot(car->Position().x - his.x, car->Position().z - his.z) > far) return "is elsewhere";
        if (his.left >= 0 && mine.left >= 0 && std::abs(his.left - mine.left) > late) return "has another clock";
        return PlayerKeys::Score.In(player.properties) == his.cones ? "" : "counts other cones";
    }

    /// All take a moment: cars come after their drivers, and go with them.
    void LookAround() {
        std::string wrong;
        Tell();
        if (mine.leads != 0 &&
            std::ranges::count_if(truths, [this](const Truth& other) { return other.leads == mine.leads; }) > 1)
            wrong = "somebody else leads here, too";
        if (Match::Running() && Rooms::AreWeInside()) {
            for (const NetworkRigidbody* car : NetworkRigidbody::all)
                if (!car->IsMine && !car->object.Get<NetworkView>()->Owner()) wrong = "nobody drives " + car->CarName;
            for (const auto& [number, player] : Rooms::Client().players) {
                const bool drives =
                    PlayerKeys::LevelIsLoaded.In(player.properties) && !PlayerKeys::Watcher.In(player.properties);
                if (drives && !Match::CarOf(&player)) wrong = player.nickname + " has no car";
                else if (const std::string other = WhatDiffersFor(player); !other.empty())
                    wrong = player.nickname + " " + other;
            }
        }
        if (std::exchange(wrongNow, wrong) != wrong) wrongSince = Time::RealNow();
        if (wrong.empty() || Time::RealNow() < wrongSince + 10) return;
        Complain(wrong);
        wrongSince = 1e18;
    }

    void Say(const std::string& what) const {
        std::printf("%5.0f s  %s %s  (%s, %s, %zu players, %zu KB)\n", Time::RealNow(), name.c_str(), what.c_str(),
                    Scene::Name().c_str(), Rooms::Client().RoomName().c_str(), Rooms::Client().players.size(),
                    after.empty() ? 0 : after.back().kilobytes);
        std::fflush(stdout);
    }
    void Complain(std::string_view what) {
        isContent = false;
        Say("COMPLAINS: " + std::string(what));
    }

    void ReadInput() {
        Input::BeginFrame();
        if (fidgets) hands.Fidget();
    }

    static GameSettings Settings(RestlessGuest& guest) {
        Content::Open(CONTENT);
        GameSettings settings;
        settings.readInput = [&guest] { guest.ReadInput(); };
        settings.draw = [] { Audio::Update(Camera::Main() ? Camera::Main()->object.WorldPose() : Pose()); };
        settings.fixedFrame = 1 / 60.0f;
        return settings;
    }

    const std::string name;
    Truths& truths;
    Truth& mine;
    using Clock = std::chrono::steady_clock;
    Clock::time_point nextFrame; // others can't play faster than the clock on the wall
    LocalServices services;
    GameLoop loop{Settings(*this)};
    RestlessHands hands;
    bool fidgets = false; // he clicks on anything
    bool isContent = true;
    std::string wrongNow;
    double wrongSince = 0;
    std::vector<Possessions> after; // each visit to the garage
};

double PlayTogether(double seconds) {
    std::printf("\n");
    std::fflush(stdout);
    const TestFolder folder;
    void* const shared = mmap(nullptr, sizeof(Truths), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::runtime_error("no memory that games can share");
    Truths& truths = *new (shared) Truths{};
    std::vector<pid_t> games;
    for (int number = 1; number <= 6; ++number) {
        const pid_t game = fork();
        if (game != 0) {
            games.push_back(game);
            continue;
        }
        bool isContent = false;
        try {
            isContent = RestlessGuest(number, truths).Play(seconds);
        } catch (const std::exception& error) {
            std::printf("guest%d ends: %s\n", number, error.what());
        }
        std::fflush(stdout);
        _exit(isContent ? 0 : 1);
    }
    int unhappy = 0;
    for (const pid_t game : games) {
        int status = 0;
        waitpid(game, &status, 0);
        if (WIFSIGNALED(status)) std::printf("a game has crashed\n");
        unhappy += status != 0;
    }
    if (unhappy > 0) throw std::runtime_error(std::to_string(unhappy) + " of the players complain");
    return seconds * 1000;
}

} // namespace

static const Benchmark restless[] = {
    {"six restless players, an hour", [] { return PlayTogether(3600); }},
    {"six restless players, minutes", [] { return PlayTogether(300); }},
};
