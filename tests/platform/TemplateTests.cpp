#include "platform/scene/TemplateSource.h"
#include "tests/support/TestGame.h"

namespace {

enum class Mood { Calm, Merry, Wild = 5 };

class Samples : public Component {
public:
    Color tint;
    Mood mood = Mood::Calm;
    std::map<std::string, float> sizes;
    Quaternion turn;
    std::optional<int> limit;
    Ref<Object> friendly;
    std::string note;

    static void Describe(Description<Samples>& samples) {
        using S = Samples;
        samples.Fields<&S::tint, &S::mood, &S::sizes, &S::turn, &S::limit, &S::note>();
        samples.Field<&S::friendly>("friend");
    }
};
const Register<Samples> registerSamples;

} // namespace

TEST_CASE("templates share files, stand on several others and change what lies deeper") {
    TestGame game;
    const Object& room = *Object::Spawn("Rooms/Small (2D) ");
    CHECK(room.name == "Small (2D) ");
    CHECK(room.Children().size() == 3);
    CHECK(*room.FindChild("Door")->Components().front()->FindFloat("best.seconds") == 0);
    CHECK_FALSE(room.FindChild("Lamp/Bulb")->IsActive());
    CHECK(room.FindChild("Lamp")->IsActive());

    const Samples& samples = *room.Get<Samples>();
    CHECK(samples.tint == Color(1, 0, 0));
    CHECK(samples.mood == Mood::Merry);
    CHECK(samples.sizes.at("x") == 2);
    CHECK(Distance(samples.turn * Vector3::Forward, Vector3::Right) < 1e-5f);
    CHECK_FALSE(samples.limit);
}

TEST_CASE("every mistake in the content is found and named") {
    TestGame game;
    Content::Open(RESOURCES "/mistakes");
    std::vector<std::string> problems = CheckContent();
    for (const char* part : {
             R"(templates/Wrong.json: check/Wrong: there is no component class Smaples)",
             R"(templates/Wrong.json: check/Wrong: Samples has no field "siez")",
             R"(Samples.mood: "Sad" is none of Calm, Merry, Wild)",
             R"(Samples.sizes: )",
             R"(Samples.friend: there is no object Nobody)",
             R"(AudioSource.clip: there is no sound "engne")",
             R"(there is no template "Missing")",
             R"(there is no object Nowhere/Lamp to change)",
             R"(there is no layer "grond")",
             R"(there is no colour "rde")",
             R"(scenes/Broken.json: )",
         }) {
        CAPTURE(part);
        const auto found =
            std::ranges::find_if(problems, [&](const auto& line) { return line.find(part) != line.npos; });
        REQUIRE(found != problems.end());
        problems.erase(found);
    }
    for (const std::string& unexpected : problems) CHECK(unexpected == "");
}

TEST_CASE("the game's content has no mistakes") {
    TestGame game;
    Content::Open(CONTENT);
    for (const std::string& problem : CheckContent()) CHECK(problem == "");
}
