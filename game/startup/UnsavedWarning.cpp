#include "game/startup/UnsavedWarning.h"

#include "game/garage/GarageScenes.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/device/Preferences.h"
#include "platform/scene/Scene.h"

static const Register<UnsavedWarning> registerWarning;

void UnsavedWarning::OnStart() { StartRoutine(Watch()); }

Routine UnsavedWarning::Watch() {
    co_await Until([] { return !Preferences::AreKept() && IsGarage(Scene::Name()) && !GuiManager::IsOpen(); });
    Dialogs::Interrupt(Dialogs::Show("NothingIsKept"));
}
