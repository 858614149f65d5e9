/*
 * Dresses the driver in the garage from stored settings and plays his clips. Changes of suit or
 * helmet go into the settings first and are then put on the figure, so Reset can rebuild the same
 * look at any time. ShowFigure has to come before the rest, because it stores which of the two
 * figures is in use, and the suit key, the suit list and the clips all depend on that. The
 * animation methods share playedSelectAnimation, which keeps the turn away from idle play from
 * starting twice.
 */
#include "game/garage/looks/DriverCustomizer.h"

#include "game/core/storage/Stored.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/looks/DriverLooks.h"
#include "platform/animation/Animation.h"
#include "platform/scene/Time.h"

static const Register<DriverCustomizer> registerDriverCustomizer;

void DriverCustomizer::Combination::Describe(Description<Combination>& suit) {
    suit.Fields<&Combination::name, &Combination::body_texture>();
}

void DriverCustomizer::Describe(Description<DriverCustomizer>& customizer) {
    using D = DriverCustomizer;
    customizer.Fields<&D::driver1, &D::driver2, &D::colorCombinations, &D::colorCombinations2, &D::ballAnim,
                      &D::showsFootballer>();
    customizer.Messages<&D::Change, &D::ChangeHelmet, &D::ChangeBody, &D::playAnimation, &D::playSelectAnimation,
                        &D::playLookAtAnimation, &D::OnUserDataChanged, &D::OnSelectItem, &D::OnGameObjectMouseDown>();
}

// ---- What the player chose ----

static constexpr Stored<int> figure{"SelectedDriver"}; // 1: the footballer
static constexpr Stored<std::string> chosenHelmet{"driver_helmet_texture", "standardhelmet"};

bool DriverCustomizer::IsFootballer() { return figure != 0; }

// Racer and footballer have a key each, so going to the other garage and back doesn't lose either
// suit.
static const char* SuitKey() {
    return DriverCustomizer::IsFootballer() ? "soccer_driver_body_texture" : "driver_body_texture";
}

std::string DriverCustomizer::DriverBodyTexture() {
    return PlayerPrefsWrapper::GetString(SuitKey(), IsFootballer() ? "Body/Driver_France" : "Body/racerDiff1");
}

void DriverCustomizer::SetDriverBodyTexture(std::string_view suit) { PlayerPrefsWrapper::SetString(SuitKey(), suit); }

std::string DriverCustomizer::Helmet() { return chosenHelmet; }
void DriverCustomizer::SetHelmet(std::string_view helmet) { chosenHelmet = std::string(helmet); }

// ---- How he looks ----

Object* DriverCustomizer::Figure() const { return IsFootballer() ? driver2.Get() : driver1.Get(); }

/// Which one it is goes by the garage, also when another player's data has come.
void DriverCustomizer::ShowFigure() const {
    // Stored before the loop, since Figure() reads it back through IsFootballer(). With the former
    // value the wrong driver would stay visible.
    figure = showsFootballer;
    for (const Ref<Object>& driver : {driver1, driver2})
        if (driver) driver->SetActive(driver.Get() == Figure());
}

void DriverCustomizer::Reset() {
    ShowFigure();
    ChangeHelmet();
    ChangeBody();
    playAnimation();
}

void DriverCustomizer::ChangeHelmet() {
    Object* const place = Figure() ? Figure()->FindChild("helmet") : nullptr;
    if (place) PutHelmet(*place, Helmet());
}

void DriverCustomizer::ChangeBody() {
    if (Figure()) WearSuit(*Figure(), DriverBodyTexture());
}

// The pose changes even when the suit can't: an empty list or a locked car ends the method only
// after the animation.
void DriverCustomizer::Change() {
    playSelectAnimation();
    const std::vector<Combination>& suits = IsFootballer() ? colorCombinations2 : colorCombinations;
    if (suits.empty() || InstantiateCars::IsCarLocked()) return;
    // Of three suits, the second leads to the third and the third back to the first. A suit that
    // isn't in the list leads to the first as well. The end is tested before worn + 1, which
    // mustn't be formed from it.
    const auto worn = std::ranges::find(suits, DriverBodyTexture(), &Combination::body_texture);
    const auto next = worn == suits.end() || worn + 1 == suits.end() ? suits.begin() : worn + 1;
    SetDriverBodyTexture(next->body_texture);
    PlayerPrefsWrapper::SetInt("driver_color_combo", int(next - suits.begin()));
    ChangeBody();
}

// ---- How he moves ----

static Animation* MovesOf(const Object* figure) { return figure ? figure->GetInChildren<Animation>() : nullptr; }

/// Goes on with it until something else comes.
static void KeepDoing(Animation& moves, const char* clip) {
    moves.CrossFade(clip, 0.5f);
    moves[clip].loops = true;
}

void DriverCustomizer::playAnimation() {
    Animation* const moves = MovesOf(Figure());
    if (!moves) return;
    KeepDoing(*moves, IsFootballer() ? "BallPlay" : "idleStanding");
    if (IsFootballer() && ballAnim) KeepDoing(*ballAnim, "BallPlay");
    // Cleared only here, so that the next selection can calm him and the ball again.
    playedSelectAnimation = false;
}

/// A footballer who turns to something else puts his foot on the ball.
void DriverCustomizer::CalmBall() {
    // For a racer, or without a ball animation, this returns before the flag is set, so
    // playSelectAnimation isn't held back the next time.
    if (playedSelectAnimation || !IsFootballer() || !ballAnim) return;
    ballAnim->CrossFade("Idle", 0.5f);
    playedSelectAnimation = true;
}

void DriverCustomizer::playSelectAnimation() {
    if (playedSelectAnimation) return;
    if (Animation* const moves = MovesOf(Figure())) KeepDoing(*moves, "idleStanding");
    CalmBall();
}

// Doesn't ask playedSelectAnimation for the figure, so each touch makes him look again; only the
// ball is calmed once.
void DriverCustomizer::playLookAtAnimation() {
    if (Animation* const moves = MovesOf(Figure())) {
        moves->CrossFade("LookAtCar", 0.3f);
        // Queued behind the look and looped, so that he goes on standing afterwards.
        moves->Queue("idleStanding", 0.3f);
        (*moves)["idleStanding"].loops = true;
    }
    CalmBall();
}

void DriverCustomizer::OnSelectItem() {
    ShowFigure();                // another player's car may come before the rest of his data
    constexpr float opening = 1; // seconds in which the garage gets its first car
    // Before that the idle clip that Reset began goes on undisturbed.
    if (Time::SinceSceneLoad() > opening) playLookAtAnimation();
}
