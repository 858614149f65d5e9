#pragma once

#include "platform/scene/Object.h"

class UILabel;

/// Shows another of its texts each time it appears, also from one run to the next.
class Tips final : public Component {
public:
    std::vector<Ref<UILabel>> tips;

    static void Describe(Description<Tips>& component);
    void OnEnable() override;
};
