#pragma once

#include "platform/audio/Audio.h"
#include "platform/render/StillModel.h"

class Collider;

/// A level's lamp posts, trees, flags and whatever else stands beside its roads and gives way to cars. They stand again
/// when a game begins.
class LampPosts final : public Component {
public:
    std::vector<std::string> posts{"lamp_"}; // how their names begin in the level's model
    SoundPtr hit;
    float slowing = 0.15f; // the share of its speed that one costs a car
    bool goesOut = true;   // its lamp, as it falls; else it shines on where it lies

    static void Describe(Description<LampPosts>& lamps);
    void OnStart() override;
    void OnFrame() override;

    /// Takes its parts out of what is joined for quick drawing.
    std::vector<Model::Part> Pull(const std::string& post);

private:
    void BeginAnew();
    void StandUp();
    void LayDown(float since);
    void Changed();

    Ref<StillModel> standing;
    std::vector<StillModel::Part> all;
    float clock = 0; // the session's, in the last frame
};

/// One of them, with its foot at the origin.
class LampPost final : public Component {
public:
    void LieDown(const Vector3& fromCar, float then); // it fell at that moment
    bool StandUp(float now);                          // if it fell after that one

    static void Describe(Description<LampPost>&) {}
    void OnTriggerEnter(Collider& other) override;
    void OnFrame() override;

private:
    void Fall(const Vector3& fromCar, float hitSpeed);
    float WayToFall(float height) const;
    float WayToRoll(const Vector3& middle) const;

    bool isFalling = false;
    float fell = 0; // when, on the session's clock
    Pose upright;
    Vector3 way;              // in which it falls
    float tilt = 0, lies = 0; // degrees: now, and where something stops it
    float roll = 0;           // degrees about itself, by when it lies
    float speed = 0;          // degrees a second
};
