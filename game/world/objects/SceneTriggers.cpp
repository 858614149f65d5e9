/*
 * Lets cars that drive into trigger volumes change the scene. A RoomTrigger reports the player's
 * car to the MysteryRoom above it, which lists the entered triggers and shows its bottom while
 * there are any, its top otherwise. EnableByTrigger works alone and answers to any car: its
 * objects go on at once and off after a delay.
 */
#include "game/world/objects/SceneTriggers.h"

#include "game/multiplayer/match/NetworkRigidbody.h"

static const Register<MysteryRoom> registerMysteryRoom;
static const Register<RoomTrigger> registerRoomTrigger;
static const Register<EnableByTrigger> registerEnableByTrigger;

// ---- Rooms ----

void MysteryRoom::Describe(Description<MysteryRoom>& room) { room.Fields<&MysteryRoom::top, &MysteryRoom::bottom>(); }

void MysteryRoom::CarEnteredRoom(RoomTrigger& room) {
    // A trigger is listed once however many parts of the car enter it, so a single exit takes it
    // out.
    if (std::ranges::find(activeRooms, &room, &Ref<RoomTrigger>::Get) != activeRooms.end()) return;
    activeRooms.emplace_back(&room);
    ShowSide();
}

void MysteryRoom::CarExitedRoom(RoomTrigger& room) {
    // Triggers that no longer exist are dropped as well, or they would keep the list from ever
    // becoming empty.
    std::erase_if(activeRooms, [&](const Ref<RoomTrigger>& one) { return !one || one.Get() == &room; });
    ShowSide();
}

void MysteryRoom::ShowSide() {
    top->SetActive(activeRooms.empty());
    bottom->SetActive(!activeRooms.empty());
}

static bool IsPlayers(const Collider& part) {
    const NetworkRigidbody* const car = NetworkRigidbody::Of(part);
    return car && car->IsPlayer;
}

void RoomTrigger::OnTriggerEnter(Collider& other) {
    MysteryRoom* const room = object.GetInParents<MysteryRoom>();
    if (room && IsPlayers(other)) room->CarEnteredRoom(*this);
}

void RoomTrigger::OnTriggerExit(Collider& other) {
    MysteryRoom* const room = object.GetInParents<MysteryRoom>();
    if (room && IsPlayers(other)) room->CarExitedRoom(*this);
}

// ---- Surprises ----

void EnableByTrigger::Describe(Description<EnableByTrigger>& trigger) {
    trigger.Fields<&EnableByTrigger::gos, &EnableByTrigger::duration>();
}

void EnableByTrigger::OnTriggerEnter(Collider& other) {
    if (!NetworkRigidbody::Of(other)) return;
    Switch(true);
    StartRoutine(SwitchOff());
}

Routine EnableByTrigger::SwitchOff() {
    co_await Seconds(duration);
    Switch(false);
}

void EnableByTrigger::Switch(bool on) {
    // Objects that are gone by the time of the switch are passed over.
    for (const Ref<Object>& object : gos)
        if (object) object->SetActive(on);
}
