#include "game/session/hud/Signpost.h"

#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/Tricks.h"
#include "game/session/hud/TimedObject.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"

static const Register<Signpost> registerSignpost;

void Signpost::Describe(Description<Signpost>& signpost) { signpost.Fields<&Signpost::label, &Signpost::arrow>(); }

Signpost* Signpost::Add() {
    Object* const place = Object::FindAnywhere("Signposts");
    Object* const made = place ? Object::Spawn("world/Signpost", place) : nullptr;
    return made ? made->Get<Signpost>() : nullptr;
}

void Signpost::LeadTo(const Vector3& place, std::string key, bool isKnown) {
    goal = place;
    text = std::move(key);
    wasThere = isKnown;
}

bool Signpost::IsNeeded() const {
    constexpr float near = 25, reminds = 200; // metres; nearer one sees it oneself
    const Playing& now = Playing::Now();
    if (text.empty() || !now.isFreeMode || !now.isWayFree || now.IsReplay || !now.playerCar) return false;
    const float metres = Distance(now.playerCar->Position(), goal);
    return metres > near && (!wasThere || metres < reminds);
}

void Signpost::OnLateFrame() {
    const bool isNeeded = IsNeeded();
    object.Get<UIPanel>()->alpha = isNeeded ? 1 : 0;
    if (!isNeeded) return;
    const float metres = Distance(Playing::Now().playerCar->Position(), goal);
    label->text = Text(Translations::Get(text), "  ", std::lround(metres / 10) * 10, " ", Translations::Get("metres"));
    Place();
}

/// Above those that were there before, or below them.
Vector2 Signpost::ClearOfOthers(Vector2 offset, bool isBelow) const {
    constexpr float apart = 34; // screen units
    const float width = object.Get<UIArea>()->Box().Size().x;
    for (const Object* const sign : object.Parent()->Children()) {
        if (sign == &object) break;
        const UIArea& other = *sign->Get<UIArea>();
        const Vector2 between = offset - other.offset;
        const bool isCovered = std::abs(between.x) < (width + other.Box().Size().x) / 2 && std::abs(between.y) < apart;
        if (isCovered && sign->Get<UIPanel>()->alpha > 0) offset.y = other.offset.y + (isBelow ? -apart : apart);
    }
    return offset;
}

void Signpost::Place() {
    constexpr float fromEdge = 34, aboveChat = 60, belowTricks = -16, lowest = 10, highest = 155; // screen units
    constexpr float tricks = 0.15f; // of the screen's width from its middle, where they begin
    const Camera* const eye = Camera::Main();
    const UICamera* const screen = UICamera::Of(object);
    if (!eye || !screen) return;
    const Vector3 pixel = eye->ToScreen(goal), way = eye->object.ToLocal(goal);
    const UIArea& own = *object.Get<UIArea>();
    const float farthest = screen->ViewSize().x / 2 - fromEdge - own.Box().Size().x / 2;
    Vector3 seen = object.Parent()->ToLocal(screen->ToWorld({pixel.x, pixel.y}));
    const bool isAside = pixel.z <= 0 || std::abs(seen.x) > farthest;
    if (isAside) seen.x = way.x < 0 ? -farthest : farthest;
    const float half = own.Box().Size().x / 2, side = half + 10;
    const float towardsTricks = UIArea::rightToLeft ? -seen.x : seen.x;
    const TimedObject* const trick = Tricks::instance->styleGui.Get(); // that has just been done
    const bool isByTricks = trick && trick->object.IsActive() && towardsTricks + half > tricks * screen->ViewSize().x;
    const float height = isByTricks ? belowTricks : isAside ? aboveChat : std::clamp(seen.y, lowest, highest);
    object.Get<UIArea>()->offset = ClearOfOthers({seen.x, height}, isByTricks);
    const Vector2 outside(way.x < 0 ? -side : side, 0), below(0, -20);
    arrow->Get<UIArea>()->offset = isAside ? outside : below;
    arrow->SetLocalRotation(Quaternion::Euler({0, 0, !isAside ? -90.0f : way.x < 0 ? 180.0f : 0.0f}));
}
