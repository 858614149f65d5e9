#include "game/backend/messages/StartUp.h"
#include "platform/base/Debug.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"

using namespace Questions;

namespace {

/// All crashes in the same place are one.
struct StoredCrash {
    std::string id, text, version, machine, latest;
    int count = 0;

    static void Describe(Description<StoredCrash>& crash) {
        using C = StoredCrash;
        crash.Fields<&C::text, &C::version, &C::machine, &C::latest, &C::count>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", std::int64_t(count)}}; }
};

} // namespace

PostCrashReply Answer(const PostCrash& wish, Services& services) {
    if (wish.text.empty()) throw Refusal(400, "where has it crashed?");
    SpendByAddress(services.crashes, services);
    const auto crash =
        services.store.Change<StoredCrash>(Sha256(wish.buildVersion + wish.text), [&](StoredCrash& stored) {
            stored.text = wish.text;
            stored.version = wish.buildVersion;
            stored.machine = Text(wish.platform, ", ", wish.device_type);
            stored.latest = wish.time;
            ++stored.count;
        });
    if (crash.count > 1) return {};
    Debug::LogError("a game tells of a crash or an error, version ", OneLine(wish.buildVersion), ": ",
                    Shortened(OneLine(wish.text), 1000));
    services.store.KeepLast<StoredCrash>("all", 1000);
    return {};
}
