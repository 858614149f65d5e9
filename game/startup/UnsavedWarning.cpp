/*
 * Starts a routine that waits until preferences aren't kept, the scene is a garage and GuiManager
 * has nothing open, all at the same moment, then shows one dialog and ends.
 */
#include "game/startup/UnsavedWarning.h"

#include "game/core/scene/IsGarage.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"

static const Register<UnsavedWarning> registerWarning;

void UnsavedWarning::OnStart() { StartRoutine(Watch()); }

Routine UnsavedWarning::Watch() {
    co_await Until([] { return !Preferences::AreKept() && IsGarage(Scene::Name()) && !GuiManager::IsOpen(); });
    Dialogs::Interrupt(Dialogs::Show("NothingIsKept"));
}
