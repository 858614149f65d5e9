#include "platform/scene/RemoteCall.h"
#include "tests/support/TestGame.h"

namespace {

class Body : public Component {
public:
    enum class State : std::uint8_t { Idle, Drifting };

    Vector3 position;
    Quaternion rotation;
    State state = State::Idle;
    std::string text;
    std::vector<std::uint8_t> bytes;
    int secrets = 0;

    void Teleport(const Vector3& toPosition, const Quaternion& toRotation, State newState) {
        position = toPosition;
        rotation = toRotation;
        state = newState;
    }
    void Tell(std::string newText, const std::vector<std::uint8_t>& newBytes) {
        text = newText;
        bytes = newBytes;
    }
    void Secret() { ++secrets; }

    static void Describe(Description<Body>& body) {
        body.Calls<&Body::Teleport, &Body::Tell>();
        body.Messages<&Body::Secret>();
    }
};

} // namespace

TEST_CASE("a call reaches the same object elsewhere with all its arguments") {
    TestGame game;
    Body& body = Object::Create("body").Add<Body>();
    const Quaternion turned = Quaternion::AngleAxis(90, Vector3::Up);
    CHECK(Deliver(body.object, MakeCall<&Body::Teleport>(Vector3(1, 2, 3), turned, Body::State::Drifting)));
    CHECK(body.position == Vector3(1, 2, 3));
    CHECK(body.rotation.y == turned.y);
    CHECK(body.state == Body::State::Drifting);
    CHECK(Deliver(body.object, MakeCall<&Body::Tell>("hello", std::vector<std::uint8_t>{1, 2, 255})));
    CHECK(body.text == "hello");
    CHECK(body.bytes == std::vector<std::uint8_t>{1, 2, 255});
}

TEST_CASE("others reach only what is listed, with whole arguments") {
    TestGame game;
    Body& body = Object::Create("body").Add<Body>();
    CHECK_FALSE(Deliver(body.object, {"Secret", ""}));
    CHECK(body.secrets == 0);

    const RemoteCall call = MakeCall<&Body::Tell>("hello", std::vector<std::uint8_t>{1, 2, 3});
    for (const std::string& forged : {std::string(), call.arguments.substr(0, 9), call.arguments + 'x'}) {
        Deliver(body.object, {"Tell", forged});
        CHECK(game.Logged("Body::Tell of body"));
    }
    CHECK(body.text == "");
}
