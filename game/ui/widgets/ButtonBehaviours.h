#pragma once

#include "platform/input/Key.h"
#include "platform/ui/UIInput.h"

// Small components that make buttons do something, so that screens are wired in their templates.

/// Two buttons stand in the same place: shows the first one or the other. The focus of the keys stays there.
void ShowOneOfTwo(Object& first, Object& second, bool isFirst);

/// Of the pictures below a button: what is named "icon_d" in place of what is named "icon", or the reverse.
void ShowIconDown(Object& button, bool isDown);

/// On a page's camera: keys choose as they go, so whichever of these buttons their focus reaches is clicked. A and D lead
/// to the one before and the next one.
class KeysChoose final : public Component {
public:
    Ref<Object> choices; // holds them

    void OnReveal(Object* focus);

    static void Describe(Description<KeysChoose>& page);
    void OnFrame() override;
};

/// Remembers a text about the player when it is clicked.
class UIButtonSetPlayerPref final : public Component {
public:
    std::string key, val;
    Ref<UILabel> label; // its text is remembered instead

    void OnClick();

    static void Describe(Description<UIButtonSetPlayerPref>& button);
};

/// Shows each object while the text that is remembered under its key is the one it waits for.
class ActivateFromPlayerPref final : public Component {
public:
    struct Activator {
        std::string key, val;
        Ref<Object> obj;

        static void Describe(Description<Activator>& activator);
    };
    std::vector<Activator> activators;

    void DoActivate();

    static void Describe(Description<ActivateFromPlayerPref>& component);
    void OnEnable() override { DoActivate(); }
    void OnDisable() override;
};

/// Another icon while it is held.
class UIButtonUpDown final : public Component {
public:
    void OnPress(bool down) { ShowIconDown(object, down); }

    static void Describe(Description<UIButtonUpDown>& button);
    void OnStart() override { ShowIconDown(object, false); }
};

/// Shows objects for a while when it is pressed. Real time counts, so that a pause ends it, too.
class ShowHideObjects final : public Component {
public:
    Ref<Object> mainButtonCollider; // gone while they are shown
    std::vector<Ref<Object>> allObjects;
    bool enableOnStart = false;
    float showDuration = 5; // seconds; 0: for good

    void OnPress(bool down);

    static void Describe(Description<ShowHideObjects>& component);
    void OnStart() override;
    void OnFrame() override;

private:
    void Show(bool shown);

    float left = 0; // seconds
};

/// Shows objects while its own is shown.
class ActivateStatus final : public Component {
public:
    std::vector<Ref<Object>> gos;

    static void Describe(Description<ActivateStatus>& component);
    void OnEnable() override { Switch(true); }
    void OnDisable() override { Switch(false); }

private:
    void Switch(bool active);
};

/// Opens a menu and closes it again.
class activePause final : public Component {
public:
    Ref<Object> pauseMenu;

    void OnClick();

    static void Describe(Description<activePause>& button);
};

/// Shows a button only while something is written.
class ControllButtonByInput final : public Component {
public:
    Ref<Object> button;
    Ref<UIInput> input;

    static void Describe(Description<ControllButtonByInput>& component);
    void OnFrame() override;
};

/// Clicks its object when a key goes down.
class KeyButton final : public Component {
public:
    Key key = Key::None;

    static void Describe(Description<KeyButton>& button) { button.Fields<&KeyButton::key>(); }
    void OnFrame() override;
};

/// Two quick clicks lead to the scene "launcher", where developers try things.
class LauncherLaunch final : public Component {
public:
    void OnClick();

    static void Describe(Description<LauncherLaunch>& launch) { launch.Messages<&LauncherLaunch::OnClick>(); }

private:
    double lastClickTime = -1;
};

/// A badge on something new. Once the button was clicked it never comes back.
class NewFeatureNotifecation final : public Component {
public:
    Ref<Object> button; // the one that it hangs on when none

    void OnClick();

    static void Describe(Description<NewFeatureNotifecation>& badge);
    void OnStart() override;

private:
    std::string Key() const;
};
