#pragma once

#include "game/backend/messages/Done.h"
#include "game/backend/messages/Question.h"

// What players report of each other, for those who run the services.

enum class ReportType {
    REPORT_OTHERS,
    REPORT_USER_NAME,
    REPORT_CHAT_CONTENT,
    REPORT_CLUB_IMAGE,
    REPORT_CLUB_NAME,
    REPORT_EVENT_IMAGE,
    REPORT_EVENT_NAME,
};

using UserReportReply = Told;

namespace Questions {

struct ReportUser {
    using Question = PlayersQuestion<UserReportReply, "TolvaneIAP/user_report.jsp">;
    ReportType type = ReportType::REPORT_OTHERS;
    std::optional<std::string> targetUserID{}, clubID{}, eventID{};
    std::optional<LongText<20'000>> chatContent{};
    std::optional<LongText<1000>> description{};

    static void Describe(Description<ReportUser>& wish) {
        using W = ReportUser;
        wish.Fields<&W::type, &W::targetUserID, &W::clubID, &W::eventID, &W::chatContent, &W::description>();
    }
};

/// From a player's card.
struct ReportPlayer {
    using Question = PlayersQuestion<UserReportReply, "TolvaneReview/add_report.jsp">;
    std::string token{};
    ShownLine<50> name{}; // of who reports
    std::string to{};
    LongText<1000> comment{};

    static void Describe(Description<ReportPlayer>& wish) {
        wish.Fields<&ReportPlayer::token, &ReportPlayer::name, &ReportPlayer::to, &ReportPlayer::comment>();
    }
};

} // namespace Questions
