#pragma once

#include "platform/scene/Object.h"

/// Or hides it. A level may lack any part of the display.
inline void Show(const Ref<Object>& part, bool visible = true) {
    if (part) part->SetActive(visible);
}
inline void Show(const std::vector<Ref<Object>>& parts, bool visible) {
    for (const Ref<Object>& part : parts) Show(part, visible);
}
template <class Widget>
void Show(const Ref<Widget>& part, bool visible = true) {
    if (part) part->object.SetActive(visible);
}
