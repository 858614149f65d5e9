#include "game/garage/looks/PrepareRacer.h"

#include "game/cars/addons/CarInterior.h"
#include "game/cars/addons/CarVisuals.h"
#include "game/cars/physics/CarControl.h"
#include "game/garage/looks/DriverLooks.h"
#include "game/garage/looks/Flags.h"
#include "platform/animation/Animation.h"
#include "platform/scene/Time.h"

static const Register<PrepareRacer> registerPrepareRacer;

void PrepareRacer::Describe(Description<PrepareRacer>& racer) {
    racer.Fields<&PrepareRacer::head, &PrepareRacer::helmet>();
}

void PrepareRacer::Init(const std::string& body, const std::string&, const std::string& helmetName,
                        std::string_view country) {
    const CarControl* const car = object.GetInParents<CarControl>();
    if (!car) return Debug::LogError("CarControl script not found on car.");
    WearSuit(object, body);
    if (helmet) PutHelmet(*helmet, helmetName);
    for (FlagAnimation* flag : car->object.GetAllInChildren<FlagAnimation>()) flag->SetCountry(country);
}

void PrepareRacer::SetTeamFlag(std::string_view team) {
    const CarControl* const car = object.GetInParents<CarControl>();
    if (!car || std::exchange(teamWasSet, true)) return;
    for (FlagAnimation* flag : car->object.GetAllInChildren<FlagAnimation>()) flag->SetCountry(team);
}

void PrepareRacer::OnStart() {
    carControl = object.GetInParents<CarControl>();
    visuals = object.GetInParents<CarVisuals>();
    animation = object.Get<Animation>();
    if (CarInterior* const interior = object.GetInParents<CarInterior>())
        interior->coarse.insert(interior->coarse.end(), head.begin(), head.end());
    if (!animation) return;
    (*animation)["idle"].loops = true;
    for (const char* side : {"left", "right"}) {
        Animation::State& pose = (*animation)[side];
        pose = {.time = pose.length, .speed = 0, .layer = 1, .isOn = true, .length = pose.length};
    }
}

void PrepareRacer::OnFrame() {
    if (!carControl || !animation) return;
    constexpr float leansPerSecond = 4;           // keys steer at once, people don't
    const bool isFar = visuals && visuals->isFar; // then he sits still, once he sits
    animation->SetEnabled(!std::exchange(wasFar, isFar) || !isFar);
    lean = MoveTowards(lean, carControl->steerInput, leansPerSecond * Time::Delta());
    (*animation)["left"].weight = std::max(-lean, 0.0f);
    (*animation)["right"].weight = std::max(lean, 0.0f);
}
