#pragma once

#include "game/ui/screens/Dialogs.h"
#include "platform/scene/Only.h"

#include <memory>

class MessageInput;

/// A screen that is open or covered. One that is covered has no object; it is made again from its name.
struct GuiElement {
    std::string name; // of the template that the screen was made from
    Ref<Object> guiObj;
    GuiElement* parent = nullptr;
    std::vector<std::unique_ptr<GuiElement>> childs = {}; // the last one is in front
    std::string openTab = {};                             // when it was covered

    void Cover();
    void Reveal();
    void ClearChilds();
};

/// Opens and closes the game's screens, and hears the key that leads back. A screen is a template. It is opened at the
/// top, or as part of another one that is open:
///
///     GuiManager::SetGui("single_player_gui");                        // in place of everything
///     GuiManager::PushGui("select_track_gui", "single_player_gui");   // covers what that one showed; comes back from it
///
/// Every scene that opens screens has one of these.
class GuiManager final : public Component {
public:
    static inline Only<GuiManager> instance;

    /// Null when there is no such template. A parent that isn't open is logged, and the screen is then nobody's.
    static Object* SetGui(const std::string& gui, const std::string& parent = {});
    static Object* SetGui(Object* gui, const std::string& parent = {});
    static Object* PushGui(const std::string& gui, const std::string& parent = {});
    static Object* PushGui(Object* gui, const std::string& parent = {});

    static void Pop();      // the screen in front
    static void ClearGui(); // all
    static void OnEscape(); // one step back, whatever that means where the player is
    static void StepBack(); // the same for a key, which a dialog answers first

    static int ElementsCount(); // screens at the top, covered ones included
    static bool HasScreen();    // one that is no dialog
    static bool IsOpen() { return HasScreen() || ElementsCount() > 0 || Dialogs::lastMsg; } // or one

    /// The open element of that name, or the one in front; null when there is none.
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
    void OnDisable() override;

private:
    using Elements = std::vector<std::unique_ptr<GuiElement>>;
    static Elements& Below(GuiElement* parent) { return parent ? parent->childs : gui_stack; }

    static bool FindParent(const std::string& name, GuiElement*& parent);
    static Object* Add(Object* gui, GuiElement* parent);
    static void Reveal(Elements& elements);
    static void handle_gui_escape(GuiElement* parent);
    static bool CloseFront();
    void ClearOldScreens() { ClearGui(); }

    static inline Elements gui_stack; // the last one is in front
};
