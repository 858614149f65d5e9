#include "game/backend/messages/Clubs.h"
#include "game/backend/messages/Reports.h"
#include "game/core/Ask.h"
#include "services/answers/Answers.h"

#include <doctest/doctest.h>

using namespace Questions;

namespace {

/// Whose id and proof it is doesn't matter here.
template <class Wish>
std::string Spelling(const Wish& wish) {
    const WebForm form = FormOf(wish);
    std::string text = Text(Wish::Question::Path, '?');
    for (const auto& [name, value] : form.fields)
        text += name == "userID" || name == "accessToken" ? Text(name, '&') : Text(name, '=', value, '&');
    if (!form.file.empty()) text += Text(form.fileField, '=', form.file, '&');
    text.pop_back();
    return text;
}

/// The game writes it as all games have, and the services understand it from all of them.
template <class Wish>
void Check(const Wish& wish, const std::string& spelling) {
    CHECK(Spelling(wish) == spelling);
    const Form form = ReadForm(spelling.substr(spelling.find('?') + 1), "");
    CHECK(Spelling(QuestionIn<Wish>(form)) == spelling);
}

} // namespace

TEST_CASE("games and services of all ages spell questions alike") {
    Check(ClubInfo(), "TolvaneIAP/club_info.jsp?userID&accessToken");
    Check(ClubUpdate(), "TolvaneIAP/club_check_update.jsp?userID&accessToken");
    Check(SearchClubs{.txtSearch = "Dune"}, "TolvaneIAP/club_search_2.jsp?userID&accessToken&txtSearch=Dune&time=0");
    Check(CreateClub{.name = "Dunes", .title = "Sand", .isPublic = false, .memberName = "Ann", .once = "7"},
          "TolvaneIAP/club_create.jsp?userID&accessToken&name=Dunes&title=Sand&description=&isPublic=False&"
          "memberName=Ann&once=7");
    Check(JoinClub{.club = "Dunes", .name = "Ann"},
          "TolvaneIAP/club_join.jsp?userID&accessToken&club=Dunes&password=&name=Ann");
    Check(LeaveClub(), "TolvaneIAP/club_leave.jsp?userID&accessToken");
    Check(LockClub{.clubID = 3, .isPublic = true},
          "TolvaneIAP/club_lock.jsp?userID&accessToken&clubID=3&isPublic=True");
    Check(KickFromClub{{"bob", "cem"}}, R"(TolvaneIAP/club_kick.jsp?userID&accessToken&memberIDs=["bob","cem"])");
    Check(RenameClubMember{"Ann"}, "TolvaneIAP/club_member_name.jsp?userID&accessToken&name=Ann");
    const ClubEventWish event{.club = 3, .type = RizidClubEventType::Gold, .title = "Go", .once = "7"};
    Check(CreateClubEvent{event},
          "TolvaneIAP/event_create.jsp?userID&accessToken&club=3&type=2&title=Go&description=&once=7");
    UpgradeClubEvent better{event};
    better.event = "5";
    better.image.bytes = "PNG";
    Check(better, "TolvaneIAP/event_upgrade.jsp?userID&accessToken&club=3&event=5&type=2&title=Go&description=&once=7&"
                  "image=PNG");
    Check(ClubEventScores(), "Tolvane/get_score_event.jsp?userID&accessToken");

    Check(ReportUser{.targetUserID = "bob"}, "TolvaneIAP/user_report.jsp?userID&accessToken&type=0&targetUserID=bob");
    Check(ReportPlayer{.token = "t", .name = "Ann", .to = "bob", .comment = "He swears"},
          "TolvaneReview/add_report.jsp?userID&accessToken&token=t&name=Ann&to=bob&comment=He swears");
}

TEST_CASE("what others read is short and visible, and nothing else is long") {
    const auto name = [](const std::string& text) { return QuestionIn<JoinClub>({{"name", text}}).name; };
    CHECK(name("  Ann\n of\u3000Dunes ") == "Ann of Dunes");
    CHECK(name("\u2800\u200D") == "");
    CHECK(name(std::string(500, 'a')) == std::string(50, 'a'));
    CHECK_THROWS_AS(QuestionIn<JoinClub>({{"password", std::string(201, 'a')}}), Refusal);
    CHECK_THROWS_AS(QuestionIn<LockClub>({{"clubID", "three"}}), Refusal);
    CHECK_THROWS_AS(QuestionIn<KickFromClub>({{"memberIDs", "bob"}}), Refusal);
}
