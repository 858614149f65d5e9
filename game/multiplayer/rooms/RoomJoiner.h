#pragma once

#include "game/ui/screens/InFront.h"
#include "game/ui/screens/Manager.h"
#include "platform/net/rooms/RoomValues.h"

/// Leads the player into a room that he has picked from a list, or tells him why that can't be. It asks for the room's
/// password if there is one. From a level he goes to the garage first. Its object lives as long as that takes; only the
/// latest wish counts, and a step back takes it back.
class RoomJoiner final : public InFront {
public:
    static void Join(const RoomListing& room);
    static void Join(const std::string& room); // of which only the name is known, as friends tell it
    static void Return(const RoomListing& room, const std::string& password); // where he was when his line broke
    static bool IsOnTheWay() { return Object::FindFirst<RoomJoiner>(); }
    static void Stop(); // he has turned to something else

    // ---- Messages of the question for the password ----
    void OnPasswordSubmit(std::string typed);
    void OnPasswordCancel() { object.Destroy(); }

    static void Describe(Description<RoomJoiner>& joiner);
    void StepBack() override { GiveUp(); }
    void OnCreate() override;
    void OnDestroy() override;

private:
    Routine GoToGarage();
    void GiveUpLater();
    void GetNoAnswer();
    void GiveUp();
    Routine Begin();
    Routine Find(std::string name);
    void Check(const std::string& password);
    Routine Enter(std::string password);
    void OnJoined();
    void OnRefused(RoomRefusal why);
    void OnLost(RoomFarewell why);

    static inline Ref<RoomJoiner> latest;
    RoomListing room;
    bool isKnown = false; // he was there before
    RoutineHandle givingUp;
    std::optional<LoadingSign> sign; // as soon as the room has been asked
};
