#include "benchmarks/Benchmark.h"
#include "platform/base/Content.h"
#include "platform/scene/GameLoop.h"
#include "platform/scene/Object.h"
#include "platform/scene/Scene.h"
#include "platform/scene/Time.h"
#include "tests/support/TemporaryFolder.h"

#include <fstream>

namespace {

class TurningThing : public Component {
public:
    float speed = 90;

    static void Describe(Description<TurningThing>& thing) { thing.Fields<&TurningThing::speed>(); }

    void OnFrame() override { object.Turn(speed * Time::Delta(), Vector3::Up); }
};
const Register<TurningThing> registerTurningThing;

class Rare : public Component {
public:
    Routine Wait() {
        co_await Until([] { return false; });
    }
};

} // namespace

static const Benchmark frame("frame with 10,000 turning components", [] {
    GameLoop loop;
    for (int i = 0; i < 10'000; ++i) Object::Create("thing").Add<TurningThing>();
    loop.RunFrame(0);
    return BestMilliseconds(1000, [&] { loop.RunFrame(0.001f); });
});

static const Benchmark templates("5,000 templates of two objects", [] {
    GameLoop loop;
    return BestMilliseconds(20, [] {
        for (int i = 0; i < 5'000; ++i) Object::Spawn("tests/Signpost");
    });
});

static const Benchmark finding("finding by type among 10,000 objects, 1,000 times", [] {
    GameLoop loop;
    for (int i = 0; i < 10'000; ++i) Object::Create("thing").Add<TurningThing>();
    Object::Create("rare").Add<Rare>();
    return BestMilliseconds(10, [] {
        for (int i = 0; i < 1000; ++i) Object::FindFirst<Rare>();
    });
});

static const Benchmark switching("switching 10,000 components off and on beside 1,000 routines", [] {
    GameLoop loop;
    Object& all = Object::Create("all");
    for (int i = 0; i < 10'000; ++i) Object::Create("thing", &all).Add<TurningThing>();
    Rare& waiting = Object::Create("waiting").Add<Rare>();
    for (int i = 0; i < 1000; ++i) waiting.StartRoutine(waiting.Wait());
    loop.RunFrame(0);
    return BestMilliseconds(20, [&] {
        all.SetActive(false);
        all.SetActive(true);
    });
});

/// Opens content with one scene, "Large", of so many objects.
static void OpenLargeScene(int objects) {
    static const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "scenes");
    std::ofstream file(folder.path / "scenes/Large.json");
    file << R"({ "children": [)";
    for (int i = 0; i < objects; ++i)
        file << (i ? "," : "") << R"({ "name": "post", "components": [{ "BoxCollider": { "size": [1, 2, 1] } }] })";
    file << "] }";
    file.close();
    Content::Open(folder.path);
}

static const Benchmark loading("loading a scene of 10,000 objects", [] {
    GameLoop loop;
    OpenLargeScene(10'000);
    return BestMilliseconds(5, [&] {
        Scene::Load("Large");
        loop.RunFrame(0);
    });
});

static const Benchmark loadingBeside("longest frame while a scene of 50,000 loads in the background", [] {
    GameLoop loop;
    OpenLargeScene(50'000);
    const Scene::Loading large = Scene::LoadInBackground("Large");
    double longest = 0, latest = 0; // without the last frame, which switches the scene on
    while (!large.IsDone()) {
        longest = std::max(longest, latest);
        latest = BestMilliseconds(1, [&] { loop.RunFrame(0); });
    }
    return longest;
});
