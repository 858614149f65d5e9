#pragma once

#include "game/ui/widgets/UILabelDynamic.h"
#include "platform/audio/AudioSource.h"
#include "platform/ui/UITexture.h"

/// Shows a text for a moment on the label of its object, typed when there is a UILabelAnimated.
class TimerLabel final : public Component {
public:
    float onScreenTime = 2; // seconds, also in a pause

    void Set(const std::string& value); // the same one again doesn't stay longer

    static void Describe(Description<TimerLabel>& timer) { timer.Fields<&TimerLabel::onScreenTime>(); }
    void OnFrame() override;

private:
    void Write(const std::string& text);

    std::string shown;
    float elapsedTime = 0; // left on the screen
};

/// A large value with a picture over the world: a trick, a running time. It slams in, and goes a while after it was
/// last set.
class TimedObject : public Component {
public:
    float onScreenTime = 2; // seconds
    Ref<UILabel> label;
    Ref<UITexture> texture;
    Ref<UILabelDynamic> word; // what the value is
    SoundPtr slam;            // of a value that doesn't run; one that does is heard by the object's AudioSource

    /// The picture is a name below content/pictures/popups; with none, the one before stays. The word is one of the
    /// game's texts. A value that runs gets a kick at every whole number, another one at every change.
    void Set(const std::string& value, const std::string& picture, const std::string& wordKey, bool runs);

    /// For a trick that has been held so long: at 1, 3 and 5 seconds it gets larger and hotter, and slams in again.
    void Praise(float seconds);

    float SinceSet() const { return float(Time::Now() - lastSet); } // seconds

    static void Describe(Description<TimedObject>& popup);
    void OnFrame() override;

private:
    void Kick(float size);
    void Climb(float value);

    std::string shown;             // value, word, and whether it ran
    std::size_t praise = 0;        // how often it was praised
    double lastSet = -1e9;         // game time
    double lastChangePlayTime = 0; // real time
};
