/*
 * Runs the list of screens and windows that are open in front of the game. PushGui files a screen
 * in gui_stack, then Arrange destroys the screens that can't be seen and makes the others again
 * from their names. Windows enter and leave the list through InFront::Enter and Leave, while
 * CloseLast takes only screens. OnFrame notes the focused widget, passes the back keys to OnEscape
 * and then hides what is covered.
 */
#include "game/ui/screens/GuiManager.h"

#include "game/core/scene/IsGarage.h"
#include "game/garage/CameraRotate.h"
#include "game/session/cameras/PhotoMode.h"
#include "game/session/hud/Hud.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/Message.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/audio/Audio.h"
#include "platform/input/Input.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "platform/ui/Skin.h"
#include "platform/ui/UICamera.h"

#include <ranges>

static const Register<GuiManager> registerManager;

constexpr std::string_view dialogFolder = "Messages/";

/// The screen that these lie on is only their background, so it closes with them.
constexpr std::string_view firstSteps[] = {"select_mode_gui", "online_multiplayer_menu"};

void GuiManager::Describe(Description<GuiManager>& manager) {
    using G = GuiManager;
    manager.Fields<&G::page>();
    manager.Messages<&G::onQuitApplication, &G::ignoreQuitApplication, &G::onNameChanged>();
}

// ---- The list ----

static bool IsDialog(const GuiElement& open) { return open.window && open.window->object.Get<Message>(); }

/// Dialogs stay in front of what comes later.
void GuiManager::Add(GuiElement element) {
    const bool comesLast = IsDialog(element);
    // Steps back over the dialogs at the end: with a screen and a dialog open, a new screen lands
    // between the two.
    auto place = gui_stack.end();
    while (!comesLast && place != gui_stack.begin() && IsDialog(*std::prev(place))) --place;
    gui_stack.insert(place, std::move(element));
}

void InFront::Enter() {
    // Takes out an entry that is already there, so that no window is listed twice.
    Leave();
    Object* const line = UICamera::LeftLine(); // or the next blank in it would press the button that opened this
    Object* const before = line ? line : UICamera::Selected();
    GuiManager::Add({.name = object.name, .guiObj = &object, .window = this, .focus = before});
}

/// Another one may have opened from here meanwhile, and then knows only this one's focus.
void InFront::Leave() {
    std::list<GuiElement>& open = GuiManager::gui_stack;
    const auto own = std::ranges::find(open, this, &GuiElement::window);
    if (own == open.end()) return;
    const Ref<Object> before = own->focus;
    const auto next = open.erase(own);
    const Object* const selected = UICamera::Selected();
    // Only the last entry gives the focus back, and not if it has moved elsewhere meanwhile.
    // Otherwise the next entry inherits: if A opened from button X and B from a button in A,
    // closing A leaves B with X to go back to.
    if (next == open.end()) {
        if (!selected || object.Holds(selected)) UICamera::Select(before.Get());
    } else if (object.Holds(next->focus.Get())) next->focus = before;
}

std::vector<GuiElement*> GuiManager::Screens() {
    std::vector<GuiElement*> screens;
    for (GuiElement& open : gui_stack | std::views::reverse)
        if (!open.window) screens.push_back(&open);
    return screens;
}

GuiElement* GuiManager::peek_gui(const std::string& name) {
    const std::vector<GuiElement*> screens = Screens();
    // Follows the parents of the last screen, not the list, so the name of a screen that is open
    // but covered gives null.
    GuiElement* element = screens.empty() ? nullptr : screens.front();
    while (element && !name.empty() && element->name != name) element = element->parent;
    return element;
}

bool GuiManager::HasScreen() {
    return std::ranges::any_of(gui_stack, [](const auto& open) { return !open.window || open.window->IsScreen(); });
}

static void Cover(GuiElement& screen) {
    if (!screen.guiObj) return;
    const TabSelect* const tabs = screen.guiObj->GetInChildren<TabSelect>();
    // Has to be read before the object is destroyed; Reveal clicks the tab of this name later.
    screen.openTab = tabs && tabs->chosen ? tabs->chosen->object.name : "";
    screen.guiObj->DestroyNow();
}

static void Reveal(GuiElement& screen) {
    if (screen.guiObj || !(screen.guiObj = GuiManager::createGui(screen.name))) return;
    for (Tab* const tab : screen.guiObj->GetAllInChildren<Tab>())
        if (tab->object.name == screen.openTab) tab->OnClick();
}

/// One sees the last screen, and those that it lies on.
void GuiManager::Arrange() {
    // A parent stands before its child in the list, so one pass from the last screen backwards
    // meets the chain in order. With A, B on A, and C without a parent, only C keeps its object;
    // when C closes, B and A are made again.
    const GuiElement* seen = peek_gui();
    for (GuiElement* const screen : Screens())
        if (screen == seen) {
            Reveal(*screen);
            seen = screen->parent;
        } else Cover(*screen);
}

// ---- Opening ----

Object* GuiManager::createGui(const std::string& path, const std::string& name) {
    const bool isDialog = path.starts_with(dialogFolder);
    Object* const gui = isDialog ? Dialogs::Make(path.substr(dialogFolder.size())) : Object::Spawn(path);
    // PushGui files a screen under this name and Reveal makes it again from that, so a screen that
    // may be covered needs its path as its name.
    if (gui) gui->name = name.empty() ? path : name;
    else Debug::LogError("Can not find prefab ", path);
    return gui;
}

Object* GuiManager::SetGui(const std::string& gui, const std::string& parent) { return SetGui(createGui(gui), parent); }
Object* GuiManager::PushGui(const std::string& gui, const std::string& parent) {
    return PushGui(createGui(gui), parent);
}

Object* GuiManager::SetGui(Object* gui, const std::string& parent) {
    if (!gui) return Debug::LogError("gui is null"), nullptr;
    // With a parent, the screens above it close one by one. If it can't be seen none of them
    // closes, and PushGui logs it.
    if (parent.empty()) ClearGui();
    else if (const GuiElement* const below = peek_gui(parent))
        while (peek_gui() != below) CloseLast();
    return PushGui(gui, parent);
}

Object* GuiManager::PushGui(Object* gui, const std::string& parentName) {
    if (!gui) return Debug::LogError("gui is null"), nullptr;
    if (gui->Get<InFront>()) return gui; // it has entered by itself
    GuiElement* const parent = parentName.empty() ? nullptr : peek_gui(parentName);
    if (!parent && !parentName.empty()) return Debug::LogError("Can not find : ", parentName), gui;
    const GuiElement* const last = peek_gui();
    if (last && last->parent == parent && parent && last->name == gui->name) CloseLast(); // the same, anew
    // The path of the focus is noted before Arrange, which may destroy the screen that holds the
    // widget.
    Add({.name = gui->name,
         .guiObj = gui,
         .parent = parent,
         .focus = lastFocus,
         .focusPath = lastFocus ? lastFocus->Path() : ""});
    Arrange();
    return gui;
}

// ---- Closing ----

void GuiManager::CloseLast() {
    const GuiElement* const last = peek_gui();
    // Needs an open screen. The reference is copied first, because erasing the entry leaves last
    // dangling before the object is destroyed.
    const Ref<Object> closed = last->guiObj;
    gui_stack.remove_if([last](const GuiElement& open) { return &open == last; });
    if (closed) closed->DestroyNow();
}

/// The widget that led to a screen which has closed; null when none did, or it is gone.
static Object* WayTo(const GuiElement& closed) {
    if (closed.focus || closed.focusPath.empty()) return closed.focus.Get();
    return Object::FindAnywhere(closed.focusPath);
}

void GuiManager::Pop() {
    const GuiElement* last = peek_gui();
    if (!last) return;
    Debug::Log("handle_gui_escape : ", last->name);
    if (!last->guiObj) Debug::LogError("Can not find ", last->name); // it has ended by itself
    if (last->parent && std::ranges::count(firstSteps, last->name)) last = last->parent;
    // A copy, as the loop frees the entry. isDone is set before each CloseLast, so last itself
    // closes too: select_mode_gui lying directly on its parent takes two rounds.
    const GuiElement closed = *last;
    for (bool isDone = false; !isDone; CloseLast()) isDone = peek_gui() == last;
    Arrange();
    // Comes after Arrange, since a widget of a covered screen can be found by its path only once
    // that screen has been made again.
    if (UICamera::ShowsFocus() && !UICamera::Selected()) UICamera::Select(WayTo(closed));
}

void GuiManager::ClearGui() {
    while (peek_gui()) CloseLast();
    // Only windows are left here. Deactivating one makes it leave gui_stack, so the loop runs over
    // a copy.
    for (const GuiElement& open : std::list(gui_stack))
        if (open.guiObj && open.window->IsScreen()) open.guiObj->SetActive(false);
    Dialogs::DestroyLastProgress();
}

void GuiManager::OnEscape() {
    if (HideGuiButton::IsHidden()) return HideGuiButton::Show();
    Dialogs::DestroyLastProgress(); // who leaves doesn't wait, and what waited may end with its screen
    while (peek_gui() && !peek_gui()->guiObj) Pop();
    if (IsOpen() && gui_stack.back().window) gui_stack.back().window->StepBack();
    else if (IsOpen()) Pop();
    else if (GUIManager::instance) GUIManager::instance->OnEscape();
    else if (CameraRotate::instance && !CameraRotate::instance->inputEnabled) CameraRotate::instance->Toggle();
    else if (IsGarage(Scene::Name())) Dialogs::ShowApplicationQuitConfirmation(&instance->object);
    else if (LoadLevelOnMouse* const wayOut = Object::FindFirst<LoadLevelOnMouse>())
        wayOut->Send(); // developers' pages
}

// ---- In the scene ----

void GuiManager::OnEnable() {
    instance = this;
    Scene::loaded.ListenWhileRunning(*this, &GuiManager::ClearOldScreens);
}

/// A window stays open behind a screen that has opened from it, but isn't seen through that.
void GuiManager::HideCovered() {
    bool isCovered = false;
    // Goes from the front backwards: of two windows that fill the screen, one behind a GuiManager
    // screen and one in front of it, only the first is hidden. The flag is set both ways, so it
    // shows again when that screen has closed.
    for (const GuiElement& open : gui_stack | std::views::reverse) {
        if (!open.window) isCovered = true;
        else if (open.window->IsScreen())
            for (UICamera* const view : open.guiObj->GetAllInChildren<UICamera>()) view->isHidden = isCovered;
    }
}

void GuiManager::OnFrame() {
    const bool isAsked = IsOpen() && IsDialog(gui_stack.back()); // what he answers may open a screen
    // While a dialog is in front this keeps the widget behind it, so a screen opened by the answer
    // leads back there and not to a button of the dialog.
    if (UICamera::Selected() && !isAsked) lastFocus = UICamera::Selected();
    if (ProgressLoadingLevel::IsOnItsWay()) return;
    const bool isOnGamepad = UICamera::keysMoveFocus && Input::Take(Key::JoystickButton1);
    if (Input::Take(Key::Escape) || isOnGamepad) {
        if (IsOpen()) Audio::PlayOnce(Audio::Find(Skin::Sound("back"))); // as the buttons do
        OnEscape();
    }
    if (page) page->SetActive(!HasScreen());
    HideCovered();

    static Ref<Object> before; // a screen that has just opened is laid out only now
    // HasScreen also ensures that back() has an entry. In the frame where the front changes the
    // two references differ, so the focus begins a frame later.
    const Ref<Object> front = HasScreen() ? gui_stack.back().guiObj : nullptr;
    if (front && front.Get() == before.Get()) UICamera::BeginFocus();
    before = front;
}

void GuiManager::onQuitApplication() { GameLoop::Quit(); }

void GuiManager::onNameChanged(MessageInput* input) {
    // Empty text and blanks alone both give npos: "  " hides the first button, " a" shows it.
    const bool isBlank = input->Text().find_first_not_of(' ') == std::string::npos;
    input->Owner->Buttons[0]->object.SetActive(!isBlank);
}
