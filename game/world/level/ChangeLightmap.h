#pragma once

#include "platform/render/DrawList.h"
#include "platform/scene/Component.h"

/// Shows the level by another light from its start on: its evening, when an EnableInDuration switches its object on.
class ChangeLightmap : public Component {
public:
    Daylight daylight;                             // in place of the Sky's
    std::map<std::string, TexturePtr> newLightmap; // what shines then, as lit windows do: by the names of materials
    float glowStrength = 1;                        // of these, as a material's

    static void Describe(Description<ChangeLightmap>& light);
    void OnStart() override;

private:
    void LightWindows() const;
};
