#pragma once

#include "platform/scene/Object.h"

#include <string>

class UICamera;

/// The photo button of a film camera: takes everything but the world off the screen, keeps a picture of it in the
/// player's picture folder, and then goes slowly round the car. A tap or Escape brings the interface back.
class HideGuiButton : public Component {
public:
    static bool IsHidden() { return hiding.Get(); } // the interface
    static void Show();                             // it again
    static bool GoesRound() { return hiding && hiding->elapsed > 5; }

    void OnClick();

    static void Describe(Description<HideGuiButton>& button);
    void OnFrame() override;
    void OnDestroy() override;

private:
    void Hide();
    void TakePicture() const;

    static inline Ref<HideGuiButton> hiding;

    std::vector<Ref<UICamera>> hiddenGui;
    float elapsed = 0; // real seconds since it was hidden
    bool isTaken = false;
};
