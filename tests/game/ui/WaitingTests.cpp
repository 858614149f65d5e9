#include "game/core/storage/PlayerPreferences.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Manager.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

struct Menus {
    ~Menus() { manager.object.DestroyNow(); }

    const TestFolder data;
    TestScreen screen;
    Manager& manager = Manager::Get();
};

} // namespace

TEST_CASE("a sign stays until everything that is waited for has come") {
    Menus menus;
    const Object& sign = *menus.manager.loading;
    UICamera& page = *Object::Spawn("ui/Page")->Get<UICamera>();
    UICamera& deaf = *Object::Spawn("ui/Page")->Get<UICamera>();
    deaf.listens = false;
    menus.manager.ShowLoading("PleaseWait");
    CHECK(sign.IsActive());
    CHECK(menus.manager.loadingLabel->text == "Please wait");
    menus.manager.ShowLoading("ping", false, true);
    CHECK(menus.manager.loadingLabel->text == "ping");
    CHECK(!page.listens);
    menus.manager.HideLoading("PleaseWait");
    CHECK(menus.manager.loadingLabel->text == "ping");
    menus.manager.HideLoading("ping");
    CHECK(!sign.IsActive());
    CHECK(page.listens);
    CHECK(!deaf.listens);
}

TEST_CASE("there is one manager for all scenes") {
    Menus menus;
    Object::Spawn("startup/manager");
    menus.screen.game.Run();
    CHECK(Object::FindAll<Manager>().size() == 1);
    CHECK(Manager::Instance.Get() == &menus.manager);
}

TEST_CASE("a player who signs in reads since when he plays, not another one") {
    Menus menus;
    PlayerPrefsWrapper::SelectProfile("bob");
    CHECK(PlayerPrefsWrapper::GetString("LastPlayed").empty());
    NetworkChecker::SignInCallBack.Raise();
    CHECK(!PlayerPrefsWrapper::GetString("LastPlayed").empty());
}
