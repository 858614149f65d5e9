#include "game/backend/messages/StartUp.h"
#include "platform/base/Debug.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"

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

std::string PostCrash(const Form& form, Services& services) {
    const std::string& text = Needed(form, "text", 100'000);
    const std::string version = Shortened(FieldOf(form, "buildVersion"), 50);
    const auto crash = services.store.Change<StoredCrash>(Sha256(version + text), [&](StoredCrash& stored) {
        stored.text = text;
        stored.version = version;
        stored.machine =
            Shortened(FieldOf(form, "platform"), 100) + ", " + Shortened(FieldOf(form, "device_type"), 100);
        stored.latest = Shortened(FieldOf(form, "time"), 30);
        ++stored.count;
    });
    if (crash.count > 1) return ToJson(PostCrashReply());
    Debug::LogError("a game has crashed, version ", OneLine(version), ": ", Shortened(OneLine(text), 1000));
    services.store.KeepLast<StoredCrash>("all", 1000);
    return ToJson(PostCrashReply());
}
