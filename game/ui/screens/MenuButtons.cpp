/*
 * Turns clicks and presses on menu buttons into calls on GuiManager. The components hold at most
 * the names of screens and remember nothing between clicks, so which screens are open and where
 * the way back leads is GuiManager's business alone. Describe lists the messages by which a click
 * or a press reaches them.
 */
#include "game/ui/screens/MenuButtons.h"

#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/core/scene/IsGarage.h"
#include "game/garage/CameraRotate.h"
#include "game/session/GoToFirstScene.h"
#include "game/ui/loading/LevelLoader.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

static const Register<ClearThenDoCommand> registerClearThenDoCommand;
static const Register<CreateGuiButton> registerCreateGuiButton;
static const Register<PushGuiButton> registerPushGuiButton;
static const Register<PopGuiButton> registerPopGuiButton;
static const Register<PopLastCommand> registerPopLastCommand;
static const Register<CloseWhenClicked> registerCloseWhenClicked;
static const Register<MoreMenuButton> registerMoreMenuButton;
static const Register<PrivacyPolicyButton> registerPrivacyPolicyButton;

void ClearThenDoCommand::Describe(Description<ClearThenDoCommand>& button) {
    button.Fields<&ClearThenDoCommand::command>();
    button.Messages<&ClearThenDoCommand::OnClick>();
}

void ClearThenDoCommand::OnClick() {
    // There may be no CameraRotate, and then only the screens are cleared.
    if (CameraRotate::instance) CameraRotate::instance->DisableGUI();
    // Must come before Do, or it would close the new screen as well.
    GuiManager::ClearGui();
    CreatePrefabCommand::Do(command);
}

void CreateGuiButton::Describe(Description<CreateGuiButton>& button) {
    button.Fields<&CreateGuiButton::gui>();
    button.Messages<&CreateGuiButton::OnClick>();
}

void PushGuiButton::Describe(Description<PushGuiButton>& button) {
    button.Fields<&PushGuiButton::gui, &PushGuiButton::parent>();
    button.Messages<&PushGuiButton::OnClick>();
}

void PushGuiButton::OnClick() {
    UICamera::Select(nullptr); // keys go to what opens
    GuiManager::PushGui(gui, parent);
}

void PopLastCommand::OnPress(bool isPressed) {
    // Only the downward half of a press counts, and none while a level is loading, so that nobody
    // leaves twice.
    if (!isPressed || ProgressLoadingLevel::IsOnItsWay()) return;
    // In the garage this is OnEscape even with nothing open, since there is no level to leave for
    // it.
    if (GuiManager::IsOpen() || IsGarage(Scene::Name())) GuiManager::OnEscape();
    else GoToFirstScene::Leave();
}

void MoreMenuButton::OnClick() {
    GuiManager::PushGui("AboutPage");
    GameData::CreditVisited();
    GameDataUploader::Upload();
}
