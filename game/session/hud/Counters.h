#pragma once

#include "game/core/text/Languages.h"
#include "platform/ui/UIPlate.h"

class GameSession;

/// A number on a plate: cones, which the session writes, or the time left. It beats when it changes; time only does so
/// in the last ten seconds, when its plate is red and it ticks, ever higher.
class CounterPlate : public Component {
public:
    bool isTime = false;
    Ref<UIPlate> plate;
    Ref<UILabel> label;

    static constexpr int callOrder = 10; // after who writes it
    static void Describe(Description<CounterPlate>& counter);
    void OnEnable() override { OnLateFrame(); } // it is drawn in the same frame
    void OnLateFrame() override;

private:
    std::string shown;
};

/// Counts up to what its label says when it appears, with a tick at each step.
class RisingNumber : public Component {
public:
    float seconds = 0.8f; // of the way

    static constexpr int callOrder = 10; // after who writes it
    static void Describe(Description<RisingNumber>& number) { number.Fields<&RisingNumber::seconds>(); }
    void OnEnable() override { passed = 0, shown = 0; }
    void OnLateFrame() override;

private:
    float passed = 0;
    int goal = 0, shown = 0;
};

/// Puts its object into another corner while there are pedals on the screen, which would cover it.
class RoomForPedals : public Component {
public:
    Vector2 corner, offset; // as `from` and `offset` of its UIArea
    bool mirrors = false;   // there, in Arabic: the pedals don't

    static void Describe(Description<RoomForPedals>& room);
    void OnStart() override;
    void OnFrame() override;

private:
    std::vector<Ref<Object>> pedals; // any of them
    Vector2 usualCorner, usualPivot, usualOffset;
    bool usuallyMirrors = true;
};

/// Moves down what stands in the middle of the top where the abilities are there, too, and reach as far.
class RoomForAbilities : public Component {
public:
    Ref<UIArea> abilities;
    float moved = 88; // screen units

    static void Describe(Description<RoomForAbilities>& room) {
        room.Fields<&RoomForAbilities::abilities, &RoomForAbilities::moved>();
    }
    void OnFrame() override;
};

/// Puts the abilities that there are side by side.
class AbilityRow : public Component {
public:
    static void Describe(Description<AbilityRow>&) {}
    void OnFrame() override;
};

/// What is played and how far it is, in the pause and at the end. A game without a goal shows only how long it has
/// lasted.
class GameSummary : public Component {
public:
    Ref<UILabel> title, timeLeft, cones, driven, experience; // each may be missing
    Ref<UILabel> result;                                     // how it has ended
    Ref<UILabel> fines, score;                               // of a race
    Ref<Object> first;                                       // button that the keys begin at
    Ref<Object> nextPath;                                    // button to it
    std::vector<Ref<Object>> notInReplays;                   // which have controls of their own in these places

    static void Describe(Description<GameSummary>& summary);
    void OnEnable() override;
    void OnFrame() override;

private:
    void Fill(const GameSession& session);

    LanguageCode language = LanguageCode::N; // of what stands there
};
