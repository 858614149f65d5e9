#pragma once

#include "platform/audio/SoundRecording.h"
#include "platform/scene/Object.h"
#include "platform/ui/UILabel.h"

#include <optional>

// For developers who want to know what happens in a scene. `./play --scene Yard` has them all.

/// Logs each step in the life of its object.
class Debugger final : public Component {
public:
    bool ui = false; // the middle mouse button also logs which widgets lie there, the foremost first

    static void Describe(Description<Debugger>& debugger) { debugger.Fields<&Debugger::ui>(); }

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void OnLevelWasLoaded(const std::string& scene);
    void Log(std::string_view moment) const;
};

/// Logs how often it was called, to try out what sends messages.
class DebugControls final : public Component {
public:
    int count = 0;

    void recieveMessage();

    static void Describe(Description<DebugControls>& controls);
};

/// Shows where its object is, by the edges of a red cube, if the log is on.
class DrawGizmo final : public Component {
public:
    static void Describe(Description<DrawGizmo>&) {}
    void OnFrame() override;
};

/// A button that fails, to try out the reports of errors.
class CrashApp final : public Component {
public:
    void OnClick();

    static void Describe(Description<CrashApp>& component);
};

/// A button that writes what the game plays into a WAV file, until it is pressed again or gone.
class RecordSpeaker final : public Component {
public:
    std::string fileName = "recTest.wav"; // beside the player's data
    Ref<UILabel> label;

    void OnClick();

    static void Describe(Description<RecordSpeaker>& recorder);
    void OnLateFrame() override;
    void OnDisable() override { recording.reset(); }

private:
    std::optional<SoundRecording> recording;
};

/// How far and how fast its object moves: R begins, T ends, P logs it. While the log is on, one sees the way.
class TravelRecord final : public Component {
public:
    float distance_ = 0, duration_ = 0;    // metres, seconds
    float velocity_ = 0, velocityMax_ = 0; // metres a second
    bool record_ = false;

    static void Describe(Description<TravelRecord>&) {}
    void OnFrame() override;

private:
    Vector3 lastpos_;
};

/// A label with the seconds since the program began.
class TImeSinceStart final : public Component {
public:
    static void Describe(Description<TImeSinceStart>&) {}
    void OnFrame() override;
};
