#include "game/backend/messages/Reports.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/Players.h"

using namespace Questions;

namespace {

struct StoredReport {
    std::string id, time, from, about, text; // the newest text first
    std::string club, clubName, event;       // numbers, and what the club was called
    std::string eventName;
    int type = 0;

    static void Describe(Description<StoredReport>& report) {
        using R = StoredReport;
        report.Fields<&R::time, &R::from, &R::about, &R::club, &R::clubName, &R::event, &R::eventName, &R::text,
                      &R::type>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", Calendar::ReadStamp(time)}}; }
};

struct Reports {
    std::vector<StoredReport> reports;

    static void Describe(Description<Reports>& list) { list.Fields<&Reports::reports>(); }
};

constexpr std::size_t MostText = 40'000;

} // namespace

/// One a day of each kind about each player, however often somebody sends it.
UserReportReply Answer(const ReportUser& wish, const std::string& account, Services& services) {
    SpendByAddress(services.reports, services);
    std::string about = wish.targetUserID.value_or("");
    if (!about.empty()) about = AccountOf(about);
    if (!IsPlayer(about, services)) about.clear();
    const bool isKnown = wish.type >= ReportType::REPORT_OTHERS && wish.type <= ReportType::REPORT_EVENT_NAME;
    const int type = isKnown ? int(wish.type) : 0;
    const int club = ReadNumber<int>(wish.clubID.value_or("")).value_or(0);
    const StoredClub meant = club > 0 ? FindClub(club, services) : StoredClub();
    const std::string id = Text(Period::Current().day, ' ', account, '\n', about, '\n', type);
    services.store.Change<StoredReport>(id, [&](StoredReport& report) {
        report.time = Calendar::Stamp();
        report.from = account;
        report.about = about;
        report.club = club > 0 ? Text(club) : "";
        report.clubName = meant.club.name;
        report.event = wish.eventID.value_or("");
        report.eventName = meant.event ? meant.event->title : "";
        const std::string text = Text(wish.description.value_or(""), '\n', wish.chatContent.value_or(""), '\n');
        if (!report.text.starts_with(text)) report.text = Shortened(text + report.text, MostText);
        report.type = type;
    });
    services.store.KeepLast<StoredReport>("all", 10'000);
    if (services.moderators.empty()) return {"Thank you. It is kept until there is a moderator.", ""};
    return {"Thank you. Somebody will look at it.", ""};
}

UserReportReply Answer(const ReportPlayer& wish, const std::string& account, Services& services) {
    return Answer(ReportUser{.targetUserID = AccountOf(wish.to), .description = wish.comment}, account, services);
}

/// The latest.
std::string GetReports(const Form&, Services& services) {
    return ToJson(Reports{services.store.List<StoredReport>({.list = "all", .lastFirst = true})});
}
