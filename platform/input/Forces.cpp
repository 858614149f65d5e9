#include "platform/input/Forces.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cmath>

void Forces::Play(Kind kind, Force force) {
    force = {std::clamp(force.strength, -100, 100), std::clamp(force.offset, -100, 100),
             std::clamp(force.saturation, 0, 100), std::clamp(force.along, -100, 100)};
    const bool isShort = kind == FrontalCollision || kind == SideCollision;
    if (!isShort && playing[kind] == force) return; // each message to a wheel costs time
    playing[kind] = force;
    Send(kind, force);
}

void Forces::Stop(Kind kind) {
    if (playing[kind]) Send(kind, std::nullopt);
    playing[kind].reset();
}

void Forces::StopAll() {
    for (int kind = 0; kind < KindCount; ++kind) Stop(Kind(kind));
}

namespace {

/// How each kind is made.
struct Recipe {
    Uint16 type;
    Uint16 period = 0; // of a shake, milliseconds
    float share = 1;   // of the strength that was asked for
    Uint32 milliseconds = SDL_HAPTIC_INFINITY;
};
constexpr Recipe Recipes[Forces::KindCount] = {
    {SDL_HAPTIC_CONSTANT},
    {SDL_HAPTIC_SPRING},
    {SDL_HAPTIC_DAMPER},
    {SDL_HAPTIC_SINE, 90},            // bumpy
    {SDL_HAPTIC_TRIANGLE, 40, 0.6f},  // dirt
    {SDL_HAPTIC_DAMPER, 0, -0.5f},    // slippery: it turns by itself
    {SDL_HAPTIC_DAMPER, 0, -0.3f},    // airborne: nothing holds it
    {SDL_HAPTIC_SINE, 75, 1, 300},    // a frontal collision shakes
    {SDL_HAPTIC_CONSTANT, 0, 1, 150}, // one from the side pulls
};

class HapticForces final : public Forces {
public:
    explicit HapticForces(SDL_Haptic* device) : device(device), knows(SDL_HapticQuery(device)) {
        effects.fill(-1);
        isStick = SDL_HapticNumAxes(device) > 1;
        if ((knows & SDL_HAPTIC_GAIN) != 0) SDL_HapticSetGain(device, 100);
        CenterBySelf(0); // the game has its own spring
    }
    ~HapticForces() override { SDL_HapticClose(device); }

private:
    void Send(Kind kind, const std::optional<Force>& force) override {
        if ((knows & Recipes[kind].type) == 0) {
            if (kind == Spring) CenterBySelf(force ? force->strength : 0);
            return;
        }
        int& effect = effects[kind];
        if (!force) {
            if (effect >= 0) SDL_HapticStopEffect(device, effect);
            return;
        }
        SDL_HapticEffect wanted = Make(Recipes[kind], *force);
        if (effect < 0) effect = SDL_HapticNewEffect(device, &wanted);
        else SDL_HapticUpdateEffect(device, effect, &wanted);
        if (effect >= 0) SDL_HapticRunEffect(device, effect, 1);
    }

    /// Many wheels know no other spring than the one that is built in, which is a hard one.
    void CenterBySelf(int strength) {
        constexpr int softer = 3;
        if ((knows & SDL_HAPTIC_AUTOCENTER) != 0) SDL_HapticSetAutocenter(device, std::max(strength, 0) / softer);
    }

    static SDL_HapticEffect Make(const Recipe& recipe, const Force& force) {
        const auto part = [](float percent) { return Sint16(percent / 100 * 32767); };
        const Sint16 level = part(float(force.strength) * recipe.share);
        SDL_HapticEffect effect{};
        effect.type = recipe.type;
        switch (recipe.type) {
        case SDL_HAPTIC_CONSTANT:
            effect.constant.direction.type = SDL_HAPTIC_STEERING_AXIS;
            effect.constant.length = recipe.milliseconds;
            effect.constant.level = level;
            if (force.along == 0) break;
            effect.constant.direction = {SDL_HAPTIC_CARTESIAN, {force.strength, force.along, 0}};
            effect.constant.level = part(std::min(std::hypot(float(force.strength), float(force.along)), 100.0f));
            break;
        case SDL_HAPTIC_SPRING:
        case SDL_HAPTIC_DAMPER:
            effect.condition.length = recipe.milliseconds;
            effect.condition.right_coeff[0] = effect.condition.left_coeff[0] = level;
            effect.condition.right_sat[0] = effect.condition.left_sat[0] = Uint16(force.saturation * 65535 / 100);
            effect.condition.center[0] = part(float(force.offset));
            break;
        default:
            effect.periodic.direction.type = SDL_HAPTIC_STEERING_AXIS;
            effect.periodic.length = recipe.milliseconds;
            effect.periodic.period = recipe.period;
            effect.periodic.magnitude = level;
        }
        return effect;
    }

    SDL_Haptic* device;
    unsigned knows;                     // which kinds of effects
    std::array<int, KindCount> effects; // as the device numbers them; -1 for those it doesn't have yet
};

} // namespace

std::unique_ptr<Forces> Forces::Open(SDL_Joystick* joystick) {
    if (SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0 || SDL_JoystickIsHaptic(joystick) != SDL_TRUE) return nullptr;
    SDL_Haptic* const device = SDL_HapticOpenFromJoystick(joystick);
    if (!device) return nullptr;
    if ((SDL_HapticQuery(device) & SDL_HAPTIC_CONSTANT) != 0) return std::make_unique<HapticForces>(device);
    SDL_HapticClose(device); // a gamepad, which only hums
    return nullptr;
}
