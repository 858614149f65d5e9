#pragma once

#include "platform/scene/Object.h"

// What the player writes or switches, kept in PlayerPrefsWrapper. Each of these sits beside the widget whose value it
// keeps.

/// For a UIInput. Passwords are never written down.
class UIInputDynamic final : public Component {
public:
    std::string loadFromPrefKey, saveToPrefKey; // none: begins empty, isn't kept

    static void Describe(Description<UIInputDynamic>& input);
    void OnEnable() override;
    void OnFrame() override;

private:
    std::string oldText;
};

/// For a UICheckbox, as "true" or "false". Its receiver hears the state when it appears.
class UICheckboxDynamic final : public Component {
public:
    std::string checkKey;

    static void Describe(Description<UICheckboxDynamic>& checkbox);
    void OnEnable() override;
    void OnFrame() override;

private:
    bool wasChecked = false;
};

/// For a UICheckbox: whether this machine shows a keyboard on its screen when the player writes.
class TouchKeyboardToggle final : public Component {
public:
    static void Describe(Description<TouchKeyboardToggle>&) {}
    void OnEnable() override;
    void OnFrame() override;
};

/// For a UILabel that others write into.
class LabelPlayerPref final : public Component {
public:
    std::string key, defaultValue;

    static void Describe(Description<LabelPlayerPref>& component);
    void OnEnable() override;
    void OnFrame() override;

private:
    std::string oldText;
};
