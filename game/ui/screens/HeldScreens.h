#pragma once

#include "platform/ui/UICamera.h"

#include <vector>

/// Keeps all screens that are open now from hearing the player for a while. Those that open meanwhile do hear him.
class HeldScreens {
public:
    void Hold() {
        UICamera::Select(nullptr); // or keys would still reach it
        for (UICamera* const camera : Object::FindAll<UICamera>())
            if (std::exchange(camera->listens, false)) cameras.emplace_back(camera);
    }
    void Release() {
        for (const Ref<UICamera>& camera : std::exchange(cameras, {}))
            if (camera) camera->listens = true;
    }

private:
    std::vector<Ref<UICamera>> cameras;
};
