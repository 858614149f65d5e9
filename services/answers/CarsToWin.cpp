/*
 * Tells games which cars can be won step by step and which cars make up a collection, and takes in
 * the invitations by which friends help to win one. An invitation is checked against the same list
 * that CarsToWinInSteps gives to games, so services that aren't public, which offer no car for
 * friends, accept none. Accepting marks the new player with his host and adds one to the host's
 * count for that car.
 */
#include "services/answers/CarsToWin.h"

#include "game/backend/messages/Bundles.h"
#include "platform/base/Base64.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"

using namespace Questions;

// The former car may still stand in links and in stored totals; ReadInvitation and KeepFriends
// turn it into the present one. As a car that films win it is still on offer.
static constexpr char ByFriends[] = "cupcruiser", ByFriendsBefore[] = "lagooncomet";

/// Friends win another car than films do, so that a player's films go on counting when he lets friends in. Nobody can
/// come to services that only one machine reaches.
std::vector<ProductConfiguration> CarsToWinInSteps(const Services& services) {
    std::vector<ProductConfiguration> cars{{.id = "windracer", .maxAdCount = 20},
                                           {.id = "lagooncomet", .maxAdCount = 6}};
    if (services.isPublic) cars.push_back({.id = ByFriends, .maxShareCount = 3});
    return cars;
}

/// Without cars that are held back, or nobody could complete their collections.
BundleReply Answer(const GetBundles&, Services& services) {
    BundleReply reply{.bundles = {{"street", {"streetcomet", "ironstallion", "grandemir"}, true},
                                  {"desert", {"landcruiser", "dunehauler"}, true},
                                  {"garages", {"skyemir", "jetstallion", "cupcruiser"}, true},
                                  {"prizes", {"lagooncomet", "windracer"}, true}},
                      .error = ""};
    const std::vector<ConfigVariable> variables = VariablesForGames(services);
    const auto hidden = std::ranges::find(variables, "HideCars", &ConfigVariable::key);
    if (hidden == variables.end()) return reply;
    for (const std::string_view car : SplitList(hidden->value))
        for (BundleItem& bundle : reply.bundles) std::erase(bundle.items, car);
    // If landcruiser and dunehauler are both hidden, nothing is left of "desert", and the bundle
    // goes too.
    std::erase_if(reply.bundles, [](const BundleItem& bundle) { return bundle.items.empty(); });
    return reply;
}

// ---- Invitations ----

void KeepFriends(PlayerTotals& totals) {
    // Taking the old entry out means that a second call finds nothing and adds nothing. Friends of
    // both kinds are summed: 2 from before and 1 since make 3.
    const auto before = totals.share_clicked.extract(ByFriendsBefore);
    if (before) totals.share_clicked[ByFriends] += before.mapped();
}

namespace {

struct Invitation {
    std::string from, car;
};

/// "player;car;edition", as the link carries it. A player's id may hold anything.
std::optional<Invitation> ReadInvitation(const std::string& data) {
    const std::string text = FromBase64(data).value_or("");
    // Reads from the right, because the id may hold semicolons itself: "a;b;cupcruiser;X" gives
    // the player "a;b" and the car "cupcruiser". What isn't Base64 becomes an empty text and gives
    // no invitation.
    const std::size_t edition = text.rfind(';');
    // A semicolon at position 0 has nothing before it, and edition - 1 would wrap round to the
    // largest number.
    const std::size_t car = edition == text.npos || edition == 0 ? text.npos : text.rfind(';', edition - 1);
    if (car == text.npos || car == 0) return {};
    const std::string wanted = text.substr(car + 1, edition - car - 1);
    return Invitation{AccountOf(text.substr(0, car)), wanted == ByFriendsBefore ? ByFriends : wanted};
}

bool IsNew(const StoredPlayer& player) {
    constexpr std::int64_t week = 7 * Calendar::Day;
    const std::int64_t joined = Calendar::ReadStamp(player.joined);
    // A join time of 0 counts as new. Once invitedBy is set he never is again, which limits him to
    // one invitation.
    return player.invitedBy.empty() && (joined == 0 || Calendar::Milliseconds() - joined < week);
}

} // namespace

/// Each new player counts once, for who has invited him. That one's game gives him the car when enough have come.
Done Answer(const AcceptInvitation& wish, const std::string& account, Services& services) {
    const auto invitation = ReadInvitation(wish.data);
    const auto cars = CarsToWinInSteps(services);
    const auto car = std::ranges::find(cars, invitation ? invitation->car : "", &ProductConfiguration::id);
    const StoredPlayer host = invitation ? services.store.Find<StoredPlayer>(invitation->from) : StoredPlayer();
    // Nobody can invite himself, and two players can't invite each other in turn: if A has brought
    // B, A can't accept an invitation from B.
    const bool isFromFriend = !host.token.empty() && host.id != account && host.invitedBy != account;
    // Cars that only films win have no maxShareCount, so an invitation that names one is refused.
    if (!isFromFriend || car == cars.end() || car->maxShareCount <= 0)
        return {"This is no invitation from another player here."};

    bool isNew = false;
    // The mark on the guest and the host's count belong together. Whether he is new is tested
    // within the change itself, so that of two requests at once only one counts.
    services.store.Together([&] {
        services.store.Change<StoredPlayer>(account, [&](StoredPlayer& player) {
            isNew = IsNew(player);
            if (isNew) player.invitedBy = host.id;
        });
        if (!isNew) return;
        services.store.Change<StoredPlayer>(host.id,
                                            [&](StoredPlayer& player) { ++player.totals.share_clicked[car->id]; });
    });
    return {isNew ? "" : "Only new players can accept an invitation, and only one."};
}

/// For a friend who opens the link in his browser.
std::string ShowInvitation(const Form&, Services&) {
    return R"(<!DOCTYPE html>
<html><head><meta charset="utf-8"><title>Tolvane</title></head>
<body style="font: 1.2em sans-serif; max-width: 34em; margin: 3em auto; line-height: 1.5">
<h1>Tolvane</h1>
<p>A friend invites you to drive. Copy this page's address, start the game, and choose “Win a car”, “I have an invitation”.</p>
<p dir="rtl" lang="ar">يدعوك صديق إلى القيادة. انسخ عنوان هذه الصفحة، وشغّل اللعبة، ثم اختر «اربح سيارة» و«لديّ دعوة».</p>
<p lang="es">Un amigo te invita a conducir. Copia la dirección de esta página, inicia el juego y elige «Gana un coche», «Tengo una invitación».</p>
</body></html>
)";
}
