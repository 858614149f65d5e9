#include "benchmarks/Benchmark.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Object.h"
#include "platform/scene/Time.h"

namespace {

class Spinner : public Component {
public:
    float speed = 90;

    static void Describe(Description<Spinner>& spinner) { spinner.Fields<&Spinner::speed>(); }

    void OnFrame() override { object.Turn(speed * Time::Delta(), Vector3::Up); }
};
const Register<Spinner> registerSpinner;

} // namespace

static const Benchmark frame("frame with 10,000 turning components", [] {
    GameLoop loop;
    for (int i = 0; i < 10'000; ++i) Object::Create("spinner").Add<Spinner>();
    loop.RunFrame(0);
    return BestMilliseconds(1000, [&] { loop.RunFrame(0.001f); });
});

static const Benchmark templates("5,000 templates of two objects", [] {
    GameLoop loop;
    return BestMilliseconds(20, [] {
        for (int i = 0; i < 5'000; ++i) Object::Spawn("tests/Signpost");
    });
});
