#pragma once

#include "platform/scene/Object.h"

class Animation;
class Walker;

/// Walks to where the player taps the ground.
class WalkAtClick : public Component {
public:
    Ref<Object> pointObject;      // marks where it goes
    Ref<Object> locomotionObject; // has the clips "walk" and "idle"
    float reachDist = 0.5f;       // metres from there at which it has arrived
    float rayLength = 100;
    float speed = 1.3f;                                  // m/s
    std::vector<std::string> excludeObjectsHasComponent; // what carries one of these is no ground

    static void Describe(Description<WalkAtClick>& walker);
    void OnStart() override;
    void OnFrame() override;

private:
    void Choose();
    void Show(const std::string& clip);

    Ref<Walker> agent;
    Ref<Animation> anim_;
    std::string walkAnim, idleAnim; // empty: it has none
    bool isOnItsWay = false;
};

/// Turns to whom the player taps, who turns as well: somebody with a "DialogSystemComponent".
class ChatOnClick : public Component {
public:
    enum class ChattingState { Idle, Aiming, ShowDialogs } state = ChattingState::Idle;
    float rayLength = 100;
    float AimSpeed = 2; // share of the way, a second

    static void Describe(Description<ChatOnClick>& chat);
    void OnFrame() override;

private:
    void Pick();
    void Aim();

    Ref<Object> currentPickedObject;
};
