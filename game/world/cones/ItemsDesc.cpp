/*
 * Finds a level's kinds of item by name and carries out what happens when one is taken. The
 * lookups go through OfLevel, which searches for the object "itemsDesc" each time; without it they
 * give null or -1. captureObject shows the effect, then either destroys a snowman or hides the
 * item, notes its value on the car and tells MAIN. In multiplayer, showCone makes the hidden item
 * visible again later.
 */
#include "game/world/cones/ItemsDesc.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/Tricks.h"
#include "game/world/cones/Pickable.h"
#include "game/world/level/TrackList.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Random.h"
#include "platform/net/Rooms.h"
#include "platform/physics/Gravity.h"
#include "platform/scene/Scene.h"

static const Register<ItemsDesc> registerItemsDesc;

void ItemsDesc::allItems::Describe(Description<allItems>& item) {
    using I = allItems;
    item.Fields<&I::name, &I::itemObject, &I::itemEffect, &I::itemkeyValue, &I::moreOnSnow>();
}

/// On snow it takes longer to reach the next cone.
float ItemsDesc::allItems::ValueIn(std::string_view track) const {
    // A track that the list doesn't know counts as one without snow. With a value of 4 and 2 more
    // on snow, a snowy track gives 6.
    const TrackData* const place = TrackListData::GetDataOf(track);
    return place && place->isSnow ? itemkeyValue + moreOnSnow : itemkeyValue;
}

// Each effect is shown once, silently and far away, so that the first cone doesn't have to wait for it.
void ItemsDesc::OnStart() {
    for (const allItems& item : items) {
        Object* const effect =
            item.itemEffect.empty() ? nullptr : Object::Spawn(item.itemEffect, Pose({0, 100'000, 0}), &object);
        if (!effect) continue;
        for (AudioSource* const sound : effect->GetAllInChildren<AudioSource>()) sound->volume = 0;
        // The effect may be gone before the second is over, so a Ref is kept and tested, not a
        // plain pointer.
        CallLater(1, [effect = Ref<Object>(effect)] {
            if (effect) effect->Destroy();
        });
    }
}

// ---- Finding ----

const ItemsDesc* ItemsDesc::OfLevel() {
    const Object* const found = Object::FindAnywhere("itemsDesc");
    return found ? found->Get<ItemsDesc>() : nullptr;
}

const ItemsDesc::allItems* ItemsDesc::getItem(std::string_view name) {
    const ItemsDesc* const all = OfLevel();
    if (!all) return nullptr;
    // The result points into the list itself, so it is good only as long as that list is neither
    // changed nor destroyed.
    const auto found = std::ranges::find(all->items, name, &allItems::name);
    return found == all->items.end() ? nullptr : &*found;
}

const ItemsDesc::allItems* ItemsDesc::getItem(const pickableObject& item) { return getItem(item.itemName); }

int ItemsDesc::getItemIndex(const pickableObject& item) {
    const allItems* const kind = getItem(item);
    // getItem points into this same array, so the distance from its start is the index.
    return kind ? int(kind - OfLevel()->items.data()) : -1;
}

void ItemsDesc::assignRandItem(pickableObject& item) {
    const ItemsDesc* const all = OfLevel();
    if (!all || all->items.empty()) return;
    const allItems& kind = all->items[std::size_t(Random::Below(int(all->items.size()) - 1))];
    item.itemName = kind.name;
    if (!kind.itemObject.empty()) Object::Spawn(kind.itemObject, item.object.WorldPose(), &item.object);
}

// ---- Taking ----

/// Among other players a taken cone comes back elsewhere, unless a new one was placed meanwhile. The master says where.
static Routine showCone(Vector3 oldPosition, Ref<pickableObject> item) {
    co_await Seconds(3);
    const Ref<Object> cone = Playing::Now().nextCone;
    // A cone at another position is a new one, placed during the three seconds, and the old item
    // must then stay hidden. The positions are compared exactly, which works because a cone that
    // wasn't moved still has the very same one.
    if (!item || !cone || cone->Position() != oldPosition || Playing::Now().isGameOver) co_return;
    item->SetVisible(true);
    const auto match = Match::Running();
    if (match && Rooms::Client().IsMaster()) match->PlaceCone();
}

void ItemsDesc::captureObject(pickableObject& item, Object& capturer, bool withgotit) {
    const allItems* const kind = getItem(item);
    if (!kind) return Debug::LogError("Ca not find pickableObject ", item.object.name, " item name is ", item.itemName);
    const Vector3 place = item.object.Position();
    if (withgotit && !kind->itemEffect.empty()) Object::Spawn(kind->itemEffect, Pose(place, Gravity::UprightAt(place)));
    NetworkRigidbody* const car = capturer.Get<NetworkRigidbody>();
    // Without a car nothing is taken and only the effect has been shown. This is the way
    // pickableObject::Break goes, which passes the item as its own capturer.
    if (!car) return;
    if (item.itemName == "Snowman") {
        if (Tricks::instance && !Playing::Now().IsReplay) Tricks::instance->bustedSnowman(*car);
        return item.object.Destroy();
    }
    item.SetVisible(false);
    if (Playing::Now().choice.gameLogicType == "multiplayer" && !Playing::Now().IsReplay)
        item.StartRoutine(showCone(place, item));
    // The value is set before the message goes out, so that whoever handles "coneCollected" finds
    // this cone's seconds on the car.
    car->coneValue = kind->ValueIn(Scene::Name());
    if (Object* const main = Object::Find("MAIN")) main->Send("coneCollected", car);
}
