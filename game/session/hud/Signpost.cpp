/*
 * Guides a driver to one point in the world with a text on the screen. LeadTo stores the goal;
 * from then on OnLateFrame asks in every frame whether the sign is needed, writes the name and the
 * distance, and has it placed. Place starts from where the goal is seen, falls back to a side edge
 * when it is out of view, and then moves the sign clear of other texts and signs. The signs share
 * one parent, and the order of its children decides who gives way.
 */
#include "game/session/hud/Signpost.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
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

// An empty key has the same effect as Hide, since IsNeeded takes an empty text for no goal.
void Signpost::LeadTo(const Vector3& place, std::string key, bool isKnown) {
    goal = place;
    text = std::move(key);
    wasThere = isKnown;
}

bool Signpost::IsNeeded() const {
    constexpr float near = 25, reminds = 200; // metres; nearer one sees it oneself
    const Playing& now = Playing::Now();
    if (text.empty() || !now.isFreeMode || !now.isWayFree || now.IsReplay || !now.playerCar) return false;
    if (RelayGUIInput::instance && RelayGUIInput::instance->isDroneEnabled) return false; // its sticks lie there
    const float metres = Distance(now.playerCar->Position(), goal);
    // At 120 metres the sign is there for everybody, at 300 only for who hasn't been there, and at
    // 25 or less for nobody.
    return metres > near && (!wasThere || metres < reminds);
}

void Signpost::OnLateFrame() {
    const bool isNeeded = IsNeeded();
    // Hidden through its alpha, which ClearOfOthers reads to pass over signs that aren't seen.
    object.Get<UIPanel>()->alpha = isNeeded ? 1 : 0;
    if (!isNeeded) return;
    const float metres = Distance(Playing::Now().playerCar->Position(), goal);
    // Rounded to tens: 47 metres read 50, and 124 read 120.
    label->text = Text(Translations::Get(text), "  ", std::lround(metres / 10) * 10, " ", Translations::Get("metres"));
    Place();
}

/// Above those that were there before, or below them where something else is told above.
Vector2 Signpost::ClearOfOthers(Vector2 offset) const {
    constexpr float apart = 34; // screen units
    // A trial one step higher: if BelowWhatIsTold would push the sign down from there, it has to
    // pile downwards.
    const float above = offset.y + apart;
    const bool isBelow = BelowWhatIsTold({offset.x, above}) < above;
    const float width = object.Get<UIArea>()->Box().Size().x;
    for (const Object* const sign : object.Parent()->Children()) {
        // Only earlier signs are looked at, so a later one gives way and two never push each
        // other. With an earlier sign at height 50, one wanted at 60 goes to 84, or to 16 when
        // piling down.
        if (sign == &object) break;
        const UIArea& other = *sign->Get<UIArea>();
        const Vector2 between = offset - other.offset;
        const bool isCovered = std::abs(between.x) < (width + other.Box().Size().x) / 2 && std::abs(between.y) < apart;
        if (isCovered && sign->Get<UIPanel>()->alpha > 0) offset.y = other.offset.y + (isBelow ? -apart : apart);
    }
    return offset;
}

/// Below what the driver has just done and how fast others were, where it would lie on that.
float Signpost::BelowWhatIsTold(const Vector2& wanted) const {
    constexpr float apart = 24;                                                                // screen units
    std::vector<Object*> told = object.Parent()->Parent()->FindChild("RankBoard")->Children(); // from above to below
    if (const TimedObject* const trick = Tricks::instance->styleGui.Get())
        std::ranges::copy(trick->object.Parent()->Children(), std::back_inserter(told));
    const float width = object.Get<UIArea>()->Box().Size().x;
    float height = wanted.y;
    for (const Object* const each : told) {
        // What has no bounds is passed over.
        const std::optional<Rect> box = UIBoundsOf(*each);
        const bool isBeside = !box || std::abs(box->Middle().x - wanted.x) > (box->Size().x + width) / 2;
        // Each push lowers the height against which the next box is tested, which is why the order
        // from above to below matters. A box 20 high around 100 reaches the sign wanted at 110, as
        // 10 is less than 10 + 24, and sends it to 90 - 24 = 66.
        if (!isBeside && std::abs(box->Middle().y - height) < box->Size().y / 2 + apart) height = box->low.y - apart;
    }
    return height;
}

void Signpost::Place() {
    constexpr float fromEdge = 34, aboveChat = 60, lowest = 10, highest = 155; // screen units
    constexpr float gauges = 300; // map and speed, one above the other where there are pedals below them
    const Camera* const eye = Camera::Main();
    const UICamera* const screen = UICamera::Of(object);
    if (!eye || !screen) return;
    const Vector3 pixel = eye->ToScreen(goal), way = eye->object.ToLocal(goal);
    const UIArea& own = *object.Get<UIArea>();
    // The edge is how far the middle may go with the whole sign still in view. In a view 800 wide,
    // a sign of 100 has its edge at 350, so it stays between -316 and 316, or 50 where there are
    // pedals.
    const float half = own.Box().Size().x / 2, side = half + 10, edge = screen->ViewSize().x / 2 - half;
    const float left = fromEdge - edge, right = edge - (RelayGUIInput::HasPedals() ? gauges : fromEdge);
    Vector3 seen = object.Parent()->ToLocal(screen->ToWorld({pixel.x, pixel.y}));
    // Behind the camera the projected point is no guide, so depth is tested too, and the side is
    // then taken from the goal's place relative to the camera.
    const bool isAside = pixel.z <= 0 || seen.x < left || seen.x > right;
    if (isAside) seen.x = way.x < 0 ? left : right;
    const float wanted = isAside ? aboveChat : std::clamp(seen.y, lowest, highest);
    // Texts come first, then the other signs, which already have their offsets if they were placed
    // earlier in the frame.
    object.Get<UIArea>()->offset = ClearOfOthers({seen.x, BelowWhatIsTold({seen.x, wanted})});
    const Vector2 outside(way.x < 0 ? -side : side, 0), below(0, -20);
    arrow->Get<UIArea>()->offset = isAside ? outside : below;
    arrow->SetLocalRotation(Quaternion::Euler({0, 0, !isAside ? -90.0f : way.x < 0 ? 180.0f : 0.0f}));
}
