#include "game/cars/addons/TyreTraces.h"

#include "platform/scene/Only.h"

static const Register<TyreTraces> registerTyreTraces;

void TyreTraces::Ground::Describe(Description<Ground>& ground) {
    using G = Ground;
    ground.Fields<&G::surface, &G::smoke, &G::marks, &G::puffs, &G::rollingMarks>();
}

void TyreTraces::Describe(Description<TyreTraces>& traces) { traces.Fields<&TyreTraces::grounds>(); }

const TyreTraces::Ground* TyreTraces::On(SurfacePtr surface) {
    static Only<TyreTraces> ofLevel;
    if (!ofLevel)
        if (const Object* made = Object::Spawn("effects/Tyres")) ofLevel = made->Get<TyreTraces>();
    if (!ofLevel || ofLevel->grounds.empty()) return nullptr;
    const std::vector<Ground>& grounds = ofLevel->grounds;
    const auto found = std::ranges::find(grounds, surface ? surface->name : "", &Ground::surface);
    return found == grounds.end() ? &grounds.front() : &*found;
}
