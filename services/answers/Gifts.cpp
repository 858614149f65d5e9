#include "game/backend/messages/Gifts.h"

#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"

using enum GiftStatus;

namespace {

constexpr std::string_view CarsToGive[] = {"windracer"}; // by its id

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

std::vector<GiftRequest> GiftsOf(const char* list, const std::string& player, Services& services) {
    std::vector<GiftRequest> gifts;
    for (const StoredGift& stored :
         services.store.List<StoredGift>({.list = list, .within = player, .lastFirst = true}))
        gifts.push_back(stored.gift);
    return gifts;
}

} // namespace

std::string GetInventory(const Form& form, Services& services) {
    if (FieldOf(form, "accessToken").empty()) return ToJson(InventoryReply());
    const std::string account = PlayerIn(form, services);
    const auto given = services.store.Find<GivenCars>(account);
    InventoryReply reply;
    for (const std::string_view car : CarsToGive)
        reply.items.push_back({std::string(car), std::ranges::count(given.cars, car) == 0 ? 1 : 0});
    reply.requests = GiftsOf("from", account, services);
    reply.receiveRequests = GiftsOf("to", account, services);
    return ToJson(reply);
}

std::string SendGift(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services), to = AccountOf(Needed(form, "to"));
    const auto refuse = [](const std::string& why) { return ToJson(SendGiftReply{0, why}); };
    const std::string& car = Needed(form, "productID");
    if (BansOf(account, services).gift) return refuse("banned");
    if (to == account || !IsPlayer(to, services)) return refuse("There is no such player");
    if (std::ranges::count(CarsToGive, car) == 0) return refuse("This car can't be given away");

    const int number = services.store.Change<GivenCars>("\nall", [](GivenCars& all) { ++all.gifts; }).gifts;
    GiftRequest gift{.id = number, .productID = car, .from = account};
    gift.fromName = Shortened(FieldOf(form, "fromName"), 50);
    gift.to = to;
    gift.toName = Shortened(FieldOf(form, "toName"), 50);
    gift.message = Shortened(FieldOf(form, "message"), 200);
    gift.time = Text(Calendar::Milliseconds());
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
    return ToJson(SendGiftReply{number, ""});
}

/// A refused car goes back to who gave it.
std::string AnswerGift(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const auto status = GiftStatus(ReadNumber<int>(Needed(form, "status")).value_or(0));
    if (status != STATUS_ACCEPTED && status != STATUS_REFUSED) throw Refusal(400, "a gift is accepted or refused");
    bool isDone = false;
    services.store.Together([&] {
        isDone = false;
        const StoredGift found = services.store.Find<StoredGift>(Needed(form, "giftID"));
        if (found.gift.to != account) return;
        services.store.Change<StoredGift>(found.id, [&](StoredGift& stored) {
            isDone = stored.gift.status == STATUS_PENDING;
            if (isDone) stored.gift.status = status;
        });
        if (isDone && status == STATUS_REFUSED)
            services.store.Change<GivenCars>(found.gift.from,
                                             [&](GivenCars& given) { std::erase(given.cars, found.gift.productID); });
    });
    if (!isDone) return ToJson(ResponseGiftReply{"", "This gift was answered already"});
    return ToJson(ResponseGiftReply{status == STATUS_REFUSED ? "The car goes back to who sent it." : "", ""});
}
