#include "game/session/hud/HudLayout.h"

#include "game/cars/input/RelayGUIInput.h"
#include "game/core/Playing.h"
#include "platform/ui/UICamera.h"

static const Register<RoomForPedals> registerRoomForPedals;
static const Register<RoomForAbilities> registerRoomForAbilities;
static const Register<RoomForMirror> registerRoomForMirror;
static const Register<AbilityRow> registerAbilityRow;

void RoomForPedals::Describe(Description<RoomForPedals>& room) {
    using R = RoomForPedals;
    room.Fields<&R::corner, &R::offset, &R::mirrors, &R::followsThem>();
}

static auto PlaceOf(UIArea& area) { return std::tie(area.from, area.to, area.pivot, area.offset, area.mirrors); }

void RoomForPedals::OnStart() {
    for (const char* pedal : {"Handbrake", "Commands"})
        pedals.emplace_back(RelayGUIInput::instance->touchControls->FindChild(pedal));
    usual = PlaceOf(*object.Get<UIArea>());
}

void RoomForPedals::OnFrame() {
    const bool isMoved = std::ranges::any_of(pedals, [](const auto& pedal) { return pedal && pedal->IsActive(); });
    const bool isLeft = isMoved && followsThem && pedals.front()->Parent()->Get<UIArea>()->from.x != 1;
    const Vector2 there(isLeft ? 0 : corner.x, corner.y), away(isLeft ? -offset.x : offset.x, offset.y);
    PlaceOf(*object.Get<UIArea>()) = isMoved ? std::tuple(there, there, there, away, mirrors) : usual;
}

void RoomForAbilities::OnFrame() {
    const float reach = Playing::Now().gameMode == Playing::RaceMode ? 260 : 170; // of the counters from the middle
    const UICamera* const view = UICamera::Of(object);
    if (!view) return;
    const float width = view->ViewSize().x, end = width + abilities->offset.x - abilities->size.x; // of the free part
    const bool isCovered = abilities->object.IsActive() && abilities->from.y == 1 && end < width / 2 + reach;
    object.Get<UIArea>()->offset.y = isCovered ? -moved : 0;
}

void AbilityRow::OnFrame() {
    constexpr float first = 39, apart = 90; // screen units, from middle to middle
    float place = first;
    for (const auto& ability : object.Children()) {
        if (!ability->IsActive()) continue;
        ability->Get<UIArea>()->offset.x = place;
        place += apart;
    }
}
