/*
 * Derives each frame's position from the clock and a fixed start: 25 m gone with a 10 m tile shows
 * as 5 m.
 */
#include "game/world/level/EndlessFlow.h"

#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

static const Register<EndlessFlow> registerEndlessFlow;

void EndlessFlow::OnStart() { start = object.Position(); }

void EndlessFlow::OnFrame() {
    const double gone = std::fmod(Time::Now() * velocity.Length(), tile);
    object.SetPosition(start + velocity.Normalized() * static_cast<float>(gone));
}
