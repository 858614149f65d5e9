#include "platform/device/Account.h"

#include "platform/device/Device.h"

const std::string& Account::Id() {
    if (id.empty()) id = "player-" + Device::Id().substr(0, 12);
    return id;
}
