#pragma once

#include "platform/ui/UIDraggableCamera.h"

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
