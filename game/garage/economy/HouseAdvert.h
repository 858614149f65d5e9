#pragma once

#include "game/backend/messages/StartUp.h"
#include "platform/scene/Object.h"

class UITexture;

/// Fills the splash with an advert before the garage is loaded. Without its picture it goes at once.
class AdSplash final : public Component {
public:
    Ref<UITexture> texture;

    void Setup(const AdInfo& ad);
    void OnClick(); // leads to what it shows
    void CloseAd(); // on to the garage

    static void Describe(Description<AdSplash>& splash);

private:
    Routine Show();

    AdInfo adInfo;
    float timeLimit = 5; // seconds left for its picture
};
