/*
 * Holds small components that show developers what a scene does or let them try something out.
 * Debugger logs the life of its object and lists the widgets under the pointer. DrawGizmo and
 * TravelRecord draw through Debug::DrawLine(), so their lines appear only while Debug::Enable is
 * set. RecordSpeaker keeps a recording open between two clicks and feeds it in each late frame.
 */
#include "game/core/scene/DeveloperTools.h"

#include "game/core/scene/DebugLines.h"
#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

static const Register<Debugger> registerDebugger;
static const Register<DebugControls> registerDebugControls;
static const Register<DrawGizmo> registerDrawGizmo;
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
    Scene::loaded.ListenWhileRunning(*this, &Debugger::OnLevelWasLoaded);
}

void Debugger::OnDisable() { Log("OnDisable"); }

void Debugger::OnLevelWasLoaded(const std::string& scene) { Log("OnLevelWasLoaded " + scene); }

void Debugger::OnFrame() {
    if (!ui || !Input::WentDown(Key::Mouse2)) return;
    std::vector<std::pair<int, const UIWidget*>> hits; // with the order of who shows them
    for (const UIWidget* widget : Object::FindAll<UIWidget>()) {
        const UICamera* const view = UICamera::Of(widget->object);
        // The pointer goes through the widget's own camera into the widget's space, where its box
        // is tested.
        const Vector3 point = view ? widget->object.ToLocal(view->ToWorld(UICamera::Pointer())) : Vector3();
        if (view && widget->Box().Holds(Vector2(point.x, point.y))) hits.emplace_back(view->order, widget);
    }
    std::ranges::stable_sort(hits, {}, &std::pair<int, const UIWidget*>::first);
    // Puts the highest order first; widgets of the same order come in the reverse of how they were
    // found. A and B at order 1 and C at 0 give B, A, C.
    std::ranges::reverse(hits);
    for (int number = 0; const auto& [order, widget] : hits)
        Debug::Write(Debug::Level::Info,
                     Text("========================   ui ", number++, " under mouse is => ", widget->object.name));
}

void DebugControls::Describe(Description<DebugControls>& controls) {
    controls.Messages<&DebugControls::recieveMessage>();
}

void DebugControls::recieveMessage() { Debug::Log("DebugControls::receiveMessage() -> Count: ", count++); }

void DrawGizmo::OnFrame() {
    const Vector3 middle = object.Position();
    // Three axes with four edges each make the twelve edges of a cube with sides of 1 around the
    // object's position; its rotation and scale don't count. turned() lays its x along the axis:
    // for axis 0, u -1 and v 1 the edge goes from (-0.5, -0.5, 0.5) to (0.5, -0.5, 0.5).
    for (int axis = 0; axis < 3; ++axis)
        for (const auto& [u, v] : {std::pair(-1, -1), {-1, 1}, {1, -1}, {1, 1}}) {
            const auto turned = [&](float x, float y, float z) {
                return axis == 0 ? Vector3(x, y, z) : axis == 1 ? Vector3(z, x, y) : Vector3(y, z, x);
            };
            const Vector3 corner = turned(-0.5f, float(u) / 2, float(v) / 2);
            Debug::DrawRay(middle + corner, turned(1, 0, 0), {1, 0, 0});
        }
}

void CrashApp::Describe(Description<CrashApp>& component) { component.Messages<&CrashApp::OnClick>(); }

void CrashApp::OnClick() { throw std::runtime_error("CrashReport : EditorCrashApp"); }

void RecordSpeaker::Describe(Description<RecordSpeaker>& recorder) {
    recorder.Fields<&RecordSpeaker::fileName, &RecordSpeaker::label>();
    recorder.Messages<&RecordSpeaker::OnClick>();
}

void RecordSpeaker::OnClick() {
    // Destroying the recording ends it; the next click begins another under the same file name.
    if (recording) recording.reset();
    else recording.emplace(Files::Data() / fileName);
    // The label names what the next click does.
    label->text = recording ? "Stop" : "Save";
}

void RecordSpeaker::OnLateFrame() {
    if (recording) recording->Add(Time::RealDelta());
}

void TravelRecord::OnFrame() {
    const Vector3 place = object.Position();
    if (Input::WentDown(Key::R)) {
        distance_ = duration_ = velocity_ = velocityMax_ = 0;
        // Starts from here, so the way up to now doesn't count.
        lastpos_ = place;
        record_ = true;
    }
    if (Input::WentDown(Key::T)) record_ = false;
    // Speed divides by the time passed, which is 0 while the game stands still. lastpos_ stays
    // then, so a move made meanwhile counts in the next step.
    if (record_ && Time::Delta() > 0) {
        Debug::DrawLine(lastpos_, place, {}, 10);
        // Takes the old place while storing the new one; 2 units in 0.1 seconds make a velocity of
        // 20.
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
