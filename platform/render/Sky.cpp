#include "platform/render/Sky.h"

static const Register<Sky> registerSky;

void Sky::AddTo(DrawList& list) {
    list.daylight = daylight;
    if (polishedFloor.empty()) return;
    list.mirrorHeight = object.Position().y;
    list.polishedMaterial = polishedFloor;
}
