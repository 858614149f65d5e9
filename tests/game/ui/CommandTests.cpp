/*
 * Checks the steps that the Manager keeps on its stack: which menus stay open as steps are made
 * and taken back, what a scene's name cuts off, and how long the waiting sign stays. Each test
 * builds a Menus, acts through commands or on the manager itself, and compares what is open or
 * counted afterwards. The manager is reached through a static Get, so each test has to destroy it
 * at its end.
 */
#include "game/ui/screens/Manager.h"
#include "platform/ui/UILabel.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

namespace {

// The manager is destroyed in the destructor's body, while the screen and the folder, being
// members, still exist.
struct Menus {
    ~Menus() { manager.object.DestroyNow(); }

    Object* Open(const char* name, const char* dependsOn = "") {
        return CreatePrefabCommand::Do({name}, "MainMenuView", dependsOn);
    }
    /// Which of them are open, and how many steps can be taken back.
    std::string Shown() const {
        std::string shown;
        // Names come in the order of this list, not in the order of opening.
        for (const std::string name : {"ui/Page", "ui/Plate", "ui/Card"})
            if (std::ranges::count(ActiveObjects(), name, &Object::name)) shown += name.substr(3) + ' ';
        return shown + std::to_string(manager.GetStackCommandsCount());
    }

    const TestFolder data;
    TestScreen screen;
    Manager& manager = Manager::Get();
};

} // namespace

TEST_CASE("a step of the menus replaces the one before, unless it depends on it") {
    Menus menus;
    menus.Open("ui/Page");
    CHECK(menus.Open("ui/Plate", "ui/Page")->name == "ui/Plate");
    CHECK(menus.Shown() == "Page Plate 2");
    menus.Open("ui/Card", "ui/Page");
    CHECK(menus.Shown() == "Page Card 3");
    // Stepping back doesn't lower the count here: it is 3 before and after, and likewise 4 further
    // down.
    menus.manager.DoPopLastCommand();
    CHECK(menus.Shown() == "Page Plate 3"); // the plate was opened anew
    menus.Open("ui/Card");
    CHECK(menus.Shown() == "Card 4");
    menus.manager.DoPopLastCommand();
    CHECK(menus.Shown() == "Page Plate 4");
    // The menus close, but their steps stay counted.
    menus.manager.ClearPool("MainMenuView");
    CHECK(menus.Shown() == "4");

    // A pool that doesn't exist is logged, yet the card opens and counts as a step.
    CreatePrefabCommand::Do({"ui/Card"}, "no pool");
    CHECK(menus.screen.game.Logged(" Pool no pool is not found in manager"));
    CHECK(menus.Shown() == "Card 5");
}

TEST_CASE("leaving a match forgets what came after it") {
    Menus menus;
    for (const char* level : {"MainmenuGarage", "Emirates", "MainmenuGarage"}) LoadRoomLevelCommand::Load(level);
    menus.Open("ui/Page");
    menus.manager.RemoveAllCommandsAfterScene("SandDuneDrift");
    CHECK(menus.manager.GetStackCommandsCount() == 4);
    // The first of the two loads is meant: cutting after the second would leave 3.
    menus.manager.RemoveAllCommandsAfterScene("MainmenuGarage");
    CHECK(menus.manager.GetStackCommandsCount() == 1);
}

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
    // Only a camera that listened before the sign came listens again.
    CHECK(!deaf.listens);
}

TEST_CASE("there is one manager for all scenes") {
    Menus menus;
    Object::Spawn("startup/manager");
    menus.screen.game.Run();
    CHECK(Object::FindAll<Manager>().size() == 1);
    CHECK(Manager::Instance.Get() == &menus.manager);
}
