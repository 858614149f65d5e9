#include "game/core/scene/DeveloperTools.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"

static const Register<Debugger> registerDebugger;
static const Register<CrashApp> registerCrashApp;
static const Register<RecordSpeaker> registerRecordSpeaker;
static const Register<TravelRecord> registerTravelRecord;
static const Register<TImeSinceStart> registerTimeSinceStart;

void Debugger::Log(std::string_view moment) const {
    Debug::Log(object.name, " ============================= ", moment, " ");
}

void Debugger::OnCreate() { Log("Awake"); }
void Debugger::OnStart() { Log("Start"); }
void Debugger::OnDestroy() { Log("OnDestroy"); }

void Debugger::OnEnable() {
    Log("OnEnable");
    Scene::loaded.Listen(*this, &Debugger::OnLevelWasLoaded);
}

void Debugger::OnDisable() {
    Log("OnDisable");
    Scene::loaded.StopListening(*this);
}

void Debugger::OnLevelWasLoaded(const std::string& scene) { Log("OnLevelWasLoaded " + scene); }

void CrashApp::Describe(Description<CrashApp>& component) { component.Messages<&CrashApp::OnClick>(); }

void CrashApp::OnClick() { throw std::runtime_error("CrashReport : EditorCrashApp"); }

void RecordSpeaker::Describe(Description<RecordSpeaker>& recorder) {
    recorder.Fields<&RecordSpeaker::fileName, &RecordSpeaker::label>();
    recorder.Messages<&RecordSpeaker::OnClick>();
}

void RecordSpeaker::OnClick() {
    if (recording) recording.reset();
    else recording.emplace(Files::Data() / fileName);
    label->text = recording ? "Stop" : "Save";
}

void RecordSpeaker::OnLateFrame() {
    if (recording) recording->Add(Time::RealDelta());
}

void TravelRecord::OnFrame() {
    const Vector3 place = object.Position();
    if (Input::WentDown(Key::R)) {
        distance_ = duration_ = velocity_ = velocityMax_ = 0;
        lastpos_ = place;
        record_ = true;
    }
    if (Input::WentDown(Key::T)) record_ = false;
    if (record_ && Time::Delta() > 0) {
        const float moved = (place - std::exchange(lastpos_, place)).Length();
        distance_ += moved;
        duration_ += Time::Delta();
        velocity_ = moved / Time::Delta();
        velocityMax_ = std::max(velocityMax_, velocity_);
    }
    if (Input::WentDown(Key::P))
        Debug::Log("distance_ ", distance_, ", velocity_ ", velocity_, ", velocityMax_ ", velocityMax_, ", duration_ ",
                   duration_);
}

void TImeSinceStart::OnFrame() { object.Get<UILabel>()->text = Fixed(Time::RealNow(), 1); }
