#include "game/session/hud/Signpost.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "platform/render/Camera.h"
#include "platform/ui/UICamera.h"

static const Register<Signpost> registerSignpost;

void Signpost::Describe(Description<Signpost>& signpost) { signpost.Fields<&Signpost::label, &Signpost::arrow>(); }

Signpost* Signpost::Add() {
    Object* const place = Object::FindAnywhere("Signposts");
    Object* const made = place ? Object::Spawn("world/Signpost", place) : nullptr;
    if (!made) return nullptr;
    Signpost& signpost = *made->Get<Signpost>();
    signpost.row = int(place->Children().size()) - 1;
    return &signpost;
}

void Signpost::LeadTo(const Vector3& place, std::string key) {
    goal = place;
    text = std::move(key);
}

bool Signpost::IsNeeded() const {
    constexpr float near = 25; // metres; there one sees it oneself
    const GameSession* const session = GameSession::instance.Get();
    return !text.empty() && session && session->isFreeMode && session->isWayFree && !session->IsReplay &&
           session->rigidPlayer && Distance(session->rigidPlayer->object.Position(), goal) > near;
}

void Signpost::OnLateFrame() {
    const bool isNeeded = IsNeeded();
    object.Get<UIPanel>()->alpha = isNeeded ? 1 : 0;
    if (!isNeeded) return;
    const float metres = Distance(GameSession::instance->rigidPlayer->object.Position(), goal);
    label->text = Text(Translations::Get(text), "  ", std::lround(metres / 10) * 10, " ", Translations::Get("metres"));
    Place();
}

void Signpost::Place() {
    constexpr float fromEdge = 34, fromMiddle = 20, lowest = 10, highest = 155, apart = 34; // screen units
    const Camera* const eye = Camera::Main();
    const UICamera* const screen = UICamera::Of(object);
    if (!eye || !screen) return;
    const Vector3 pixel = eye->ToScreen(goal), way = eye->object.ToLocal(goal);
    const UIArea& own = *object.Get<UIArea>();
    const float farthest = screen->ViewSize().x / 2 - fromEdge - own.Box().Size().x / 2;
    Vector3 seen = object.Parent()->ToLocal(screen->ToWorld({pixel.x, pixel.y}));
    const bool isAside = pixel.z <= 0 || std::abs(seen.x) > farthest;
    if (isAside) seen = {way.x < 0 ? -farthest : farthest, fromMiddle - apart * float(row), 0};
    object.Get<UIArea>()->offset = {seen.x, std::clamp(seen.y, lowest, highest)};
    const float side = own.Box().Size().x / 2 + 10;
    const Vector2 beside(way.x < 0 ? -side : side, 0), below(0, -20);
    arrow->Get<UIArea>()->offset = isAside ? beside : below;
    arrow->SetLocalRotation(Quaternion::Euler({0, 0, !isAside ? -90.0f : way.x < 0 ? 180.0f : 0.0f}));
}
