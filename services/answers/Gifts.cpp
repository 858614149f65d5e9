#include "game/backend/messages/Gifts.h"

#include "platform/base/Calendar.h"
#include "services/answers/Answers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"
#include "services/talks/Messaging.h"

using namespace Questions;
using enum GiftStatus;

namespace {

constexpr std::string_view CarsToGive[] = {"windracer", "skyemir", "jetstallion", "cupcruiser"}; // by their ids

struct StoredGift {
    std::string id;
    GiftRequest gift;

    static void Describe(Description<StoredGift>& stored) { stored.Fields<&StoredGift::gift>(); }
    std::vector<Listed> Lists() const { return {{"from", gift.from, gift.id}, {"to", gift.to, gift.id}}; }
};

/// The cars that somebody has given away. Each he can give once.
struct GivenCars {
    std::string id;
    std::vector<std::string> cars;
    int gifts = 0; // that there have been; of the record "all" only

    static void Describe(Description<GivenCars>& given) { given.Fields<&GivenCars::cars, &GivenCars::gifts>(); }
};

/// A car that isn't accepted goes back to who gave it. False: the gift was answered already.
bool Settle(const GiftRequest& gift, GiftStatus status, Services& services) {
    bool isDone = false;
    services.store.Together([&] {
        services.store.Change<StoredGift>(std::to_string(gift.id), [&](StoredGift& stored) {
            isDone = stored.gift.status == STATUS_PENDING;
            if (isDone) stored.gift.status = status;
        });
        if (isDone && status != STATUS_ACCEPTED)
            services.store.Change<GivenCars>(gift.from,
                                             [&](GivenCars& given) { std::erase(given.cars, gift.productID); });
    });
    return isDone;
}

std::vector<GiftRequest> GiftsOf(const char* list, const std::string& player, Services& services) {
    constexpr std::int64_t LongestWait = 30 * Calendar::Day;
    std::vector<GiftRequest> gifts;
    for (const StoredGift& stored :
         services.store.List<StoredGift>({.list = list, .within = player, .lastFirst = true})) {
        GiftRequest& gift = gifts.emplace_back(stored.gift);
        gift.fromName = ShownName(services.store.Find<StoredPlayer>(gift.from)); // as they are called now
        gift.toName = ShownName(services.store.Find<StoredPlayer>(gift.to));
        const std::int64_t given = Calendar::ReadStamp(gift.time);
        const bool isOld = gift.status == STATUS_PENDING && given + LongestWait < Calendar::Milliseconds();
        if (isOld && Settle(gift, STATUS_EXPIRED, services)) gift.status = STATUS_EXPIRED;
    }
    return gifts;
}

} // namespace

InventoryReply Answer(const GetInventory&, const std::string& account, Services& services) {
    if (account.empty()) return {};
    InventoryReply reply;
    reply.requests = GiftsOf("from", account, services);
    reply.receiveRequests = GiftsOf("to", account, services);
    const auto given = services.store.Find<GivenCars>(account);
    for (const std::string_view car : CarsToGive)
        reply.items.push_back({std::string(car), std::ranges::count(given.cars, car) == 0 ? 1 : 0});
    return reply;
}

SendGiftReply Answer(const SendGift& wish, const std::string& account, Services& services) {
    const auto refuse = [](const std::string& why) { return SendGiftReply{0, why}; };
    const std::string to = AccountOf(wish.to), &car = wish.productID;
    const Bans bans = BansOf(account, services);
    if (bans.gift) return refuse("banned");
    if (to == account || !IsPlayer(to, services) || HasBlocked(to, account, services))
        return refuse("This isn't possible with this player");
    if (std::ranges::count(CarsToGive, car) == 0) return refuse("This car can't be given away");

    const int number = services.store.Change<GivenCars>("\nall", [](GivenCars& all) { ++all.gifts; }).gifts;
    GiftRequest gift{.id = number, .productID = car, .from = account};
    gift.fromName = ShownName(services.store.Find<StoredPlayer>(account));
    gift.to = to;
    gift.toName = ShownName(services.store.Find<StoredPlayer>(to));
    if (!bans.AreMessagesForbidden()) gift.message = wish.message;
    gift.time = Calendar::Stamp();
    bool hasIt = false;
    services.store.Together([&] {
        services.store.Change<GivenCars>(account, [&](GivenCars& given) {
            hasIt = std::ranges::count(given.cars, car) == 0;
            if (hasIt) given.cars.push_back(car);
        });
        if (hasIt)
            services.store.Change<StoredGift>(std::to_string(number), [&](StoredGift& stored) { stored.gift = gift; });
    });
    if (!hasIt) return refuse("You have given this car already");
    services.online.Tell(to, IMNewGiftReceivedNotification{gift});
    return {number, ""};
}

ResponseGiftReply Answer(const AnswerGift& wish, const std::string& account, Services& services) {
    if (wish.status != STATUS_ACCEPTED && wish.status != STATUS_REFUSED && wish.status != STATUS_OWNED)
        throw Refusal(400, "a gift is accepted or refused, or he has that car already");
    const GiftRequest gift = services.store.Find<StoredGift>(std::to_string(wish.giftID)).gift;
    ResponseGiftReply reply;
    if (wish.status == STATUS_OWNED) reply.message = "You have this car already. It goes back to who sent it.";
    if (wish.status == STATUS_REFUSED) reply.message = "The car goes back to who sent it.";
    bool isDone = false;
    services.store.Together([&] {
        isDone = gift.to == account && Settle(gift, wish.status, services);
        if (isDone) KeepAnswer(OnceAsked<AnswerGift>(account, wish.once), ToJson(reply), services);
    });
    return isDone ? reply : ResponseGiftReply{"", "This gift was answered already"};
}
