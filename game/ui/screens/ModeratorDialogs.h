#pragma once

#include "platform/scene/Component.h"

#include <functional>
#include <string>

/// Hands on why a player is banned from writing messages, and for how many days.
class PrivateBanMessage final : public Component {
public:
    std::function<void(std::string reason, int days)> OnDone;

    void OnSendClicked(std::string reason);

    static void Describe(Description<PrivateBanMessage>& dialog);
};

/// Hands on what a moderator has to say to a player.
class SendWarningMessage final : public Component {
public:
    std::function<void(std::string text)> OnDone;

    void OnSendClicked(std::string text);

    static void Describe(Description<SendWarningMessage>& dialog);
};
