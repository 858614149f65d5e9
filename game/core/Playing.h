#pragma once

#include "game/core/GameChoice.h"
#include "platform/scene/Event.h"

class Abilities;
class CarControl;
class NetworkRigidbody;
class pickableObject;

/// What is played now, for everybody who only asks: `Playing::Now().IsReplay`. The level's session is what tells, and
/// the only one who writes it. Where there is none, as in the garage, one is free, without a car, a cone and a clock.
struct Playing {
    static const Playing& Now();
    static inline Event<> begins; // a new game does: whoever keeps something of the last one listens and forgets it

    // ---- What ----
    enum GameMode { FreeMode, TimetrialMode, MultiplayerMode, PathMode, RaceMode } gameMode = FreeMode;
    GameChoice choice;
    bool isFreeMode = false; // driving without a goal, alone or in a room
    bool isVantrel = false;  // others are after the same cones
    bool isWatcher = false;  // the player looks on
    bool IsReplay = false;   // a replay plays itself in this level

    bool IsTrial() const { return gameMode == TimetrialMode && !isVantrel; } // for cones, alone
    bool IsAgainstClock() const { return gameMode == TimetrialMode || (gameMode == MultiplayerMode && !isFreeMode); }

    // ---- How far it is ----
    bool gameStarted = false; // the clock runs
    bool isWayFree = false;   // from "Go!" on, a second before that
    bool isGameOver = false;
    bool gamePaused = false;
    bool IsGoingOn() const { return isWayFree && !gamePaused && !isGameOver; }
    float CurrentTime = 0;  // seconds; a replay moves it forwards and back
    float gameTime = 30;    // seconds left to play, in games against the clock
    float speed = 1;        // of a replay; negative is backwards
    bool isJumping = false; // a replay passes over what happened without showing it

    // ---- Seconds since the last frame, also in a replay that rests: it may have jumped ----
    static float SettlingDelta(); // for what has to settle
    static float UnslowedDelta(); // the same for a view that keeps its pace in slow motion; in a pause it rests, too

    // ---- The player's car and his cone ----
    Ref<Object> playerCar;
    Ref<NetworkRigidbody> rigidPlayer;
    Ref<CarControl> carControl;
    Ref<Abilities> abilities; // what he can do besides driving
    Ref<Object> nextCone;     // the one of the level, which moves from place to place
    Ref<pickableObject> nextConePickable;
    Object* StandingCone() const; // null while there is none to take
};
