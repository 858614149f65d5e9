/*
 * Tries the small helpers that scenes are built from: searching the object tree, making objects
 * from templates, passing on messages, simple behaviours, volume control and logging. The objects
 * live in a TestGame, and most effects show only after its frames have run. Several classes keep
 * static state, such as DestroyForever::createdBefore, Settings::Initialized and Debug::Enable, so
 * the tests set it before they rely on it. Components that read their fields on waking are added
 * to objects that are switched off and activated afterwards.
 */
#include "game/core/audio/VolumeControl.h"
#include "game/core/scene/DeveloperTools.h"
#include "game/core/scene/SceneBehaviours.h"
#include "game/core/scene/SceneSearch.h"
#include "game/core/storage/PlayerPreferences.h"
#include "platform/physics/Collider.h"
#include "platform/physics/RigidBody.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

TEST_CASE("objects are found below others by name") {
    TestGame game;
    Object& root = Object::Create("root");
    Object& first = Object::Create("Box", &root);
    Object& deep = Object::Create("Lock", &first);
    Object& direct = Object::Create("LOCK", &root);
    Object& padlock = Object::Create("padlock", &direct);
    // Single searches go level by level. Ignoring case, the "LOCK" directly below the root wins
    // over the "Lock" inside the box, although the box comes first.
    CHECK(RXUtiles::findChildByName(&root, "lock", true) == &direct);
    CHECK(RXUtiles::findChildByName(&root, "Lock") == &deep);
    // The starting object isn't among the results, and a null start finds nothing.
    CHECK(RXUtiles::findChildByName(&root, "root") == nullptr);
    CHECK(RXUtiles::findChildByName(nullptr, "Lock") == nullptr);
    // Lists are in tree order, with each branch followed to its end before the next. So the deep
    // lock in the box stands before the direct one.
    CHECK(RXUtiles::findChildsContainsName(&root, "lock", true) == std::vector{&deep, &direct, &padlock});

    Object& deeper = Object::Create("Lock", &padlock);
    auto& rotator = deeper.Add<RotateObject>();
    auto& other = padlock.Add<RotateObject>();
    // Objects of the right name without the component are passed over. The lock in the box has no
    // rotator, so the search goes on to the deeper one.
    CHECK(RXUtiles::findChildByName<RotateObject>(&root, "Lock") == &rotator);
    CHECK(RXUtiles::findChildsByName<RotateObject>(&root, "LOCK", true) == std::vector{&rotator});
    CHECK(RXUtiles::findChildsContainsName<RotateObject>(&root, "ock") == std::vector{&other, &rotator});

    auto& free = first.Add<RotateObject>();
    // The last argument names what is spared, as a part of the name and without regard to case.
    // "Lock" and "padlock" stay enabled, "Box" is disabled, and the null entry is skipped.
    RXUtiles::SetEnabled({&rotator, nullptr, &other, &free}, false, "LOCK");
    CHECK((rotator.IsEnabled() && other.IsEnabled() && !free.IsEnabled()));

    CHECK(RXUtiles::Find("/root/Box") == &first);
    // A path also leads to objects that are switched off.
    first.SetActive(false);
    CHECK(RXUtiles::Find("/root/Box") == &first);
    // As soon as a root with the prefix "_inst_" exists, the same path leads below it. Callers
    // needn't know whether the root was made from a template.
    Object& createdRoot = Object::Create("_inst_root");
    Object& created = Object::Create("Box", &createdRoot);
    CHECK(RXUtiles::Find("/root/Box") == &created);
}

TEST_CASE("objects are made from templates once") {
    TestGame game;
    Object& maker = Object::Create("maker");
    maker.SetPosition({1, 0, 0});
    auto& create = maker.Add<CreateOnAwake>();
    // The third entry stays empty and must be skipped without harm.
    create.prefabs.resize(3);
    create.prefabs[0].prefab = "tests/Door";
    create.prefabs[0].localPosition = {0, 2, 0};
    create.prefabs[1].prefab = "tests/Door";
    // This one is not placed below the maker, so the maker has a single child. It gets the prefix
    // that RXUtiles::Find understands.
    create.prefabs[1].toMainRoot = true;
    create.Create();
    create.Create();
    // The second call to Create must add nothing. REQUIRE stops the test here, because the next
    // lines read the first child.
    REQUIRE(maker.Children().size() == 1);
    CHECK(maker.Children()[0]->name == "Door");
    // The maker's position (1, 0, 0) and the local one (0, 2, 0) add up.
    CHECK(maker.Children()[0]->Position() == Vector3(1, 2, 0));
    CHECK(create.prefabs[1].instance->name == "_inst_Door");
    CHECK(RXUtiles::Find("/Door") == create.prefabs[1].instance.Get());
}

namespace {

// Receives what the forwarders send and keeps it in order, repeats included. The messages find its
// methods by name, so Describe has to list both of them.
class Selector : public Component {
public:
    std::vector<Object*> pressed, touched;

    void OnGameObjectMouseDown(Object* object) { pressed.push_back(object); }
    void OnGameObjectCollision(Object* object) { touched.push_back(object); }

    static void Describe(Description<Selector>& selector) {
        selector.Messages<&Selector::OnGameObjectMouseDown, &Selector::OnGameObjectCollision>();
    }
};

} // namespace

TEST_CASE("presses and knocks are passed on to those who want to know") {
    TestGame game;
    auto& selector = Object::Create("selector").Add<Selector>();
    Object& car = Object::Create("car");
    car.Add<ForwardOnMouseDown>().to = {selector.object, nullptr};
    // Only pressing is passed on, not letting go, and the empty receiver is skipped. The receiver
    // is told of the car, which bears the forwarder.
    car.Send("OnPress", true);
    car.Send("OnPress", false);
    CHECK(selector.pressed == std::vector{&car});

    Object& post = Object::Create("post");
    post.Add<BoxCollider>();
    post.Add<ForwardOnCollision>().to = {selector.object};
    Object& ball = Object::Create("ball");
    // The ball starts a little above the post and falls onto it within the twenty frames. The
    // receiver gets the post and not the ball, and only once although the contact lasts.
    ball.SetPosition({0, 1.2f, 0});
    ball.Add<SphereCollider>();
    ball.Add<RigidBody>();
    game.Run(20);
    CHECK(selector.touched == std::vector{&post});
}

TEST_CASE("small behaviours") {
    TestGame game;
    // The flag is static and may be set from an earlier test, in which case even the first object
    // would be destroyed.
    DestroyForever::createdBefore = false;
    Object& first = Object::Create("first");
    first.Add<DestroyForever>();
    game.Run();
    const Ref<Object> second = Object::Create("second");
    second->Add<DestroyForever>();
    game.Run(2);
    CHECK_FALSE(second);
    CHECK(first.IsActive());

    const Ref<Object> shortLived = Object::Create("short-lived");
    // A frame lasts about 0.02 seconds, so about 0.06 have passed at the first check and 0.16 at
    // the second.
    shortLived->Add<DestroyAfter>().sec = 0.1f;
    game.Run(3);
    CHECK(shortLived);
    game.Run(5);
    CHECK_FALSE(shortLived);

    // It begins switched off, and only an object of the right name switches it on.
    for (const auto& [name, turns] : {std::pair("Sleeper", true), {"Other", false}}) {
        // The name is given in prepare, so it is there when the behaviour compares it in the first
        // frame.
        const Object& sleeper =
            *Object::Spawn("tests/Sleeper", {.prepare = [name = name](Object& made) { made.name = name; }});
        CHECK_FALSE(sleeper.Get<RotateObject>()->IsEnabled());
        game.Run();
        CHECK(sleeper.Get<RotateObject>()->IsEnabled() == turns);
    }

    auto& rotator = first.Add<RotateObject>();
    rotator.speed = 90;
    // Fifty frames make about one second, so a speed of 90 turns the object by about 90 degrees.
    // One frame more or less is 1.8 degrees, which the tolerance allows.
    game.Run(50);
    CHECK(AngleBetween(first.Rotation(), Quaternion::AngleAxis(90, Vector3::Up)) < 2.5f);

    auto& fixed = first.Add<FixTranformation>();
    fixed.position = {1, 2, 3};
    fixed.fixPosition = true;
    // Whatever else moves the object, its fixed position is back after the next frame.
    first.SetPosition({9, 9, 9});
    game.Run();
    CHECK(first.Position() == Vector3(1, 2, 3));

    Object& hidden = Object::Create("hidden");
    // The platforms have to be set before the component wakes. When it does, it switches its
    // object off again at once, without waiting for a frame.
    hidden.SetActive(false);
    hidden.Add<HideForPlatform>().platforms = {HideForPlatform::Kind::Desktop};
    hidden.SetActive(true);
    CHECK_FALSE(hidden.IsActive());
}

namespace {

struct Level {
    // The settings are read from the preferences only once in a program. Clearing the flag makes
    // the next sound read what this test has stored.
    Level() { Settings::Initialized = false; }

    TestFolder folder;
    TestGame game;
};

// The object is returned switched off, so the caller can still fill in the fields before the
// control wakes.
template <class T>
std::pair<AudioSource&, T&> AddSound(float volume) {
    Object& object = Object::Create("sound");
    object.SetActive(false);
    AudioSource& source = object.Add<AudioSource>();
    source.volume = volume;
    T& control = object.Add<T>();
    return {source, control};
}

} // namespace

TEST_CASE("sounds have the volume that the player chose") {
    Level level;
    PlayerPrefsWrapper::SetFloat("MusicVolume", 0.25f);
    auto [source, control] = AddSound<ControlAudioVolume>(0.8f);
    control.audioType = AudioType::Music;
    control.changePitch = true;
    control.minPitch = 0.5f;
    control.maxPitch = 1.5f;
    source.object.SetActive(true);
    level.game.Run();
    // The source keeps its own volume, and the player's choice acts on the whole group. Effects
    // have no stored value here and get 0.5.
    CHECK(source.volume == 0.8f);
    CHECK(source.group == Audio::Group::Music);
    CHECK(Audio::Volume(Audio::Group::Music) == 0.25f);
    CHECK(Audio::Volume(Audio::Group::Effects) == 0.5f);

    AudioSource& gulls = AddSound<ControlAudioVolumeJava>(0.5f).first;
    gulls.object.SetActive(true);
    TimeScale time;
    // The pitch follows the speed of time within minPitch and maxPitch. So 0.25 is raised to 0.5,
    // 1.2 passes unchanged and 2 is cut to 1.5.
    const std::pair<float, float> pitches[] = {{0.25f, 0.5f}, {1.2f, 1.2f}, {2.0f, 1.5f}, {0.0f, 0.5f}};
    for (const auto& [scale, pitch] : pitches) {
        time.Set(scale);
        level.game.Run();
        CHECK(source.pitch == pitch);
    }
    // Time stands still after the last pair, which silences the gulls. Their own volume has to be
    // remembered, as it returns when time goes on.
    CHECK(gulls.volume == 0);
    time.Set(1);
    level.game.Run();
    CHECK(gulls.volume == 0.5f);
}

TEST_CASE("the log is silent for players, except for errors") {
    TestGame game;
    std::string lines;
    const Debug::Sink before = Debug::SetSink([&](Debug::Level, std::string_view line) { lines += Text(line, "\n"); });
    Debug::Enable = false;
    Object::Create("quiet").Add<Debugger>();
    Debug::LogWarning("warning");
    CHECK(lines == "");
    Debug::LogError("error");
    CHECK(lines == "error\n");
    Debug::Enable = true;
    Object::Create("traced").Add<Debugger>();
    CHECK(lines.find("traced ============================= Awake ") != lines.npos);
    CHECK(lines.find("traced ============================= OnEnable ") != lines.npos);
    Object::Create("button").Add<CrashApp>().object.Send("OnClick");
    CHECK(lines.find("CrashReport : EditorCrashApp") != lines.npos);
    Debug::Enable = false; // these objects end after the test
    // The sink writes into a local string, so it has to be replaced before that string is gone.
    Debug::SetSink(before);
}
