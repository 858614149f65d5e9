/*
 * Asks the servers for their time and for the player's country, and repeats each question every 15
 * seconds until it is answered.
 */
#include "game/backend/Ask.h"
#include "game/backend/messages/StartUp.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/social/chat/ChatManager.h"
#include "platform/base/Debug.h"
#include "platform/device/Device.h"

/// The servers may be away when the game starts.
static constexpr float BetweenTries = 15; // seconds

Routine NetworkLobby::getServerTime() {
    const WebForm form{{"bundle", GameConfig::bundleIdentifier()}};
    while (true) {
        // The address is asked for anew at each try, while the form stays the same.
        const WebReply answer = co_await WebRequest(ConfigFile::SERVER_URL() + "get_time.jsp", form);
        if (answer.error.empty()) co_return SetServerTime(answer.body);
        Debug::LogError("get_time: ", answer.error);
        co_await RealSeconds(BetweenTries);
    }
}

// Anything but two characters is no country, and neither is the default flag, which only fills the
// gap.
static bool IsUnknown(const std::string& country) { return country.size() != 2 || country == ConfigFile::defaultFlag; }

/// Once in a machine's life.
Routine NetworkLobby::getMyCountry() {
    if (!IsUnknown(homeCountry)) co_return;
    const Questions::GetCountry question{Device::Country()};
    while (true) {
        const auto answer = co_await Ask(question);
        if (!answer.wasHeard) {
            Debug::LogError("get_country: ", answer.failure);
            co_await RealSeconds(BetweenTries);
            continue;
        }
        // A heard but useless answer is not asked for again in this run. The country is left empty
        // and not wrong, so the next call of this routine gets past the check at its top.
        homeCountry = IsUnknown(answer.cc) ? "" : answer.cc;
        if (IsUnknown(answer.cc)) co_return Debug::LogError("There is problem from server");
        NumbersPlatesPrefabs::SetDefaultPlate();
        if (ChatManager::Instance) ChatManager::Instance->JoinChannel(answer.cc);
        co_return;
    }
}
