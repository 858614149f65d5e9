#include "game/world/animals/Tiger.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/garage/looks/CarLooks.h"
#include "platform/animation/Animation.h"
#include "platform/render/Model.h"
#include "tests/support/GameWithAnn.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"
#include "tests/support/WideGround.h"

namespace {

/// A tiger in a car, and the clips that it plays.
struct Ride {
    Ride() {
        Content::Open(CONTENT);
        Object::Spawn("cars/Tiger");
        tiger = Object::FindFirst<Tiger>();
        anim = tiger->object.GetInChildren<Animation>();
    }

    /// Until it has begun so many clips; those, in their order.
    std::string Watch(std::size_t count) {
        std::vector<std::string> seen;
        for (int frame = 0; seen.size() < count && frame < 3000; ++frame) {
            game.Run();
            for (const Model::Clip& clip : anim->model->clips)
                if (anim->IsPlaying(clip.name) && (seen.empty() || seen.back() != clip.name)) seen.push_back(clip.name);
        }
        std::string all;
        for (const std::string& clip : seen) all += clip + ' ';
        return all;
    }

    TestFolder folder;
    TestGame game;
    Ref<Tiger> tiger;
    Ref<Animation> anim;
};

} // namespace

TEST_CASE("a tiger reaches out of the window that is tapped, and then sits there") {
    Ride ride;
    CHECK(ride.Watch(2) == "sit_idle1_Right "
                           "sit_idle3_Right ");
    Object::Find("WindowLeft")->Send("OnPress", true);
    CHECK(ride.Watch(6) == "RightToLeft "
                           "sit_windowOut_SitToIdle_Left_HS "
                           "Car_sit_windowOut_Hand_Left_HS "
                           "sit_windowOut_IdleToSit_Left_HS "
                           "sit_idle1_Left "
                           "sit_idle3_Left ");
}

TEST_CASE("a cone cuts a tiger's reaction short, a second window waits for its end") {
    Ride ride;
    ride.Watch(1);
    ride.tiger->Events = {"left_window_clicked"};
    ride.Watch(2);
    ride.tiger->Events = {"unheard of", "left_window_clicked", "right_window_clicked"}; // the second is dropped
    CHECK(ride.Watch(4) == "sit_windowOut_SitToIdle_Left_HS "
                           "Car_sit_windowOut_Hand_Left_HS "
                           "LeftToRight "
                           "sit_windowOut_SitToIdle_Right_HS ");
    ride.tiger->Events = {"cone_collected"};
    CHECK(ride.Watch(4) == "sit_windowOut_SitToIdle_Right_HS "
                           "sit_windowOut_Roar_Right_HS "
                           "sit_windowOut_IdleToSit_Right_HS "
                           "sit_idle1_Right ");
}

TEST_CASE("a tiger that turns from left to right doesn't roar, and goes on") {
    Ride ride;
    ride.Watch(1);
    ride.tiger->Events = {"left_window_clicked"};
    ride.Watch(6);
    ride.tiger->Events = {"right_window_clicked"};
    ride.Watch(1);
    ride.tiger->Events = {"cone_collected"};
    CHECK(ride.Watch(2) == "LeftToRight "
                           "sit_idle1_Right ");
}

TEST_CASE("a tiger whose car was away for a while goes on when it is back") {
    Ride ride;
    ride.Watch(1);
    ride.tiger->Events = {"cone_collected"};
    ride.Watch(2);
    ride.tiger->object.SetActive(false);
    ride.game.Run(10);
    ride.tiger->object.SetActive(true);
    CHECK(ride.Watch(3) == "sit_windowOut_Roar_Right_HS "
                           "sit_idle1_Right "
                           "sit_idle3_Right ");
}

TEST_CASE("servers can hide the tiger") {
    TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    EncryptedPlayerPrefs::SetString("ShowTiger", "false");
    const Ref<Object> tiger = Object::Spawn("cars/Tiger");
    game.Run();
    CHECK_FALSE(tiger->IsActive());
    EncryptedPlayerPrefs::SetString("ShowTiger", "true");
}

TEST_CASE("others in a room see a tiger's reaction, and only those who have one") {
    GameWithAnn both;
    MakeWideGround();
    NetworkRigidbody& body = *Object::Spawn("LandCruiser", Pose({0, 0.1f, 0}))->Get<NetworkRigidbody>();
    both.game.Run();
    body.ShowToOthers("LandCruiser", CarLooks::OfPlayer(body.CarName));
    body.object.FindChild("WindowLeft")->Send("OnPress", true);
    CHECK(both.Until([&] {
        return std::ranges::any_of(both.ann.heard,
                                   [](const std::string& line) { return line.starts_with("syncTigerEvent"); });
    }));
    Object::Spawn("StreetComet", Pose({9, 0.1f, 0}))->Get<NetworkRigidbody>()->syncTigerEvent("left_window_clicked");
}
