#include "game/community/boards/Competitions.h"
#include "game/garage/CameraRotate.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Message.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"
#include "tests/support/OpenGarage.h"
#include "tests/support/RunningServices.h"

static UIButton* WayBack() {
    for (UIButton* button : Object::FindAll<UIButton>())
        if (button->object.name == "Back" || button->object.name == "Close") return button;
    return nullptr;
}

/// Of all that lies open on the screen.
static std::size_t CountMissedByTab(TestGame& game) {
    std::set<const Object*> missed;
    for (const UITouch* touch : Object::FindAll<UITouch>()) {
        const UICamera* const page = UICamera::Of(touch->object);
        if (!page || !page->listens || !touch->takesFocus || !touch->isEnabled) continue;
        if (UICamera::ObjectAt(page->ToScreen(touch->object.Position())) == &touch->object)
            missed.insert(&touch->object);
    }
    for (std::size_t steps = missed.size() + 20; steps > 0; --steps) { // lists hold more than they show
        for (const auto kind : {InputEvent::Kind::KeyDown, InputEvent::Kind::KeyUp})
            UICamera::Handle({.kind = kind, .key = Key::Tab});
        game.Run();
        missed.erase(UICamera::Selected());
    }
    return missed.size();
}

TEST_CASE("every page that a button of the garage opens can be used by Tab, and leads back with one click") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    OpenGarage(ann);

    std::string opened;
    std::vector<Ref<UIButton>> buttons;
    for (UIButton* button : Object::Find("MainScreen")->GetAllInChildren<UIButton>()) buttons.emplace_back(button);
    for (const Ref<UIButton>& button : buttons) {
        if (!button || !button->object.IsActive()) continue;
        const std::string name = button->object.name;
        CAPTURE(name);
        button->object.Send("OnClick");
        ann.game.Run(5);
        if (!GuiManager::IsOpen()) continue;
        opened += name + ' ';
        if (Dialogs::lastMsg) Dialogs::lastMsg->Get<Message>()->StepBack(); // what it tells the first time
        ann.game.Run();
        CHECK(CountMissedByTab(ann.game) == 0);
        UIButton* const back = WayBack();
        REQUIRE(back);
        back->object.Send("OnClick");
        ann.game.Run(5);
        CHECK(!GuiManager::IsOpen());
        CHECK(CameraRotate::instance->inputEnabled);
    }
    CHECK(opened.ends_with(
        "Club Photo Replays Settings Days Competition Plates Driver Nos Smoke Effect Car Garages VideoCars Bundles "
        "Multiplayer SinglePlayer "));
    GuiManager::ClearGui();
    ann.ExpectErrors(); // the services know nothing of her yet
}

TEST_CASE("a step back closes the invitation for friends, and only the next one its page") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Object::Create("Screens").Add<GuiManager>();
    GuiManager::PushGui("AboutPage");
    ann.game.Run();
    const Ref<Object> invitation = Object::FindAnywhere("TellAFriend");
    CHECK(!invitation->IsActive());
    Object::FindAnywhere("Share")->Send("OnClick");
    CHECK(invitation->IsActive());
    GuiManager::OnEscape();
    REQUIRE(GuiManager::peek_gui("AboutPage"));
    CHECK(!invitation->IsActive());
    GuiManager::OnEscape();
    CHECK(!GuiManager::IsOpen());
}

TEST_CASE("a screen that was covered comes back with the page that was open") {
    const NewMachine machine;
    StartedGame ann("ann", "");
    Object::Create("Screens").Add<GuiManager>();
    GuiManager::SetGui("UI Root (2D)(settings)");
    const auto isOpen = [](const char* tab) { return Object::Find(tab)->Get<Tab>()->activateObjects[0]->IsActive(); };
    Object::Find("AccountTab")->Get<Tab>()->OnClick();
    GuiManager::PushGui("AboutPage");
    ann.game.Run();
    GuiManager::OnEscape();
    ann.game.Run();
    CHECK(isOpen("AccountTab"));
    CHECK(!isOpen("DrivingTab"));
    GuiManager::ClearGui();
}
