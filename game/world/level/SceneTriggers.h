#pragma once

#include "platform/render/MeshRenderer.h"
#include "platform/scene/Object.h"

class RoomTrigger;

// Parts of a level that answer to cars that pass.

/// Is there only while one drives freely. In a trial it would be in the way, or its light would be taken for a cone's.
class OnlyWhenRoaming : public Component {
public:
    static void Describe(Description<OnlyWhenRoaming>& /*object*/) {}
    void OnCreate() override;

private:
    void BeginAnew();
};

/// Leaves its place to the players when there are several.
class OnlyWhenAlone : public Component {
public:
    static void Describe(Description<OnlyWhenAlone>& /*object*/) {}
    void OnCreate() override;

private:
    void BeginAnew();
};

/// Looks one way from outside, and another way to the player who is inside, so that his view follows him in.
class MysteryRoom : public Component {
public:
    Ref<Object> top, bottom; // seen while he is outside, and inside

    void CarEnteredRoom(RoomTrigger& room);
    void CarExitedRoom(RoomTrigger& room);

    static void Describe(Description<MysteryRoom>& room);
    void OnCreate() override;
    void OnStart() override { ShowSide(); }
    void OnFrame() override;

private:
    void BeginAnew();
    void ShowSide();

    std::vector<Ref<RoomTrigger>> activeRooms; // that he is in now
    float looked = 0;                          // the moment of a replay that rests
};

/// One of the volumes that make up the inside of the MysteryRoom above it.
class RoomTrigger : public Component {
public:
    static void Describe(Description<RoomTrigger>& /*room*/) {}
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
};

/// Shows its object's mesh only while something is there.
class ToggleObjectTrigger : public Component {
public:
    Ref<MeshRenderer> seen;

    static void Describe(Description<ToggleObjectTrigger>& trigger);
    void OnCreate() override;
    void OnStart() override { Hide(); }
    void OnTriggerEnter(Collider&) override { seen->SetEnabled(true); }
    void OnTriggerExit(Collider&) override { Hide(); }

private:
    void Hide() { seen->SetEnabled(false); }
};

/// Switches an object on when the player's clock comes into a part of the day, for as long as the level lasts. In a
/// replay the clock of the drive counts.
class EnableInDuration : public Component {
public:
    Ref<Object> go;
    std::string from, to; // "20:00"; the part ends before midnight

    static void Describe(Description<EnableInDuration>& part);
    void OnStart() override;

    static bool AreUpToDate(); // else the level has to be loaded anew: it never gets day again by itself
    static bool IsWithin(std::string_view from, std::string_view to, float hour); // throws for what is no time

private:
    bool IsNow() const;
    Routine Watch();
};

/// Switches objects on for a moment when a car drives through.
class EnableByTrigger : public Component {
public:
    std::vector<Ref<Object>> gos;
    float duration = 3; // seconds

    static void Describe(Description<EnableByTrigger>& trigger);
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    Routine SwitchOff();

    float since = 0; // in the game's or the replay's seconds
};
