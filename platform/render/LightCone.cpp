#include "platform/render/LightCone.h"

static const Register<LightCone> registerLightCone;

void LightCone::AddTo(DrawList& list) {
    list.lamps.push_back({object.Position(), object.Forward(), color, strength, reach, angle});
}
