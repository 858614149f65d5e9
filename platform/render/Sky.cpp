#include "platform/render/Sky.h"

static const Register<Sky> registerSky;

void Sky::AddTo(DrawList& list) {
    list.daylight = daylight;
    if (hasPolishedFloor) list.mirrorHeight = object.Position().y;
}
