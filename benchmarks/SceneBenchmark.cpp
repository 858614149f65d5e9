#include "benchmarks/Benchmark.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

namespace {

class Spinner : public Component {
public:
    void OnFrame() override { object.Turn(90 * Time::Delta(), Vector3::Up); }
};

} // namespace

static const Benchmark frame("frame with 10,000 turning components", [] {
    GameLoop loop;
    for (int i = 0; i < 10'000; ++i) Object::Create("spinner").Add<Spinner>();
    loop.RunFrame(0);
    return BestMilliseconds(1000, [&] { loop.RunFrame(0.001f); });
});
