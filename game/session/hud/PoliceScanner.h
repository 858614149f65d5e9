#pragma once

#include "platform/scene/Object.h"

class NetworkRigidbody;
class UILabelAnimated;
class UITexture;

/// Tells who drives the car that the player looks at, while he drives himself or only looks on.
class PoliceScannerGUI : public Component {
public:
    Ref<Object> card; // all of the following
    Ref<UILabelAnimated> nameLabel, rankLabel, modelLabel;
    Ref<UITexture> profileImage;

    void SetInfo(const NetworkRigidbody* car); // null: there is nobody

    static void Describe(Description<PoliceScannerGUI>& scanner);
    void OnFrame() override;
};
