#pragma once

#include "game/backend/messages/Messaging.h"
#include "services/Form.h"
#include "services/Services.h"

/// What moderators have forbidden a player.
struct Bans {
    std::string id;
    bool review = false, avatar = false, gift = false;
    std::int64_t messagesUntil = 0; // milliseconds since 1970
    std::string reason;             // why he may write no messages

    bool AreMessagesForbidden() const;
    IMUpdateBanInfo AsInfo() const { return {review, avatar, gift, AreMessagesForbidden()}; }
    IMUserBanAction AsAction() const;

    static void Describe(Description<Bans>& bans) {
        bans.Fields<&Bans::review, &Bans::avatar, &Bans::gift, &Bans::messagesUntil, &Bans::reason>();
    }
};

/// What the game tells whom that is forbidden, when he wants to name something.
inline constexpr char MayNotWrite[] = "Moderators have forbidden you to write for a while.";

Bans BansOf(const std::string& player, Services& services);

/// Whoever runs the services names the moderators when he starts them.
bool IsModerator(const std::string& player, const Services& services);

/// What players may not say in the chat, and what stands there instead.
const std::map<std::string, std::string>& ForbiddenWords(Services& services);

/// The moderator who asks; throws Refusal for everybody else.
std::string ModeratorIn(const Form& form, Services& services);
