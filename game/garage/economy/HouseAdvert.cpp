/*
 * Asks for the advert of the day and shows it in three places. AdSplash gets its advert handed
 * over, shows the picture for some seconds and then has the next scene loaded. LoadSplash asks for
 * the advert itself and puts the small picture on a board. PlayGameAd reads the shared advert
 * "today" and keeps a banner up until the game begins. The last two keep their picture in a
 * static, so later objects of the same class need no second download.
 */
#include "game/garage/economy/HouseAdvert.h"

#include "game/core/ConfigFile.h"
#include "game/core/PictureIn.h"
#include "game/core/text/Translations.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/menus/Contact.h"
#include "platform/render/MeshRenderer.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"

static const Register<AdSplash> registerSplash;
static const Register<LoadSplash> registerBoard;
static const Register<PlayGameAd> registerPlayGameAd;

// The time is taken by reference, so a caller can pass what remains on to its next request.
Ask<AdInfo, WebRequestWithin> AskForAdvert(float& secondsLeft) {
    const std::string_view language = Translations::GetReadableName(Translations::CurrentLanguage());
    const WebForm form{{"name", "android"}, {"version", "3"}, {"language", std::string(language)}};
    return Ask<AdInfo, WebRequestWithin>(ConfigFile::Ad_URL(), form, secondsLeft);
}

// ---- Before the garage ----

void AdSplash::Describe(Description<AdSplash>& splash) {
    splash.Fields<&AdSplash::texture>();
    splash.Messages<&AdSplash::OnClick>();
}

void AdSplash::Setup(const AdInfo& ad) {
    adInfo = ad;
    // An advert that comes with a time of 0 or 1 stays for 4 seconds; 2 and more are kept.
    if (adInfo.displayTime <= 1) adInfo.displayTime = 4;
    StartRoutine(Show());
}

Routine AdSplash::Show() {
    const WebReply answer = co_await WebRequestWithin(ConfigFile::AddressOf(adInfo.serverImageUrl), {}, timeLimit);
    const TexturePtr picture = co_await PictureIn(answer);
    if (!picture) {
        Debug::LogError("no picture of the advert: ", answer.error);
        // Without a picture nobody waits for displayTime: the way on to the garage must stay open
        // when the server fails.
        co_return CloseAd();
    }
    texture->texture = picture;
    texture->object.SetActive(true);
    co_await Seconds(static_cast<float>(adInfo.displayTime));
    CloseAd();
}

void AdSplash::OnClick() { OpenOutside(adInfo.url); }

void AdSplash::CloseAd() {
    NetworkChecker::Instance->LoadScene();
    object.Root().Destroy();
}

// ---- On a board ----

void LoadSplash::Describe(Description<LoadSplash>& splash) { splash.Fields<&LoadSplash::stand, &LoadSplash::board>(); }

Routine LoadSplash::Load() {
    // Being enabled again starts this routine anew; a picture from before is shown without asking.
    if (image) co_return Show(image);
    co_await Until(NetworkChecker::CanAsk);
    const auto ad = co_await AskForAdvert(timeLimit);
    if (!ad) Debug::LogError("GetAd error : ", ad.failure);
    if (!ad || !ad.release) co_return;
    const std::string address = ConfigFile::AddressOf(ad.serverImageUrl_thumbnail);
    // The question and the picture draw on the same timeLimit, so a slow answer leaves less time
    // for the download.
    const WebReply answer = co_await WebRequestWithin(address, {}, timeLimit);
    image = co_await PictureIn(answer);
    if (image) Show(image);
    else Debug::LogError("no picture for the board: ", answer.error);
}

void LoadSplash::Show(const TexturePtr& picture) {
    // The stand only appears from here, so a board whose picture failed is not switched on.
    Material* const worn = board->OwnMaterial("adboardPicture");
    if (worn) worn->colorMap = worn->glowMap = picture;
    stand->SetActive(true);
}

// ---- Above a game, or the clubs ----

void PlayGameAd::Describe(Description<PlayGameAd>& advert) {
    advert.Fields<&PlayGameAd::page, &PlayGameAd::room, &PlayGameAd::banner, &PlayGameAd::picture>();
    advert.Messages<&PlayGameAd::Open>();
}

void PlayGameAd::Open() { OpenOutside(today.url); }

/// In the garage there is none.
static bool HasGameBegun() {
    const GameSession* const session = GameSession::instance.Get();
    // Without a session this is false, so above the clubs the banner doesn't end by this test but
    // by OnDisable.
    return session && (session->isWayFree || session->IsReplay);
}

static bool IsGameCovered() {
    const GameSession* const session = GameSession::instance.Get();
    return session && (session->gamePaused || SessionIntro::IsTutorialOpen());
}

Routine PlayGameAd::ShowPlayGameAd() {
    if (today.serverImageUrl_banner.empty() || HasGameBegun()) co_return;
    if (!image) {
        const WebReply answer = co_await WebRequest(ConfigFile::AddressOf(today.serverImageUrl_banner));
        image = co_await PictureIn(answer);
    }
    if (!image) co_return;
    picture->texture = image;
    // Asked again in each frame, because a pause or the tutorial can come and go while the banner
    // is up. If the game began during the download, the loop is skipped and only the hiding below
    // is done.
    for (; !HasGameBegun(); co_await NextFrame()) Show(!IsGameCovered());
    Show(false);
}

void PlayGameAd::Show(bool isShown) {
    if (banner) banner->SetActive(isShown);
    // Without a window of its own the page is no longer confined to the room beside the banner.
    if (page) page->window = isShown ? room.Get() : nullptr;
}
