/*
 * Draws pools of light as flat decals, gathered once into a batch that AddTo hands over in each
 * frame. Gather empties the batch first, so it can run again whenever the lamps have changed.
 */
#include "game/world/effects/LightPools.h"

#include "platform/render/StillModel.h"

static const Register<LightPools> registerLightPools;

void LightPools::Describe(Description<LightPools>& light) {
    light.Fields<&LightPools::lamps, &LightPools::below, &LightPools::size, &LightPools::color>();
}

void LightPools::Gather() {
    light.corners.clear();
    light.kind = LooseBatch::Kind::Light;
    light.picture = FindTexture("effects/glow");
    light.layer = object.layer;
    const auto add = [&](const Pose& lamp) {
        // The offset turns with the lamp, so a pool stays under the arm of a lamp that faces
        // another way.
        light.AddDecal({lamp.position + lamp.rotation * below, lamp.rotation}, size, color);
    };
    if (lamps.empty()) return add(object.WorldPose());
    for (const StillModel* const level : Object::FindAll<StillModel>()) {
        const std::string* last = nullptr;
        // Parts named Lamp1, Lamp1, Lamp2 give two pools. This needs the parts of one lamp to
        // follow each other, and lamps in succession to differ in name; parts of other things
        // between them do no harm.
        for (const StillModel::Part& part : level->parts) // a lamp has several
            if (part.name.starts_with(lamps) && (!last || *last != part.name)) {
                add(part.pose);
                last = &part.name;
            }
    }
}

void LightPools::AddTo(DrawList& list) { list.loose.push_back(light); }
