/*
 * Switches parts of a level on and off when cars cross volumes, a new run begins or the clock
 * reaches an hour. RoomTrigger reports to the MysteryRoom among its parents, which keeps the
 * volumes that hold the player and derives from them which side shows. What must start afresh
 * listens to Playing::begins from OnCreate on. A replay that jumps crosses no volumes, so
 * MysteryRoom and EnableByTrigger also check its time in OnFrame.
 */
#include "game/world/level/SceneTriggers.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/core/scene/Show.h"
#include "game/session/replay/ReplayPlayer.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"
#include "platform/physics/Collider.h"

static const Register<OnlyWhenRoaming> registerOnlyWhenRoaming;
static const Register<OnlyWhenAlone> registerOnlyWhenAlone;
static const Register<MysteryRoom> registerMysteryRoom;
static const Register<RoomTrigger> registerRoomTrigger;
static const Register<ToggleObjectTrigger> registerToggleObjectTrigger;
static const Register<EnableInDuration> registerEnableInDuration;
static const Register<EnableByTrigger> registerEnableByTrigger;

void OnlyWhenRoaming::OnCreate() { Playing::begins.Listen(*this, &OnlyWhenRoaming::BeginAnew); }

// Relies on being heard while its object is inactive, or it couldn't switch itself on again.
void OnlyWhenRoaming::BeginAnew() { object.SetActive(Playing::Now().isFreeMode); }

void OnlyWhenAlone::OnCreate() { Playing::begins.Listen(*this, &OnlyWhenAlone::BeginAnew); }

void OnlyWhenAlone::BeginAnew() { object.SetActive(Playing::Now().gameMode != Playing::MultiplayerMode); }

// ---- Rooms ----

void MysteryRoom::Describe(Description<MysteryRoom>& room) { room.Fields<&MysteryRoom::top, &MysteryRoom::bottom>(); }

void MysteryRoom::OnCreate() { Playing::begins.Listen(*this, &MysteryRoom::BeginAnew); }

/// A replay takes the car away in which he was there; such a car doesn't leave.
void MysteryRoom::BeginAnew() {
    activeRooms.clear();
    ShowSide();
}

void MysteryRoom::CarEnteredRoom(RoomTrigger& room) {
    // A volume is listed once however often it is reported; OnFrame reports those that hold the
    // driver each time it looks.
    if (std::ranges::find(activeRooms, &room, &Ref<RoomTrigger>::Get) != activeRooms.end()) return;
    activeRooms.emplace_back(&room);
    ShowSide();
}

void MysteryRoom::CarExitedRoom(RoomTrigger& room) {
    // Also drops references to volumes that are gone, which would otherwise keep the inside
    // showing.
    std::erase_if(activeRooms, [&](const Ref<RoomTrigger>& one) { return !one || one.Get() == &room; });
    ShowSide();
}

void MysteryRoom::ShowSide() {
    // One volume is enough to be inside: entering A, then B, then leaving A still leaves B, so the
    // view doesn't flicker where volumes overlap.
    top->SetActive(activeRooms.empty());
    bottom->SetActive(!activeRooms.empty());
}

/// Nobody drives through the door where a replay rests and is led elsewhere.
void MysteryRoom::OnFrame() {
    const Playing& now = Playing::Now();
    if (!ReplayPlayer::HasLeft(looked) || !now.rigidPlayer) return;
    looked = now.CurrentTime;
    // A point one unit up the car's own axis, so it tilts with the car. Each RoomTrigger needs a
    // BoxCollider to test it against.
    const Vector3 driver = now.rigidPlayer->object.ToWorld({0, 1, 0});
    for (RoomTrigger* const room : object.GetAllInChildren<RoomTrigger>())
        if (room->object.Get<BoxCollider>()->Holds(driver)) CarEnteredRoom(*room);
        else CarExitedRoom(*room);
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

// ---- Times of the day ----

void EnableInDuration::Describe(Description<EnableInDuration>& part) {
    part.Fields<&EnableInDuration::go, &EnableInDuration::from, &EnableInDuration::to>();
}

void EnableInDuration::OnStart() {
    go->SetActive(false);
    StartRoutine(Watch());
}

static float HourOf(std::string_view time) {
    const std::size_t colon = time.find(':');
    // "20:30" becomes 20.5. Without a colon there are no minutes, and it throws.
    const auto hours = ReadNumber<int>(Trimmed(time.substr(0, colon)));
    const auto minutes = colon == time.npos ? std::nullopt : ReadNumber<int>(Trimmed(time.substr(colon + 1)));
    if (!hours || !minutes) throw std::runtime_error(Text(time, " is no time of day"));
    return float(*hours) + float(*minutes) / 60;
}

bool EnableInDuration::IsWithin(std::string_view from, std::string_view to, float hour) {
    // Both ends belong to the part. From "22:00" to "02:00" holds no hour at all, so a part can't
    // run across midnight.
    return hour >= HourOf(from) && hour <= HourOf(to);
}

bool EnableInDuration::IsNow() const {
    const double days = ReplayPlayer::Date();
    // The fraction of the day gives the hour: 0.75 is 18.
    return IsWithin(from, to, float((days - std::floor(days)) * 24));
}

bool EnableInDuration::AreUpToDate() {
    return std::ranges::all_of(Object::FindAll<EnableInDuration>(), [](const EnableInDuration* part) {
        return part->go->IsActiveItself() == part->IsNow();
    });
}

Routine EnableInDuration::Watch() {
    constexpr float pause = 3; // seconds
    while (!IsNow()) co_await Seconds(pause);
    // The routine ends here, so the object stays on after the part of the day is over.
    go->SetActive(true);
}

// ---- Surprises ----

void ToggleObjectTrigger::Describe(Description<ToggleObjectTrigger>& trigger) {
    trigger.Fields<&ToggleObjectTrigger::seen>();
}

// A new run hides it even when nothing has reported leaving the volume.
void ToggleObjectTrigger::OnCreate() { Playing::begins.Listen(*this, &ToggleObjectTrigger::Hide); }

void EnableByTrigger::Describe(Description<EnableByTrigger>& trigger) {
    trigger.Fields<&EnableByTrigger::gos, &EnableByTrigger::duration>();
}

void EnableByTrigger::OnTriggerEnter(Collider& other) {
    if (!NetworkRigidbody::Of(other)) return;
    Show(gos, true);
    since = Playing::Now().CurrentTime;
    // Each entry starts its own countdown and none is cancelled: with 3 seconds, cars at 0 and 2
    // both see it go off at 3.
    StartRoutine(SwitchOff()); // who follows close behind doesn't keep it on
}

/// A replay may be led elsewhere and rest there.
void EnableByTrigger::OnFrame() {
    // The distance in time counts both ways: switched on at 10 with a duration of 3, it goes off
    // before 7 as well as after 13.
    if (Playing::Now().IsReplay && std::abs(Playing::Now().CurrentTime - since) > duration) Show(gos, false);
}

Routine EnableByTrigger::SwitchOff() {
    co_await Seconds(duration);
    Show(gos, false);
}
