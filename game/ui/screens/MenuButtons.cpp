#include "game/ui/screens/MenuButtons.h"

#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/community/profile/Reviews.h"
#include "game/garage/CameraRotate.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/ui/UICamera.h"

static const Register<PopLastCommand> registerPopLastCommand;
static const Register<PopGuiButton> registerPopGuiButton;
static const Register<BackWhenClicked> registerBackWhenClicked;
static const Register<CloseWhenClicked> registerCloseWhenClicked;
static const Register<CreateGuiButton> registerCreateGuiButton;
static const Register<PushGuiButton> registerPushGuiButton;
static const Register<ClearThenDoCommand> registerClearThenDoCommand;
static const Register<MoreMenuButton> registerMoreMenuButton;
static const Register<PrivacyPolicyButton> registerPrivacyPolicyButton;

void PopLastCommand::Describe(Description<PopLastCommand>& button) { button.Messages<&PopLastCommand::OnPress>(); }

void PopLastCommand::OnPress(bool isPressed) {
    if (isPressed) Manager::Get().DoPopLastCommand();
}

void PopGuiButton::Describe(Description<PopGuiButton>& button) { button.Messages<&PopGuiButton::OnClick>(); }
void PopGuiButton::OnClick() { GuiManager::OnEscape(); }

void BackWhenClicked::Describe(Description<BackWhenClicked>& button) { button.Messages<&BackWhenClicked::OnClick>(); }

void BackWhenClicked::OnClick() {
    ReviewSystem* const reviews = ReviewSystem::Instance.Get();
    if (reviews && reviews->gui && reviews->gui->IsActive()) reviews->Hide();
    else GuiManager::OnEscape();
}

void CloseWhenClicked::Describe(Description<CloseWhenClicked>& button) {
    button.Messages<&CloseWhenClicked::OnClick>();
}

void CloseWhenClicked::OnClick() { GuiManager::ClearGui(); }

void CreateGuiButton::Describe(Description<CreateGuiButton>& button) {
    button.Fields<&CreateGuiButton::gui>();
    button.Messages<&CreateGuiButton::OnClick>();
}

void CreateGuiButton::OnClick() { GuiManager::SetGui(gui); }

void PushGuiButton::Describe(Description<PushGuiButton>& button) {
    button.Fields<&PushGuiButton::gui, &PushGuiButton::parent>();
    button.Messages<&PushGuiButton::OnClick>();
}

void PushGuiButton::OnClick() {
    UICamera::Select(nullptr); // keys go to what opens
    GuiManager::PushGui(gui, parent);
}

void ClearThenDoCommand::Describe(Description<ClearThenDoCommand>& button) {
    button.Fields<&ClearThenDoCommand::command, &ClearThenDoCommand::poolName>();
    button.Messages<&ClearThenDoCommand::OnClick>();
}

void ClearThenDoCommand::OnClick() {
    if (command.empty()) return;
    if (CameraRotate::instance) CameraRotate::instance->DisableGUI();
    Manager::Get().ClearPool(poolName);
    CreatePrefabCommand::Do({command}, poolName);
}

void MoreMenuButton::Describe(Description<MoreMenuButton>& button) { button.Messages<&MoreMenuButton::OnClick>(); }

void MoreMenuButton::OnClick() {
    GuiManager::PushGui("AboutPage");
    GameData::CreditVisited();
    GameDataUploader::Upload();
}

void PrivacyPolicyButton::Describe(Description<PrivacyPolicyButton>& button) {
    button.Messages<&PrivacyPolicyButton::OnClick>();
}

void PrivacyPolicyButton::OnClick() { GuiManager::PushGui("PrivacyPolicy"); }
