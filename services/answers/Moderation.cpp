#include "services/answers/Moderation.h"

#include "game/backend/messages/Done.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"
#include "services/talks/Messaging.h"

bool Bans::AreMessagesForbidden() const { return messagesUntil > Calendar::Milliseconds(); }

IMUserBanAction Bans::AsAction() const {
    return {.message = reason, .timeRemain = Text(messagesUntil - Calendar::Milliseconds())};
}

Bans BansOf(const std::string& player, Services& services) { return services.store.Find<Bans>(AccountOf(player)); }

bool IsModerator(const std::string& player, const Services& services) {
    return services.moderators.contains(AccountOf(player));
}

std::string ModeratorIn(const Form& form, Services& services) {
    const std::string& moderator = Needed(form, "userID");
    LetIn(moderator, FieldOf(form, "accessToken"), services);
    if (!IsModerator(moderator, services)) throw Refusal(403, "only moderators may do that");
    return moderator;
}

/// The player of whom a moderator asks.
static std::string InspectedBy(const Form& form, Services& services) {
    ModeratorIn(form, services);
    return AccountOf(Needed(form, "playerID"));
}

std::string InspectPlayer(const Form& form, Services& services) {
    const std::string id = InspectedBy(form, services);
    const auto player = services.store.Find<StoredPlayer>(id);
    const Bans bans = BansOf(id, services);
    PlayerInspect reply{.name = player.name,
                        .playerId = id,
                        .countryCode = player.country,
                        .reviewBan = bans.review,
                        .avatarBan = bans.avatar};
    const Machine machine = MachineOf(id, services);
    reply.device = machine.device;
    reply.ip = machine.address;
    reply.giftBan = bans.gift;
    reply.pmBan = bans.AreMessagesForbidden();
    if (reply.pmBan) {
        reply.timeRemaining = bans.AsAction().timeRemain;
        reply.reason = bans.reason;
    }
    if (player.token.empty()) reply.error = "there is no such player";
    return ToJson(reply);
}

std::string BanPlayer(const Form& form, Services& services) {
    const std::string id = InspectedBy(form, services);
    const auto change = [&](const char* name, bool& ban) {
        if (const std::string& wish = FieldOf(form, name); !wish.empty()) ban = wish == "true";
    };
    const std::string& messages = FieldOf(form, "pmBan");
    const Bans bans = services.store.Change<Bans>(id, [&](Bans& changed) {
        change("avatarBan", changed.avatar);
        change("reviewBan", changed.review);
        change("giftBan", changed.gift);
        if (messages.empty()) return;
        constexpr std::int64_t ForEver = 36'500 * Calendar::Day; // a hundred years
        const std::int64_t period = ReadNumber<std::int64_t>(FieldOf(form, "period")).value_or(0);
        const std::int64_t length = period < 0 ? ForEver : std::min(period, ForEver);
        changed.messagesUntil = messages == "true" ? Calendar::Milliseconds() + length : 0;
        changed.reason = Shortened(FieldOf(form, "reason"), 200);
    });
    services.online.Tell(id, bans.AsInfo());
    if (messages == "true") services.online.Tell(id, bans.AsAction());
    return ToJson(Done());
}
