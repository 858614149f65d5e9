/*
 * Sends the player from the garage into a recorded drive and back, and rewards him if he has seen
 * it to its end. One routine on the GameManager's object spans both changes of scene; it waits for
 * conditions instead of being called back. An empty car id stands for a charge of nitrous, another
 * id for a step towards that car. While steps are missing, AdsPlaylist counts down and starts the
 * next film through the same entry, which closes the circle until the car is unlocked.
 */
#include "game/garage/economy/AdManager.h"

#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/core/Playing.h"
#include "game/core/scene/IsGarage.h"
#include "game/core/storage/Stored.h"
#include "game/garage/CarButton.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/garage/economy/CarsToWin.h"
#include "game/garage/economy/Film.h"
#include "game/session/GameManager.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/loading/LevelLoader.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Content.h"
#include "platform/base/Files.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

static const Register<AdManager> registerAdManager;
static const Register<LoadAd> registerLoadAd;
static const Register<AdsPlaylist> registerPlaylist;

// ---- Showing one ----

/// Another one each time.
static std::optional<GameSessionData> NextFilm() {
    constexpr Stored<int> shown{"FilmsShown"};
    const std::vector<std::string> films = Content::NamesOf(Content::Kind::Film);
    if (films.empty()) return {};
    const std::string& name = films[std::size_t(shown) % films.size()];
    // Counted before the file is read, so that a film that can't be read is passed over next time.
    // With three films and 4 stored, 4 % 3 picks index 1, and 5 is stored.
    shown = shown + 1;
    const std::optional<std::string> bytes =
        Files::Read(Content::Find(Content::Kind::Film, name), Replays::longestFile);
    return bytes ? std::optional(GameSessionData::Read(*bytes)) : std::nullopt;
}

void AdManager::Show(const std::string& carId) {
    AdManager& manager = GameManager::Instance().object.GetOrAdd<AdManager>();
    // Ends a Play that still waits for an earlier film. Otherwise two routines could react to the
    // same return and both give a reward.
    manager.StopAllRoutines();
    manager.StartRoutine(manager.Play(carId));
}

// The id is taken by value because the routine outlives its caller: AdsPlaylist passes its own
// member, and that screen is gone before the film ends.
Routine AdManager::Play(std::string carId) {
    std::optional<GameSessionData> replay = NextFilm();
    // Checked before the screen is cleared, so that a film that can't be played leaves the player
    // in the garage with a message.
    if (!replay || !ReplayPlayer::CanPlay(*replay)) {
        GuiManager::SetGui(Dialogs::ShowNoAdAvailable());
        co_return;
    }
    GuiManager::ClearGui();
    ReplayPlayer::Instance().ShowFullReplay(std::move(*replay));
    const auto isHome = [] { return IsGarage(Scene::Name()); };
    const auto isThere = [] { return Playing::Now().playerCar && GuiManager::instance; };
    // Loading takes a while, and the scene is still the garage just after the call above. Without
    // this first wait the next one would end at once, and the routine would take him for somebody
    // who has turned back.
    co_await Until([isHome] { return !isHome(); });
    co_await Until([=] { return isHome() || isThere(); });
    if (isHome()) co_return; // he has turned back on the way
    Object* const screen = GuiManager::SetGui("Film");
    const Ref<Film> film = screen ? screen->Get<Film>() : nullptr;
    co_await Until([&film] { return !film || film->IsOver(); });
    // The wait ends when the film is over or its screen is gone. A reference that still holds
    // therefore means that he saw it to the end; one that is empty means that he closed it, or
    // that there was no screen.
    const bool wasSeen = bool(film);
    if (!Playing::Now().IsReplay || !GameManager::IsFullReplay) co_return; // something else has called him away

    GameManager::IsFullReplay = false;
    ProgressLoadingLevel::loadLevel(NetworkChecker::sceneToLoad());
    // Selecting the car and opening dialogs need the garage's grid and its screens, so the scene's
    // name alone isn't enough.
    co_await Until([isHome] { return isHome() && GuiManager::instance && InstantiateCars::Selected(); });
    if (CarInformations* const car = InstantiateCars::Find(carId)) InstantiateCars::Grid()->Select(&car->object);
    if (wasSeen) onVideoAdCompleted(carId);
    else Dialogs::ShowDontSkipVideoAd();
}

static void FillTank() {
    Consumables::Earn(Consumables::Nos, 1);
    GuiManager::SetGui(Dialogs::ShowYouGotNosFromVideoAd());
}

void AdManager::onVideoAdCompleted(const std::string& carId) {
    // Booked before the steps are asked for, since StepsToCar reads its count from the player's
    // GameData.
    GameData::VideoAdWatched(carId, carId.empty());
    GameDataUploader::Upload();
    if (carId.empty()) return FillTank();
    const CarInformations* const car = InstantiateCars::Find(carId);
    const auto steps = car ? StepsToCar::To(*car) : std::nullopt;
    if (!steps) return;
    // With three films needed, the third unlocks the car; after the second, the button shows "2/3"
    // and the countdown to the next film begins.
    if (steps->done >= steps->needed) return ToggleUnlockButton::Instance->UnlockCar(carId);
    WinCarButton::Instance->ShowStepsTo(*car);
    GuiManager::SetGui("AdsPlaylist (UI)")->Get<AdsPlaylist>()->StartTimer(carId);
}

// ---- The next one ----

void AdsPlaylist::Describe(Description<AdsPlaylist>& screen) {
    using A = AdsPlaylist;
    screen.Fields<&A::textLabel, &A::progressBar, &A::carButton, &A::totalTime>();
}

void AdsPlaylist::StartTimer(const std::string& id) {
    carId = id;
    remainingTime = totalTime;
    carButton->SetCar(id);
}

void AdsPlaylist::OnFrame() {
    // Zero means at rest: before StartTimer, and after the end, so that the next film is started
    // once and not on each further frame.
    if (remainingTime <= 0) return;
    remainingTime -= Time::RealDelta();
    // Rounded up, so that 4.2 seconds show as 5 while the bar stands at 4.2 / 5 = 0.84. The last
    // frame may overshoot zero, which max catches for both.
    textLabel->text = Text(int(std::ceil(std::max(remainingTime, 0.0f))));
    progressBar->value = std::max(remainingTime, 0.0f) / totalTime;
    if (remainingTime <= 0) AdManager::ShowAdPlaylist(carId);
}
