/*
 * Selects a button when the screen opens, and answers its buttons by opening the store page, by
 * signing in and closing the screen, or by quitting the game.
 */
#include "game/startup/UpdateScreen.h"

#include "game/core/ConfigFile.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/menus/Contact.h"
#include "platform/scene/GameLoop.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"

static const Register<UpdateScreen> registerScreen;

void UpdateScreen::Describe(Description<UpdateScreen>& screen) {
    using U = UpdateScreen;
    screen.Messages<&U::OpenStorePage, &U::SignIn, &U::Leave>();
}

void UpdateScreen::OnStart() {
    // Only active buttons count, so a hidden one is never selected; without any, the selection
    // stays as it was.
    const auto buttons = object.GetAllInChildren<UIButton>(Object::Include::OnlyActive);
    if (!buttons.empty()) UICamera::Select(&buttons.back()->object);
}

void UpdateScreen::OpenStorePage() { OpenOutside(ConfigFile::GooglePlayUrl()); }

void UpdateScreen::SignIn() {
    NetworkChecker::Instance->SignIn();
    object.Destroy();
}

void UpdateScreen::Leave() { GameLoop::Quit(); }
