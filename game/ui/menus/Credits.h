#pragma once

#include "platform/ui/UIDraggableCamera.h"

/// A row for each credit, from content/texts/Credits.csv: the key of what it is, and who made it. The last is for the
/// player.
class CreditRows final : public Component {
public:
    void OnCreate() override;

    static void Describe(Description<CreditRows>&) {}
};

/// Rolls credits by, again and again. It sits on the view that shows them; who drags it reads where he likes.
class CreditScrollUp final : public Component {
public:
    float speed = -36; // screen units a second that the view moves up; below 0 the text does
    float delay = 3;   // seconds until it begins, so that the first lines can be read

    static void Describe(Description<CreditScrollUp>& credits) {
        credits.Fields<&CreditScrollUp::speed, &CreditScrollUp::delay>();
    }
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<UIDraggableCamera> draggable;
};
