#pragma once

#include "game/ui/widgets/Panels.h"

// Small movements of the interface.

/// Fades any object in or out. One that is on its way turns round where it is.
struct FadeInOutWidgets {
    static void showHideGO(Object* guiObject, bool show, float seconds);
};

/// A hint that goes away when the player presses here or after a while, and then never comes back on this machine.
class FadeOutLabel final : public Component {
public:
    std::string prefKey = "Tut"; // under which it is remembered
    Ref<Object> target;          // the hint
    float fadeTime = 10;         // seconds until it goes by itself
    float fadeSpeed = 1;         // seconds that this takes
    bool Repeat = true;          // it does so
    bool fadeOnPress = true;

    void doFade();
    void OnPress(bool) {
        if (fadeOnPress) doFade();
    }

    static void Describe(Description<FadeOutLabel>& label);
    void OnEnable() override;
    void OnDisable() override { CancelLater("doFade"); }

private:
    bool isShown = false;
};

/// Shows its object's label in full when it is told to, and lets it fade after a while.
class UILabelFade final : public Component {
public:
    float fadeTime = 3;  // seconds until it begins to fade
    float fadeSpeed = 1; // seconds that this takes
    Color fadeColor{1, 1, 1, 0};

    void StartFade();

    static void Describe(Description<UILabelFade>& label);
};

/// Lights up one label after the other and lets them go out again, for as long as something is on its way.
class NewsLoading final : public Component {
public:
    float progress = 100; // per cent that are lit
    bool animate = true;  // by itself
    std::vector<Ref<UILabel>> children;
    Ref<UILabel> colorPreview; // takes the colour of the last one that is lit

    static void Describe(Description<NewsLoading>& row);
    void OnFrame() override;

private:
    void refreshChildern();

    float lastprogress = -1;
};

/// Fades its picture out when it is told to.
class FadeOutTexture final : public Component {
public:
    Ref<Object> target;  // its own object when none
    float fadeSpeed = 1; // seconds

    void StartFading();

    static void Describe(Description<FadeOutTexture>& texture);
};

/// Pictures or texts of a tutorial, one after the other.
class CycleImages final : public Component {
public:
    std::vector<Ref<Object>> allImages;
    bool loopImages = false; // else the button says "continue" at the last one
    Ref<Object> cycleButton;
    int imageIndex = -1; // none yet

    void NextImage();

    static void Describe(Description<CycleImages>& images);
    void OnStart() override {
        if (imageIndex < 0) NextImage();
    }
};

/// An item of a grid that turns while it is the chosen one, and then stands as before.
class RotateOnSelect final : public Component {
public:
    Ref<Object> target; // what turns
    float speed = 0;    // degrees a second

    void OnSelectItem() { SetEnabled(true); }
    void OnUnSelectItem() { SetEnabled(false); }

    static void Describe(Description<RotateOnSelect>& item);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    Quaternion atRest;
};

/// An item of a grid that is fainter while it isn't the chosen one.
class UIGridChangeAlphaOnSelect final : public Component {
public:
    Ref<Object> target; // its own object when none
    float selectedAlpha = 1, unselectedAlpha = 0.42f;

    void OnSelectItem() { Fade(selectedAlpha); }
    void OnUnSelectItem() { Fade(unselectedAlpha); }

    static void Describe(Description<UIGridChangeAlphaOnSelect>& item);

private:
    void Fade(float alpha);
};

/// Turns its object softly towards the camera.
class LookAtCamera final : public Component {
public:
    float speed = 8; // the larger, the quicker

    static void Describe(Description<LookAtCamera>& component) { component.Fields<&LookAtCamera::speed>(); }
    void OnFrame() override;
};
