#include "services/answers/HouseDrivers.h"

#include "platform/base/Calendar.h"
#include "platform/base/Debug.h"
#include "services/answers/Competitions.h"
#include "services/answers/Players.h"

namespace {

struct HouseDriver {
    const char *name, *country, *car, *place; // the last two: his favourites
    int day;                                  // experience
    const char* climb;                        // by its list
    double seconds;                           // that he needs there; on the first ones newcomers beat him soon

    int InCompetition(int days) const { return day / 10 * days; } // within reach of who drives on some evenings
};
constexpr HouseDriver HouseDrivers[] = {
    {"Layla (Tolvane)", "AE", "LandCruiser", "SandDuneDrift", 260, "race2", 11.7},
    {"Marco (Tolvane)", "IT", "StreetComet", "Emirates", 190, "race3", 5.8},
    {"Aisha (Tolvane)", "IN", "WindRacer", "AirportRizid", 130, "dune2", 5.8},
    {"Tom (Tolvane)", "GB", "StreetComet", "track1", 80, "race", 5.7},
    {"Reyna (Tolvane)", "PH", "LandCruiser", "SkiVarnoRizid", 40, "dune", 6},
};

} // namespace

bool IsOfHouse(const std::string& player) { return player.starts_with("tolvane-"); }

void LetHouseDriversDrive(Services& services) {
    EndCompetitions(services); // before they win anything in a new week
    const Period today = Period::Current();
    if (std::exchange(services.houseDay, today.day) == today.day) return;
    constexpr int Enough = 10;
    if (services.store.Count<StoredPlayer>({.list = "overall", .most = Enough}) == Enough) return;
    int number = 0;
    for (const HouseDriver& driver : HouseDrivers)
        services.store.Change<StoredPlayer>(Text("tolvane-", ++number), [&](StoredPlayer& player) {
            player.name = driver.name;
            player.country = driver.country;
            player.token = "nobody's"; // no fingerprint is like that
            PlayerTotals& totals = player.totals;
            totals.day_xp = driver.day;
            totals.week_xp = driver.day * 3;
            totals.competition_xp = driver.InCompetition(today.DayOfWeek());
            totals.month_xp = driver.day * 8;
            totals.MYXP = driver.day * 20;
            const int cones = driver.day * driver.day / 130; // one is caught up on the first evening, the best in weeks
            totals.ConeEasyCount = cones;
            totals.ConeMediumCount = cones / 2;
            totals.ConeHardCount = cones / 4;
            totals.GoalCount = cones / 25;
            player.likes = driver.day / 20;
            constexpr int days = 20; // on which he has won all this
            const std::int64_t now = Calendar::Milliseconds();
            player.cars = {{driver.car, days}};
            player.areas = {{driver.place, days}};
            player.climbs = {{driver.climb, driver.seconds * 1000 / double(Calendar::Day)}};
            player.carsOwned = 1 + driver.day / 50;
            player.daysPlayed = days;
            player.lastSeen = Text(now);
            if (player.joined == "0") player.joined = Text(now - 2 * days * Calendar::Day);
            player.lastWon = today;
        });
}

void LetHouseDriversFinish(int week, Services& services) {
    int number = 0;
    for (const HouseDriver& driver : HouseDrivers) {
        const std::string id = Text("tolvane-", ++number);
        if (services.store.Find<StoredPlayer>(id).lastWon.week != week) continue;
        services.store.Change<StoredPlayer>(
            id, [&](StoredPlayer& player) { player.totals.competition_xp = driver.InCompetition(7); });
    }
}
