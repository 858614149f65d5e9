#include "game/backend/messages/Done.h"
#include "platform/base/Calendar.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"

// How the game is played, for those who make it.

namespace {

/// All that say the same are one.
struct StoredStatistic {
    std::string id, kind, text;
    std::int64_t latest = 0; // milliseconds since 1970
    int count = 0;

    static void Describe(Description<StoredStatistic>& statistic) {
        using S = StoredStatistic;
        statistic.Fields<&S::kind, &S::text, &S::latest, &S::count>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", latest}}; }
};

struct Statistics {
    std::vector<StoredStatistic> statistics;

    static void Describe(Description<Statistics>& list) { list.Fields<&Statistics::statistics>(); }
};

std::string Keep(const char* kind, const Form& form, Services& services) {
    std::string text;
    for (const auto& [name, value] : form)
        if (name != "bundle" && name != "device_name" && name != "player")
            text += Text(name, ": ", value, '\n'); // never who it was
    text = Shortened(text, 4000);
    const auto known = services.store.Change<StoredStatistic>(Sha256(kind + text), [&](StoredStatistic& stored) {
        stored.kind = kind;
        stored.text = text;
        stored.latest = Calendar::Milliseconds();
        ++stored.count;
    });
    if (known.count == 1) services.store.KeepLast<StoredStatistic>("all", 10'000);
    return ToJson(Done());
}

} // namespace

std::string PostGameLogs(const Form& form, Services& services) { return Keep("gamelogs", form, services); }
std::string PostGameStats(const Form& form, Services& services) { return Keep("gamestats", form, services); }
std::string PostMatchStats(const Form& form, Services& services) { return Keep("multistats", form, services); }
std::string PostPackageStats(const Form& form, Services& services) { return Keep("packagestats", form, services); }

/// For who runs the services: the latest.
std::string GetStatistics(const Form&, Services& services) {
    return ToJson(Statistics{services.store.List<StoredStatistic>({.list = "all", .most = 1000, .lastFirst = true})});
}
