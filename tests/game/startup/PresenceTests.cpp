#include "game/backend/Presence.h"

#include "platform/device/Device.h"
#include "tests/support/StartedGame.h"
#include "tests/support/TestServer.h"

TEST_CASE("a start is told to those who advertise as soon as there is an id, and hearts beat as the servers wish") {
    const NewMachine machine;
    std::string asked;
    std::atomic<int> beats = 0, starts = 0;
    TestServer server([&](const std::string& request) {
        if (request.starts_with("POST /TolvaneAds/new_run.jsp")) asked = request, ++starts;
        if (request.starts_with("POST /TolvaneInfo/heart_beat.jsp")) ++beats;
        return TestServer::Page(R"({"refresh":1,"error":""})");
    });
    StartedGame ann("ann", server.Address(""));
    ann.game.Run();
    Object& start = Object::Create("Start");
    start.Add<InstallTracking>();
    start.Add<PlayerHeartbeat>();
    ann.game.Run(100);
    CHECK(starts == 0);
    CHECK(beats == 0);
    Preferences::Set("advertisingID", "abc");
    ann.SignIn();
    NetworkChecker::SignInCallBack.Raise();
    CHECK(ann.RunUntil([&] { return beats >= 2 && starts == 1; }));
    Account::SignOut();
    NetworkChecker::SignInCallBack.Raise();
    ann.game.Run(10); // one may be on its way
    const int last = beats;
    ann.game.Run(100);
    CHECK(beats == last);
    CHECK(asked.find("android_ifa=abc&isLimitAdTrackingEnabled=False&udid=" + Device::Id()) != std::string::npos);
}
