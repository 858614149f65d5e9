#include "game/core/scene/DeveloperTools.h"

#include "platform/base/Debug.h"
#include "platform/scene/Object.h"
#include "platform/scene/Scene.h"

static const Register<Debugger> registerDebugger;
static const Register<CrashApp> registerCrashApp;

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
