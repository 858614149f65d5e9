#pragma once

#include "platform/audio/Audio.h"
#include "platform/ui/UITween.h"

#include <optional>

// What moves beside places and alphas, which UITweenPosition and UITweenAlpha take care of. All begin in the same way:
//
//     UITween::Begin<TweenAnchorMaxMin>(panel, {{0, 0}, {0.5f, 1}}, 0.3f).ease = Ease::CubicIn;

namespace framework {

/// The part of the area above that an object's UIArea covers.
struct Anchors {
    Vector2 min, max;

    static void Describe(Description<Anchors>& anchors);
};

class TweenAnchorMaxMin final : public UITween {
public:
    Anchors from, to;

    static Anchors Now(const Object& object);
    static void Describe(Description<TweenAnchorMaxMin>& tween);

protected:
    void Apply(float part) override;
};

/// Of the object in its parent, the shorter way round.
class TweenRotation final : public UITween {
public:
    Quaternion from, to;

    static Quaternion Now(const Object& object) { return object.LocalRotation(); }
    static void Describe(Description<TweenRotation>& tween);

protected:
    void Apply(float part) override { object.SetLocalRotation(Slerp(from, to, part)); }
};

/// Where an object shall be; what is left out stays as it is.
struct Place {
    std::optional<Vector3> position = {}; // of its UIArea's offset, when it has one
    std::optional<Quaternion> rotation = {};
    std::optional<Vector3> scale = {};
};
void TweenPlace(Object& object, const Place& to, float seconds, Ease ease = Ease::CubicOut);

/// Of everything that is heard of one kind: music that makes way for a voice, for example.
class TweenMixerVolume final : public UITween {
public:
    std::string valueName; // a group of Audio: "Effects", "Music" or "Voice"; with another name nothing changes
    float from = 1, to = 1;

    static TweenMixerVolume& Begin(Object& object, std::string valueName, float to, float seconds);
    static float Now(const Object& object);
    static void Describe(Description<TweenMixerVolume>& tween);

protected:
    void Apply(float part) override;

private:
    std::optional<Audio::Group> Group() const;
};

} // namespace framework
