#include "game/garage/economy/HouseAdvert.h"

#include "game/core/PictureIn.h"
#include "game/startup/NetworkChecker.h"
#include "platform/device/Device.h"
#include "platform/ui/UITexture.h"

static const Register<AdSplash> registerSplash;

void AdSplash::Describe(Description<AdSplash>& splash) {
    splash.Fields<&AdSplash::texture>();
    splash.Messages<&AdSplash::OnClick>();
}

void AdSplash::Setup(const AdInfo& ad) {
    adInfo = ad;
    if (adInfo.displayTime <= 1) adInfo.displayTime = 4;
    StartRoutine(Show());
}

Routine AdSplash::Show() {
    const WebReply answer = co_await WebRequestWithin(adInfo.serverImageUrl, {}, timeLimit);
    const TexturePtr picture = co_await PictureIn(answer);
    if (!picture) {
        Debug::LogError("no picture of the advert: ", answer.error);
        co_return CloseAd();
    }
    texture->texture = picture;
    texture->object.SetActive(true);
    co_await Seconds(static_cast<float>(adInfo.displayTime));
    CloseAd();
}

void AdSplash::OnClick() {
    if (!adInfo.url.empty()) Device::OpenAddress(adInfo.url);
}

void AdSplash::CloseAd() {
    NetworkChecker::Instance->LoadScene();
    object.Root().Destroy();
}
