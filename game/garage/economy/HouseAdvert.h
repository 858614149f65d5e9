#pragma once

#include "game/backend/Ask.h"
#include "game/backend/messages/StartUp.h"
#include "platform/render/Texture.h"
#include "platform/scene/Object.h"

class MeshRenderer;
class UIArea;
class UICamera;
class UITexture;

/// What the makers want to show today. The seconds are shared with other requests.
Ask<AdInfo, WebRequestWithin> AskForAdvert(float& secondsLeft);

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

/// A board in a garage that shows the same advert, small. Without one it isn't there.
class LoadSplash final : public Component {
public:
    Ref<Object> stand;       // with all that belongs to it
    Ref<MeshRenderer> board; // wears the material "adboardPicture"

    static void Describe(Description<LoadSplash>& splash);
    void OnEnable() override { RestartRoutine(Load()); }

private:
    Routine Load();
    void Show(const TexturePtr& picture);

    float timeLimit = 5;            // seconds left for the servers
    static inline TexturePtr image; // of this run
};

/// An advert above a game until it begins, or above the clubs, once for each time that the level or garage is loaded.
/// Whoever runs the services has to want it.
class PlayGameAd final : public Component {
public:
    Ref<UICamera> page; // makes room for it
    Ref<UIArea> room;   // that is left
    Ref<Object> banner; // holds the picture
    Ref<UITexture> picture;

    static inline AdInfo today;

    void Open(); // leads to what it shows

    static void Describe(Description<PlayGameAd>& advert);
    void OnStart() override { StartRoutine(ShowPlayGameAd()); }
    void OnDisable() override { Show(false); }

private:
    Routine ShowPlayGameAd();
    void Show(bool isShown);

    static inline TexturePtr image; // of this run
};
