#pragma once

#include "game/ui/screens/Dialogs.h"
#include "platform/scene/Only.h"

#include <list>

class InFront;
class MessageInput;

/// What has opened in front of the game: a screen or a window.
struct GuiElement {
    std::string name;             // of a screen's template
    Ref<Object> guiObj;           // none while it is covered; then it's made again from its name
    GuiElement* parent = nullptr; // the screen that it lies on
    InFront* window = nullptr;    // it is one, and no screen
    Ref<Object> focus = {};       // what had the keys before; they go back there
    std::string focusPath = {};   // of it, as a covered screen is made again
    std::string openTab = {};     // when it was covered
};

/// The one way back. Whatever opens in front of the game stands in one list, the latest last. Escape, B on a gamepad and
/// each button that leads back close the last one, and what it had covered is there again:
///
///     GuiManager::SetGui("single_player_gui");                        // in place of all other screens
///     GuiManager::PushGui("select_track_gui", "single_player_gui");   // lies on that one and covers what did before
///     GuiManager::PushGui("AboutPage");                               // covers both
///
/// A screen is a template, made for one visit. Dialogs and other windows are InFront: they enter the list and leave it by
/// themselves. Where nothing is open, a step back pauses a game. In the garage it brings back the buttons, or asks whether
/// to leave; from a game PopLastCommand leads to the garage. Every scene that opens screens has one of these.
class GuiManager final : public Component {
public:
    static inline Only<GuiManager> instance;

    Ref<Object> page; // of a scene without a game: screens cover it, too

    /// Null when there is no such template. A parent that can't be seen is logged, and the screen is then nobody's.
    static Object* SetGui(const std::string& gui, const std::string& parent = {});
    static Object* SetGui(Object* gui, const std::string& parent = {});
    static Object* PushGui(const std::string& gui, const std::string& parent = {});
    static Object* PushGui(Object* gui, const std::string& parent = {});

    static void OnEscape(); // one step back
    static void Pop();      // closes the last screen, whatever lies in front of it
    static void ClearGui(); // all screens

    static int ElementsCount() { return int(gui_stack.size()); }
    static bool IsOpen() { return !gui_stack.empty(); } // something has the player's keys
    static bool IsInFront(const Object& screen) { return IsOpen() && gui_stack.back().guiObj.Get() == &screen; }
    static bool HasScreen(); // and not only a dialog

    /// The screen of that name that can be seen, or the last one; null when there is none.
    static GuiElement* peek_gui(const std::string& name = {});

    /// From a template or the table of dialogs. The object is named after it unless told otherwise.
    static Object* createGui(const std::string& path, const std::string& name = {});

    // ---- Messages of dialogs ----
    void onQuitApplication();
    void ignoreQuitApplication() {}
    void onNameChanged(MessageInput* input); // a name can't be empty

    static void Describe(Description<GuiManager>& manager);
    void OnEnable() override;
    void OnFrame() override;

private:
    friend InFront;

    static void Add(GuiElement element);
    static std::vector<GuiElement*> Screens(); // the last one first
    static void CloseLast();
    static void Arrange();
    static void HideCovered();
    void ClearOldScreens() { ClearGui(); }

    static inline std::list<GuiElement> gui_stack;
    static inline Ref<Object> lastFocus; // in the frame before, or before the player had to wait
};
