#pragma once

#include "game/core/data/Catalogue.h"
#include "game/garage/looks/CarLooks.h"
#include "platform/scene/Only.h"

#include <string>
#include <vector>

class NetworkRigidbody;
class RacingLine;
struct RoomPlayer;

/// A driver of the game's own.
struct AICarData {
    static constexpr const char *table = "aiCarsList", *kind = "AICarData";

    std::string name, model; // for people; his template below "AICars", in the folder of each difficulty

    static void Describe(Description<AICarData>& car) { car.Fields<&AICarData::name, &AICarData::model>(); }
};
using AICarListData = Catalogue<AICarData>;

/// An opponent who is after the same cones as the player.
class FollowCone : public Component {
public:
    static inline std::vector<FollowCone*> allInstances; // in the order of their creation

    static constexpr const char* amongFriends = "Easy/"; // folder of those who lap while friends drive freely

    std::string name; // as the catalogue has it
    CarLooks looks;
    float lead = 0; // cones that he is content to have more than the player

    struct AIPlayerInfo {
        std::string name;
        int score = 0;
        int car = 0; // its number in the session; the player's own is 0
    };
    /// With the player, who comes before others that have as many; the best one comes last.
    static std::vector<AIPlayerInfo> GetRanking(const std::string& playerName, int playerScore);

    /// Of the player when he has that many cones; 1 is the best.
    static int PlaceOf(int playerScore);

    static void NewCone(Object* cone);           // all go there
    static void SetracingLine(RacingLine& line); // all follow it, from where they stand

    /// Who has far more cones than the player takes it easier and looks longer for the next one, who has fewer hurries.
    static void KeepTogether(int playerScore);

    static void Describe(Description<FollowCone>& chaser);
    void OnCreate() override;
    void OnDestroy() override { std::erase(allInstances, this); }
};

/// Brings the opponents into a game that has some.
class InstantiatePrefab : public Component {
public:
    static inline Only<InstantiatePrefab> instance;

    // Models of the catalogue, all of which drive races
    std::vector<std::string> cars;    // who is after the player's cones
    std::vector<std::string> sliders; // who drives a painted path ahead of him; below "AICars/Path"

    void InitAI();

    /// While friends drive freely on a race course, opponents lap it. The room's master calls this each second, and has
    /// each friend's machine drive as many.
    void KeepLapping();

    /// From the master, to everybody: this player's machine drives that one of the racers.
    void createAIOnClient(RoomPlayer* player, std::string carModel, Vector3 pos, Quaternion rot);

    static void Describe(Description<InstantiatePrefab>& opponents);
    void OnCreate() override { instance = this; }

private:
    static NetworkRigidbody* Create(const std::string& driver, int number, const Pose& start); // null when it failed
    std::vector<int> Hosts() const;
    void MakeRoomFor(std::size_t hosts);

    struct Order { // to drive a racer
        int player = 0;
        double until = 0; // real time at which his car should be there
    };
    std::vector<Order> orders;  // by racer
    std::size_t knownHosts = 1; // machines that share them
};
