#pragma once

#include "game/core/storage/Stored.h"
#include "platform/scene/Only.h"

class Airborne;
class DetectDonut;
class NetworkRigidbody;
class RizidCalculator;
class TimedObject;
class UILabel;
class WallTapper;
class WheelieTime;

/// What the driver has done in this game: all of it begins anew with the next one.
struct TrickState {
    int experience = 0;                             // that it has won him
    int award = 0;                                  // the latest part of it
    double awarded = -1;                            // when he got that, in game time
    int bulbCount = 0;                              // burst
    bool hasFalconSit = false, hasTigerHit = false; // once a game
    float eventTime = 0;    // seconds for which an event stays on the screen before a running trick may take its place
    float longestDrift = 0; // seconds
    bool isDriftJudged = false; // the present one, which may still go on
};

/// What the driver does besides driving on: it is written into his records, and he reads it at once. Sits beside the
/// session.
class Tricks final : public Component, public TrickState {
public:
    static constexpr Stored<float> bestDrift{"LongestDrift"}; // of all games, in seconds
    static constexpr float ShortestDrift = 0.95f;             // that is worth a word; it reads 1.0
    static std::string SecondsOf(float drift);                // as it is read, with the unit

    static inline Only<Tricks> instance;

    Ref<TimedObject> styleGui; // shows the trick or event; a level may lack it
    Ref<UILabel> xpAnimation;  // experience that he has just won; the same

    // ---- Tricks that last, as his car notices them ----
    Ref<DetectDonut> detectDonut;
    Ref<RizidCalculator> rizidCalculator;
    Ref<WallTapper> wallTapper;
    Ref<WheelieTime> wheelieTime;
    Ref<Airborne> airTime;

    // ---- Events: things of the level tell them ----
    void didDonut();
    void EagleSits();
    void HitBulb();
    void TigerHit();
    void hitHat(NetworkRigidbody& player);
    void bustedSnowman(NetworkRigidbody& player);
    void ShowStyleGuiForGoal();
    void ShowEvent(const std::string& value, const char* picture, const char* word, float seconds);
    void onXPAdded(int xp);

    // ---- For the session ----
    void Watch(Object& car); // the player's
    void BeginAnew();
    void KeepBestDrift() const; // at the end, too: he may not have been praised for it
    void Hide();                // the ranking takes its place
    void disableXpAnimation();

    static void Describe(Description<Tricks>& tricks);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void ShowEvent(int count, const char* picture, const char* word, float seconds);
    void JudgeDrift();
};
