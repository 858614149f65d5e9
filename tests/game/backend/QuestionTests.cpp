#include "game/backend/Ask.h"
#include "game/backend/messages/Bundles.h"
#include "game/backend/messages/Chat.h"
#include "game/backend/messages/Frame.h"
#include "game/backend/messages/Gifts.h"
#include "game/backend/messages/Messaging.h"
#include "game/backend/messages/News.h"
#include "game/backend/messages/Profile.h"
#include "game/backend/messages/Reports.h"
#include "game/backend/messages/Rewards.h"
#include "game/backend/messages/Seasons.h"
#include "game/backend/messages/StartUp.h"
#include "game/backend/scoring/PostGameData.h"
#include "game/core/ConfigFile.h"
#include "platform/base/Content.h"
#include "platform/device/Account.h"
#include "services/answers/Answers.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

using namespace Questions;

namespace {

/// Nobody has forgotten it: whoever asks hears an answer, or why there is none for him.
bool IsAnswered(std::string_view path) {
    static const TemporaryFolder folder;
    static Services services(folder.path / "services.sqlite");
    try {
        AnswerTo(path, {}, services);
    } catch (const Refusal& refusal) {
        return refusal.status != 404;
    }
    return true;
}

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

/// The game writes it as all games have, and the services understand it from all of them. Who asks doesn't matter.
template <class Wish>
void Check(const Wish& wish, const std::string& spelling) {
    CHECK(Spelling(wish) == spelling);
    const Form form = ReadForm(spelling.substr(spelling.find('?') + 1), "");
    CHECK(Spelling(QuestionIn<Wish>(form)) == spelling);
    CHECK(IsAnswered(Wish::Question::Path));
}

} // namespace

TEST_CASE("games and services of all ages spell questions alike") {
    // Before the garage
    Check(GetConfig{.platform = "android", .bundle_version = "2"},
          "TolvaneInfo/get_config.jsp?version=5&platform=android&bundle_version=2");
    Check(GetDeviceInfo{"PC", "Desktop"},
          "TolvaneInfo/get_device_info.jsp?version=1&deviceModel=PC&deviceType=Desktop");
    Check(GetAppConfig{"Tolvane"}, "Tolvane/app_config.jsp?version=1&app=Tolvane");
    Check(GetCountry{"AE"}, "Tolvane/get_country.jsp?version=1&country=AE");
    Check(VerifyId{.token = "t", .userID = "ann"}, "TolvaneIAP/verify_id.jsp?token=t&userID");
    Check(GetPass{"ann", "t"}, "Tolvane/get_pass.jsp?userID&accessToken");
    Check(UpdateInfo{"ann", "PC"}, "Tolvane/update_info.jsp?userID&deviceModel=PC");
    Check(HeartBeat{"ann"}, "TolvaneInfo/heart_beat.jsp?userID");
    Check(PostCrash{.userID = "ann", .device_type = "PC", .text = "0x1", .time = "12", .platform = "Linux"},
          "TolvaneInfo/"
          "post_crash.jsp?userID&device_type=PC&text=0x1&time=12&platform=Linux&buildVersion=&engineVersion=");

    // A player
    Check(PostGameData{.user = "ann", .userName = "Ann", .country = "AE", .cars = "3", .actions = {"data"}},
          "Tolvane/"
          "PostGameData?userID&accessToken&user=ann&userName=Ann&guid=&country=AE&version=20&cars=3&actions=data");
    Check(UpdateName{"Ann"}, "Tolvane/update_name.jsp?userID&accessToken&name=Ann");
    Check(GetPlayerInfo{"ann"}, "Tolvane/get_player_info.jsp?userID");
    Check(GetProfile{"ann"}, "Tolvane/profile_info.jsp?userID");
    Check(GetBadges{"ann"}, "Tolvane/get_badge.jsp?userID");
    Check(PinBadge{"t", "admin"}, "Tolvane/post_badge.jsp?userID&accessToken&token=t&badge=admin");
    Check(PostAvatar{{"JPEG"}}, "Tolvane/post_avatar.jsp?userID&accessToken&image=JPEG");
    Check(GetReviews{"ann"}, "TolvaneReview/get_review.jsp?userID");
    Check(AddReview{.token = "t", .name = "Ann", .to = "bob", .review = "Fast", .rating = 5},
          "TolvaneReview/add_review.jsp?userID&accessToken&token=t&name=Ann&to=bob&review=Fast&rating=5");

    // What he wins
    Check(BestPlayers{.guid = "g", .userID = "ann"}, "Tolvane/GetScore5?version=3&guid=g&userID");
    Check(BestPlayers{.app = "Qumel",
                      .score = "1",
                      .easy_score = "9",
                      .medium_score = "0",
                      .hard_score = "0",
                      .multi_score = "0",
                      .limit = "10"},
          "Tolvane/"
          "GetScore5?version=3&app=Qumel&score=1&easy_score=9&medium_score=0&hard_score=0&multi_score=0&limit=10");
    Check(DuneScores(), "Tolvane/get_score_dune.jsp?version=2");
    Check(RaceScores(), "Tolvane/get_score_race.jsp?version=3");
    Check(GetCompetition{.list = 1}, "Tolvane/get_competition_2.jsp?userID&accessToken&version=2&list=1");
    Check(GetCompetition{.id = "7"}, "Tolvane/get_competition_2.jsp?userID&accessToken&version=2&list=0&id=7");
    Check(GetDailyXp(), "Tolvane/get_daily_xp.jsp?userID&accessToken&version=2");
    Check(GetDailyRewards(), "TolvaneIAP/get_daily_rewards.jsp?userID&accessToken");
    Check(GetRewards(), "TolvaneIAP/get_rewards.jsp?userID&accessToken&version=2");
    Check(
        ClaimRewards{.competitionIDs = {4, 5}, .products = {"nos_5", "smoke_3"}, .once = "7"},
        R"(TolvaneIAP/claim_reward.jsp?userID&accessToken&version=2&competitionIDs=[4,5]&products=["nos_5","smoke_3"]&once=7)");
    Check(GetBundles{"ann", "android", "2"},
          "TolvaneIAP/get_product_bundles.jsp?userID&platform=android&bundle_version=2");
    Check(AcceptInvitation{.data = "YW5u", .once = "7"},
          "Tolvane/accept_invitation.jsp?userID&accessToken&data=YW5u&once=7");
    Check(GetInventory(), "TolvaneStore/get_inventory.jsp?userID&accessToken");
    Check(SendGift{.productID = "windracer", .to = "bob", .fromName = "Ann", .toName = "Bob", .once = "7"},
          "TolvaneStore/"
          "gift_send.jsp?userID&accessToken&productID=windracer&to=bob&message=&fromName=Ann&toName=Bob&once=7");
    Check(AnswerGift{.giftID = 4, .status = GiftStatus::STATUS_REFUSED, .once = "7"},
          "TolvaneStore/gift_response.jsp?userID&accessToken&giftID=4&status=2&once=7");

    // Clubs
    Check(ClubInfo(), "TolvaneIAP/club_info.jsp?userID&accessToken");
    Check(ClubUpdate(), "TolvaneIAP/club_check_update.jsp?userID&accessToken");
    Check(SearchClubs{.txtSearch = "Dune"}, "TolvaneIAP/club_search_2.jsp?userID&accessToken&txtSearch=Dune&time=0");
    Check(CreateClub{.name = "Dunes", .title = "Sand", .isPublic = false, .memberName = "Ann", .once = "7"},
          "TolvaneIAP/"
          "club_create.jsp?userID&accessToken&name=Dunes&title=Sand&description=&isPublic=False&memberName=Ann&once=7");
    Check(JoinClub{.club = "Dunes", .name = "Ann"},
          "TolvaneIAP/club_join.jsp?userID&accessToken&club=Dunes&password=&name=Ann");
    Check(LeaveClub(), "TolvaneIAP/club_leave.jsp?userID&accessToken");
    Check(LockClub{.clubID = 3, .isPublic = true},
          "TolvaneIAP/club_lock.jsp?userID&accessToken&clubID=3&isPublic=True");
    Check(KickFromClub{{"bob", "cem"}}, R"(TolvaneIAP/club_kick.jsp?userID&accessToken&memberIDs=["bob","cem"])");
    Check(RenameClubMember{"Ann"}, "TolvaneIAP/club_member_name.jsp?userID&accessToken&name=Ann");
    const ClubEventWish event{.club = "3", .type = RizidClubEventType::Gold, .title = "Go", .once = "7"};
    Check(CreateClubEvent{event},
          "TolvaneIAP/event_create.jsp?userID&accessToken&club=3&type=2&title=Go&description=&once=7");
    UpgradeClubEvent better{event};
    better.event = "5";
    better.image.bytes = "PNG";
    Check(
        better,
        "TolvaneIAP/event_upgrade.jsp?userID&accessToken&club=3&event=5&type=2&title=Go&description=&once=7&image=PNG");
    Check(ClubEventScores(), "Tolvane/get_score_event.jsp?userID&accessToken");

    // What is told
    Check(NewsInGarages{"EN"}, "TolvaneInfo/get_news.jsp?language=EN");
    Check(NewsInLevels{"EN"}, "TolvaneInfo/get_news_2.jsp?language=EN");
    Check(TalkToSupport{.playerName = "Ann", .playerEmail = "a@b.c", .from = 2},
          "TolvaneInfo/PostSupport?userID&accessToken&playerName=Ann&playerEmail=a@b.c&from=2");
    Check(TalkToSupport{.message = "Help", .once = "7"},
          "TolvaneInfo/PostSupport?userID&accessToken&playerName=&playerEmail=&from=0&message=Help&once=7");
    Check(UnreadSupport{"ann"}, "TolvaneInfo/UnreadSupport?userID");
    Check(GetSchedule{"ann"}, "TolvaneIAP/get_schedule_event.jsp?userID");
    Check(SearchPlayers{"an"}, "TolvaneSearch/search.jsp?name=an");
    Check(GetWordFilter{"12"}, "TolvaneReview/get_word_filter.jsp?time=12");
    Check(InspectPlayer{"bob"}, "TolvaneIAP/player_inspect.jsp?userID&accessToken&playerID=bob");
    Check(BanPlayer{.playerID = "bob", .avatarBan = "false", .pmBan = "true", .period = "-1", .reason = "spam"},
          "TolvaneIAP/"
          "player_inspect_action.jsp?userID&accessToken&playerID=bob&avatarBan=false&pmBan=true&period=-1&reason=spam");
    Check(ReportUser{.targetUserID = "bob"}, "TolvaneIAP/user_report.jsp?userID&accessToken&type=0&targetUserID=bob");
    Check(ReportPlayer{.token = "t", .name = "Ann", .to = "bob", .comment = "He swears"},
          "TolvaneReview/add_report.jsp?userID&accessToken&token=t&name=Ann&to=bob&comment=He swears");
}

TEST_CASE("each question says which game asks, and whether its player has signed in") {
    Content::Open(CONTENT);
    const auto said = [] {
        std::string text;
        for (const auto& [name, value] : WithGame({}).fields) text += Text(name, '=', value, '&');
        return text;
    };
    const std::string game = Text("bundle=com.meridane.ostrevan&bundleVersion=", GameConfig::bundleVersion(),
                                  "&bundleVersionCode=", GameConfig::androidBundleVersionCode());
    CHECK(said() == game + "&NoAuth=true&");
    Account::SignIn();
    CHECK(said() == game + "&NoAuth=false&");
    Account::SignOut();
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

TEST_CASE("records travel in plain letters, and what nobody has said yet is null") {
    const IMMessage said{.to = "bob", .message = "\\u00e9 é\n\u0646 \U0001F600"};
    const std::string frame = FrameText(said);
    CHECK(frame ==
          R"(IMMessage:{"shortMessage":"","type":"","time":null,"userID":null,"name":"","to":"bob","toName":"",)"
          R"("message":"\\u00e9 \u00E9\n\u0646 \uD83D\uDE00"})");
    const auto heard = FromJson<IMMessage>(frame.substr(frame.find('{')));
    CHECK(heard.value().message == said.message);
    CHECK(heard->time.empty());
}
