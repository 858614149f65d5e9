#include "game/ui/screens/GuiManager.h"

#include "game/garage/CameraRotate.h"
#include "game/garage/GarageScenes.h"
#include "game/session/cameras/PhotoMode.h"
#include "game/session/hud/Hud.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/Message.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/input/Input.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

static const Register<GuiManager> registerManager;

constexpr std::string_view dialogFolder = "Messages/";

/// What lies below these is only their background, so it closes with them.
constexpr std::string_view firstSteps[] = {"select_mode_gui", "online_multiplayer_menu"};

void GuiManager::Describe(Description<GuiManager>& manager) {
    using G = GuiManager;
    manager.Messages<&G::onQuitApplication, &G::ignoreQuitApplication, &G::onNameChanged>();
}

// ---- Opening ----

Object* GuiManager::createGui(const std::string& path, const std::string& name) {
    const bool isDialog = path.starts_with(dialogFolder);
    Object* const gui = isDialog ? Dialogs::Make(path.substr(dialogFolder.size())) : Object::Spawn(path);
    if (gui) gui->name = name.empty() ? path : name;
    else Debug::LogError("Can not find prefab ", path);
    return gui;
}

Object* GuiManager::SetGui(const std::string& gui, const std::string& parent) { return SetGui(createGui(gui), parent); }
Object* GuiManager::PushGui(const std::string& gui, const std::string& parent) {
    return PushGui(createGui(gui), parent);
}

/// None is the parent of the screens at the top.
bool GuiManager::FindParent(const std::string& name, GuiElement*& parent) {
    parent = name.empty() ? nullptr : peek_gui(name);
    if (parent || name.empty()) return true;
    Debug::LogError("Can not find : ", name);
    return false;
}

Object* GuiManager::Add(Object* gui, GuiElement* parent) {
    Below(parent).push_back(std::make_unique<GuiElement>(gui->name, gui, parent));
    return gui;
}

Object* GuiManager::SetGui(Object* gui, const std::string& parentName) {
    GuiElement* parent;
    if (!gui) return Debug::LogError("gui is null"), nullptr;
    if (!FindParent(parentName, parent)) return gui;
    if (parent) parent->ClearChilds();
    else ClearGui();
    return Add(gui, parent);
}

Object* GuiManager::PushGui(Object* gui, const std::string& parentName) {
    GuiElement* parent;
    if (!gui) return Debug::LogError("gui is null"), nullptr;
    if (!FindParent(parentName, parent)) return gui;
    Elements& beside = Below(parent);
    if (!beside.empty()) {
        GuiElement& covered = *beside.back();
        const bool hasEnded = !covered.guiObj; // by itself, as dialogs do: it must not come back
        const bool isSame = parent && covered.name == gui->name;
        if (!hasEnded) covered.Cover();
        if (hasEnded || isSame) beside.pop_back();
    }
    return Add(gui, parent);
}

GuiElement* GuiManager::peek_gui(const std::string& name) {
    GuiElement* element = gui_stack.empty() ? nullptr : gui_stack.back().get();
    while (element && (name.empty() || element->name != name)) {
        if (element->childs.empty()) return name.empty() ? element : nullptr;
        element = element->childs.back().get();
    }
    return element;
}

/// One that has ended by itself in front of all, as an answered question does, no longer counts.
int GuiManager::ElementsCount() {
    const bool hasEnded = !gui_stack.empty() && !gui_stack.back()->guiObj;
    return int(gui_stack.size()) - hasEnded;
}

bool GuiManager::HasScreen() {
    const auto isScreen = [](const auto& element) { return !element->name.starts_with(dialogFolder); };
    return std::ranges::any_of(gui_stack, isScreen) || std::ranges::any_of(InFront::All(), &InFront::IsScreen);
}

void GuiElement::Cover() {
    const TabSelect* const tabs = guiObj->GetInChildren<TabSelect>();
    openTab = tabs && tabs->chosen ? tabs->chosen->object.name : "";
    guiObj->DestroyNow();
}

void GuiElement::Reveal() {
    guiObj = GuiManager::createGui(name);
    if (!guiObj || openTab.empty()) return;
    for (Tab* const tab : guiObj->GetAllInChildren<Tab>())
        if (tab->object.name == openTab) tab->OnClick();
}

// ---- Closing ----

static void Clear(std::vector<std::unique_ptr<GuiElement>>& elements) {
    while (!elements.empty()) {
        const std::unique_ptr<GuiElement> last = std::move(elements.back());
        elements.pop_back();
        if (last->guiObj) last->guiObj->DestroyNow();
        last->ClearChilds();
    }
}

void GuiElement::ClearChilds() { Clear(childs); }

void GuiManager::ClearGui() {
    Clear(gui_stack);
    Dialogs::DestroyLastProgress();
    if (CameraRotate* const camera = CameraRotate::instance.Get()) {
        camera->DisableRotating = 0;
    }
    for (InFront* const window : std::vector(InFront::All())) window->OnClearGui();
}

/// What was covered comes back, except a dialog: its question has been answered.
void GuiManager::Reveal(Elements& elements) {
    while (!elements.empty() && !elements.back()->guiObj && elements.back()->name.starts_with(dialogFolder))
        elements.pop_back();
    if (!elements.empty() && !elements.back()->guiObj) elements.back()->Reveal();
}

/// Closes the last one below its parent. Only dialogs may have ended by themselves.
void GuiManager::handle_gui_escape(GuiElement* parent) {
    Elements& beside = Below(parent);
    const std::unique_ptr<GuiElement> closed = std::move(beside.back());
    beside.pop_back();
    Debug::Log("handle_gui_escape : ", closed->name);
    if (closed->guiObj) closed->guiObj->DestroyNow();
    else if (!closed->name.starts_with(dialogFolder)) Debug::LogError("Can not find ", closed->name);
    Reveal(beside);
    if (parent && std::ranges::count(firstSteps, closed->name)) handle_gui_escape(parent->parent);
}

void GuiManager::Pop() {
    GuiElement* const front = peek_gui();
    if (front && front->guiObj) handle_gui_escape(front->parent);
}

// ---- The key that leads back ----

/// Screens that ended by themselves are dropped on the way. False when there was no other.
bool GuiManager::CloseFront() {
    while (GuiElement* const front = peek_gui()) {
        const bool isOpen = bool(front->guiObj);
        handle_gui_escape(front->parent);
        if (isOpen) return true;
    }
    return false;
}

void GuiManager::StepBack() {
    InFront* const window = InFront::Latest();
    if (HideGuiButton::IsHidden()) HideGuiButton::Show();
    else if (!window || !window->IsQuestion() || !window->StepBack()) OnEscape();
}

void GuiManager::OnEscape() {
    Dialogs::DestroyLastProgress(); // who leaves doesn't wait, and what waited may end with its screen
    InFront* const window = InFront::Latest();
    const bool hasStepped = window && window->StepBack();
    if (!CloseFront()) {
        if (hasStepped) return;
        if (GUIManager::instance) GUIManager::instance->OnEscape();
        else if (IsGarage(Scene::Name())) SetGui(Dialogs::ShowApplicationQuitConfirmation(&instance->object));
    }
    if (gui_stack.empty() && CameraRotate::instance) CameraRotate::instance->DisableRotating = 0;
}

// ---- In the scene ----

void GuiManager::OnEnable() {
    instance = this;
    Scene::loaded.Listen(*this, &GuiManager::ClearOldScreens);
}

void GuiManager::OnDisable() { Scene::loaded.StopListening(*this); }

void GuiManager::OnFrame() {
    if (ProgressLoadingLevel::IsOnItsWay()) return;
    const bool isOnGamepad = UICamera::keysMoveFocus && Input::Take(Key::JoystickButton1);
    if (Input::Take(Key::Escape) || isOnGamepad) StepBack();
}

void GuiManager::onQuitApplication() { GameLoop::Quit(); }

void GuiManager::onNameChanged(MessageInput* input) {
    const bool isBlank = input->Text().find_first_not_of(' ') == std::string::npos;
    input->Owner->Buttons[0]->object.SetActive(!isBlank);
}
