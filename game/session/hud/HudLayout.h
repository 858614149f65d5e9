#pragma once

#include "platform/ui/UIWidget.h"

// Parts of the display that make room for others.

/// Puts its object into another corner while there are pedals on the screen, which would cover it.
class RoomForPedals : public Component {
public:
    Vector2 corner, offset;   // as `from` and `offset` of its UIArea
    bool mirrors = false;     // there, in Arabic: the pedals don't
    bool followsThem = false; // to the left when the player has swapped the sides

    static void Describe(Description<RoomForPedals>& room);
    void OnStart() override;
    void OnFrame() override;

private:
    std::vector<Ref<Object>> pedals;                            // any of them
    std::tuple<Vector2, Vector2, Vector2, Vector2, bool> usual; // where it lies without them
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

/// Moves down what the rear mirror would cover.
class RoomForMirror : public Component {
public:
    Ref<Object> mirror;
    float moved = 100; // screen units

    static void Describe(Description<RoomForMirror>& room) {
        room.Fields<&RoomForMirror::mirror, &RoomForMirror::moved>();
    }
    void OnStart() override { usualHeight = object.Get<UIArea>()->offset.y; }
    void OnFrame() override { object.Get<UIArea>()->offset.y = usualHeight - (mirror->IsActive() ? moved : 0); }

private:
    float usualHeight = 0;
};

/// Puts the abilities that there are side by side.
class AbilityRow : public Component {
public:
    static void Describe(Description<AbilityRow>&) {}
    void OnFrame() override;
};
