#include "game/cars/input/MotionsStick.h"

#include "platform/ui/Skin.h"

#include <numbers>

static const Register<motionsStick> registerMotionsStick;

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

void motionsStick::Describe(Description<motionsStick>& stick) {
    using M = motionsStick;
    stick.Base<TouchWidget>();
    stick.Fields<&M::ring, &M::radius, &M::innerRadius>();
}

void motionsStick::OnStart() {
    const std::vector<Object*>& commands = ring->Children();
    for (std::size_t i = 0; i < commands.size(); ++i) {
        const float angle = FullTurn * float(i) / float(commands.size());
        commands[i]->SetLocalPosition({-std::sin(angle) * radius, std::cos(angle) * radius, 0});
    }
}

void motionsStick::Follow(const Vector2& finger, bool) { position = finger / std::max(finger.Length(), radius); }

const Object* motionsStick::Wanted() const {
    if (!ring || position.Length() * radius <= innerRadius) return nullptr;
    const int count = int(ring->Children().size());
    const float turns = std::atan2(-position.x, position.y) / FullTurn; // from the top, against the clock
    return ring->Children()[std::size_t((int(std::round(turns * float(count))) + count) % count)];
}

bool motionsStick::IsWanted(std::string_view command) const {
    const Object* const wanted = Wanted();
    return wanted && wanted->name == command;
}

void motionsStick::ShowPosition() {
    const float way = innerRadius; // the knob leaves the commands to be seen
    moving->SetLocalPosition({position.x * way, position.y * way, 0});
    const Object* const wanted = Wanted();
    for (const Object* command : ring->Children())
        if (UITexture* const icon = command->Get<UITexture>())
            icon->color = command == wanted ? Skin::Plate("go").color : Skin::Plate("waiting").text;
}
