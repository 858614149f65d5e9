#include "game/backend/messages/Profile.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"

// What players report of each other.

namespace {

struct StoredReport {
    std::string id, time, from, about, club, event, text; // the newest text first
    int type = 0;

    static void Describe(Description<StoredReport>& report) {
        using R = StoredReport;
        report.Fields<&R::time, &R::from, &R::about, &R::club, &R::event, &R::text, &R::type>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", ReadNumber<std::int64_t>(time).value_or(0)}}; }
};

struct Reports {
    std::vector<StoredReport> reports;

    static void Describe(Description<Reports>& list) { list.Fields<&Reports::reports>(); }
};

constexpr std::size_t MostText = 40'000;

} // namespace

/// One a day about each player, however often somebody sends it.
std::string ReportUser(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const auto part = [&](const char* name, std::size_t units) { return Shortened(FieldOf(form, name), units); };
    std::string about = FieldOf(form, "targetUserID");
    if (!about.empty()) about = AccountOf(about);
    if (!IsPlayer(about, services)) about.clear();
    const std::string id = Text(Period::Current().day, ' ', account, '\n', about);
    services.store.Change<StoredReport>(id, [&](StoredReport& report) {
        report.time = Text(Calendar::Milliseconds());
        report.from = account;
        report.about = about;
        report.club = part("clubID", 20);
        report.event = part("eventID", 20);
        const std::string text = Text(part("description", 1000), '\n', part("chatContent", 20'000), '\n');
        if (!report.text.starts_with(text)) report.text = Shortened(text + report.text, MostText);
        report.type = ReadNumber<int>(FieldOf(form, "type")).value_or(0);
    });
    services.store.KeepLast<StoredReport>("all", 10'000);
    return ToJson(UserReportReply{"Thank you. Somebody will look at it.", ""});
}

/// From a player's card.
std::string ReportPlayer(const Form& form, Services& services) {
    Form report = form;
    report["targetUserID"] = Needed(form, "to");
    report["description"] = Shortened(FieldOf(form, "comment"), 1000);
    return ReportUser(report, services);
}

/// For who runs the services: the latest.
std::string GetReports(const Form& form, Services& services) {
    ModeratorIn(form, services);
    return ToJson(Reports{services.store.List<StoredReport>({.list = "all", .lastFirst = true})});
}
