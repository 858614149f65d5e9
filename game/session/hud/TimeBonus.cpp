#include "game/session/hud/TimeBonus.h"

#include "game/session/GameSession.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITween.h"

static const Register<TimeBonus> registerTimeBonus;

void TimeBonus::Describe(Description<TimeBonus>& bonus) { bonus.Fields<&TimeBonus::seconds, &TimeBonus::label>(); }

void TimeBonus::Show(int won, const Vector3& place) {
    const Camera* const eye = Camera::Main();
    const UICamera* const screen = UICamera::Of(object);
    if (!label || !eye || !screen) return;
    label->text = "+" + std::to_string(won);
    label->object.SetActive(true);
    const Vector3 pixel = eye->ToScreen(place + Vector3::Up);
    const bool isSeen = pixel.z > 0;
    start = isSeen ? screen->ToWorld({pixel.x, pixel.y}) : Vector3();
    start.y = std::max(start.y, -40.0f); // above a hint
    passed = 0;
    SetEnabled(true);
}

/// Where the time left stands, or where it would: at the top.
Vector3 TimeBonus::ClockPlace() const {
    const UICamera& screen = *UICamera::Of(object);
    const GameSession* const session = GameSession::instance.Get();
    const Object* const clock = session && session->timeIcon ? session->timeIcon->FindChild("Label") : nullptr;
    const UICamera* const clockScreen = clock ? UICamera::Of(*clock) : nullptr;
    if (clockScreen) return screen.ToWorld(clockScreen->ToScreen(clock->Position()));
    return {0, screen.ViewSize().y * 0.43f, 0};
}

// It pops up, waits for the eye, and hurries off.
void TimeBonus::OnFrame() {
    passed += Time::RealDelta();
    const bool isSeen = UICamera::Of(object); // a photo hides it
    if (!label || !isSeen || passed >= seconds) {
        if (label) label->object.SetActive(false);
        return SetEnabled(false);
    }
    constexpr float rest = 0.4f;   // share of the time
    constexpr float detour = -300; // to the left, round the cheers below the clock
    const float share = passed / seconds, way = Eased(Ease::CubicIn, Clamp01((share - rest) / (1 - rest)));
    const Vector3 aside(detour * std::sin(way * std::numbers::pi_v<float>), 0, 0);
    label->object.SetPosition(Lerp(start + Vector3::Up * 40, ClockPlace(), way) + aside);
    const float pop = Eased(Ease::BackOut, Clamp01(share / 0.25f));
    label->object.SetLocalScale(Vector3::One * Lerp(72 * pop, 34, way));
}
