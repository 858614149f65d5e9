#include "benchmarks/Benchmark.h"
#include "game/world/gates/Portals.h"
#include "platform/base/Content.h"
#include "platform/render/Camera.h"
#include "platform/render/Display.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Scene.h"
#include "tests/support/Folders.h"

#include <cstdio>

namespace {

/// What the view through one of the city's gates adds to a frame.
double MeasureGate(const char* quality) {
    Content::Open(CONTENT);
    GameLoop loop;
    const auto display = Display::Open({.title = "", .window = false});
    display->quality = Quality::Named(quality);
    Scene::Load("Emirates");
    loop.RunFrame(1 / 60.0f);
    const PortalMirror& gate = *Object::Find("GateInTown")->Get<PortalMirror>();
    Object& eye = Object::Create("eye");
    eye.Add<Camera>();
    eye.SetWorldPose({gate.object.ToWorld({0, 2.6f, 15}), Quaternion::Look(-gate.object.Forward())});

    const auto draw = [&](bool withView) {
        gate.destinationPortal->camera->SetEnabled(withView);
        return BestProcessorMilliseconds(20, [&] {
            display->DrawWorld();
            display->Present();
        });
    };
    draw(true);
    const double with = draw(true), without = draw(false);
    display->Screenshot().Save(std::string("build/drawing/gate-") + quality + ".png");
    std::printf("frame without it %.1f ms  ", without);
    return with - without;
}

} // namespace

static const Benchmark gates[] = {
    {"view through a gate, lowest", [] { return MeasureGate("lowest"); }},
    {"view through a gate, high", [] { return MeasureGate("high"); }},
};
