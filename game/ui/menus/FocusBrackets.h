#pragma once

#include "platform/scene/Object.h"

class Camera;
class UICamera;
class UILabel;

/// Something in the garage that the player can change. Its children "Min" and "Max" are two opposite corners of a box
/// around it.
class FocusAreaClass final : public Component {
public:
    std::string hintText; // the key of a text
    enum class HintAlign { Top, Center, bottom };
    HintAlign hintAlign = HintAlign::Center;
    float hintOffset = 0; // metres from the edge of the box

    static void Describe(Description<FocusAreaClass>& area);
    void OnStart() override;

private:
    friend class DrawFocuseArea;

    Ref<Object> minObject, maxObject;
};

/// Four marks close in on the thing that the garage's camera is nearest to, with a word beside it. They give way to
/// other screens, and a car that the player doesn't have invites to nothing.
class DrawFocuseArea final : public Component {
public:
    Ref<Camera> cam;                  // of the garage
    Ref<UICamera> targetCam;          // shows the marks
    std::vector<Ref<Object>> corners; // lower left, upper left, lower right, upper right
    Ref<UILabel> textHint;
    float maxSize = 100, minSize = 20, Speed = 300; // they begin ten pixels out for each step between the first two
    float maxDistance = 1;                          // metres from the camera

    static void Describe(Description<DrawFocuseArea>& drawer);
    void OnLateFrame() override;

private:
    FocusAreaClass* Nearest() const;
    void Frame(const FocusAreaClass& area);
    void ShowHint(const FocusAreaClass& area);

    Ref<FocusAreaClass> selectedCol;
    float size = 0;
};
