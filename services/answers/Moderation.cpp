#include "services/answers/Moderation.h"

#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"
#include "services/talks/Messaging.h"

using namespace Questions;

bool Bans::AreMessagesForbidden() const { return messagesUntil > Calendar::Milliseconds(); }

IMUserBanAction Bans::AsAction() const {
    return {.message = reason, .timeRemain = Text(messagesUntil - Calendar::Milliseconds())};
}

Bans BansOf(const std::string& player, Services& services) { return services.store.Find<Bans>(AccountOf(player)); }

bool IsModerator(const std::string& player, const Services& services) {
    return services.moderators.contains(AccountOf(player));
}

std::string ModeratorIn(const Form& form, Services& services) {
    const std::string moderator = PlayerIn(form, services);
    if (!IsModerator(moderator, services)) throw Refusal(403, "only moderators may do that");
    return moderator;
}

PlayerInspect Answer(const InspectPlayer& wish, const std::string&, Services& services) {
    const std::string id = AccountOf(wish.playerID);
    const auto player = services.store.Find<StoredPlayer>(id);
    const Bans bans = BansOf(id, services);
    const Machine machine = MachineOf(id, services);
    PlayerInspect reply{.name = player.name,
                        .playerId = id,
                        .countryCode = player.country,
                        .ip = machine.address,
                        .device = machine.device,
                        .reviewBan = bans.review,
                        .avatarBan = bans.avatar,
                        .giftBan = bans.gift,
                        .pmBan = bans.AreMessagesForbidden()};
    if (reply.pmBan) {
        reply.timeRemaining = bans.AsAction().timeRemain;
        reply.reason = bans.reason;
    }
    if (player.token.empty()) reply.error = "there is no such player";
    return reply;
}

Done Answer(const BanPlayer& wish, const std::string&, Services& services) {
    const std::string id = AccountOf(wish.playerID);
    const auto change = [](bool& ban, const std::optional<std::string>& isWanted) {
        if (isWanted) ban = isWanted == "true";
    };
    const bool isSilenced = wish.pmBan == "true";
    const Bans bans = services.store.Change<Bans>(id, [&](Bans& changed) {
        change(changed.avatar, wish.avatarBan);
        change(changed.review, wish.reviewBan);
        change(changed.gift, wish.giftBan);
        if (!wish.pmBan) return;
        constexpr std::int64_t ForEver = 36'500 * Calendar::Day; // a hundred years
        const std::int64_t period = ReadNumber<std::int64_t>(wish.period.value_or("")).value_or(0);
        const std::int64_t length = period < 0 ? ForEver : std::min(period, ForEver);
        changed.messagesUntil = isSilenced ? Calendar::Milliseconds() + length : 0;
        changed.reason = wish.reason.value_or("");
    });
    services.online.Tell(id, bans.AsInfo());
    if (isSilenced) services.online.Tell(id, bans.AsAction());
    return {};
}
