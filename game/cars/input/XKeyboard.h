#pragma once

#include "platform/ui/UIControls.h"

/// Where the player chooses his keys: a row for each action, and a dialog that waits for the new key.
class XKeyboard : public Component {
public:
    Ref<Object> presets;                                                        // a button for each, named after it
    Ref<Object> rows;                                                           // gets them
    std::string rowTemplate = "ui/KeyRow", fixedRowTemplate = "ui/FixedKeyRow"; // with the texts "Label" and "Value"
    Ref<Object> dialog;
    Ref<UILabel> info;  // in the dialog
    Ref<UILabel> wheel; // says which steering wheel is plugged in, if any

    void GetKeyForAction(); // for the row that was clicked
    void SetPreset();       // of the clicked button
    void Take(Key key);     // pressed in the dialog
    void Reset();           // no key is wanted any more

    static void Describe(Description<XKeyboard>& page);
    void OnEnable() override;
    void OnFrame() override;

private:
    void Refresh();

    std::string actiontochange;
};

/// Takes all keys while its object has the focus, and tells those above: "Take" (Key), and "Reset" when the focus goes.
class KeyCatcher final : public UITouch {
public:
    bool OnKey(Key key) override;
    void OnSelect(bool on);

    static void Describe(Description<KeyCatcher>& catcher);
};
