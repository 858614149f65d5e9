#pragma once

#include "platform/scene/Object.h"

class UITexture;

/// What the makers want to show to players who start the game, as the servers say.
struct AdInfo {
    bool release = false;            // it may be shown
    std::string url, serverImageUrl; // where it leads, and its picture
    int displayTime = 0;             // seconds
    std::string error;

    static void Describe(Description<AdInfo>& info);
};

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
