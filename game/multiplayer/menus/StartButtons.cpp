#include "game/multiplayer/menus/StartButtons.h"

#include "game/ui/screens/GuiManager.h"

static const Register<OnlineStartMultiPlayer> registerStart;

void OnlineStartMultiPlayer::Describe(Description<OnlineStartMultiPlayer>& button) {
    button.Messages<&OnlineStartMultiPlayer::OnClick>();
}

void OnlineStartMultiPlayer::OnClick() { GuiManager::ShowRizidOnlineIsNotAvailableForOffline(); }
