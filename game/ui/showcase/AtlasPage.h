#pragma once

#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// Shows the one picture that holds all small ones of the interface, to see how full it is.
class atlasmaker final : public Component {
public:
    Ref<UITexture> texture;
    Ref<UILabel> size;

    static void Describe(Description<atlasmaker>& maker);
    void OnStart() override;
    void OnFrame() override;
};
