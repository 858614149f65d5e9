/*
 * Puts requests to the backend as the game does, form fields sent to a path, and checks the
 * replies against what the rules of clubs, rewards, gifts, competitions and moderation demand.
 * Cases build an Asked of their own, with its own folder and database, so nothing carries over
 * between them. Players exist simply by asking or driving under a name. Time isn't waited for: a
 * case rewrites a stored day, week or event end through services.store.Change and asks again.
 * Where two processes matter, or the end of a week, a second Services is opened on the same file.
 * A Refusal arrives as an exception, while a wish that is merely denied comes back as a reply with
 * an error text.
 */
#include "game/backend/messages/Boards.h"
#include "game/backend/messages/Chat.h"
#include "game/backend/messages/Done.h"
#include "game/backend/messages/Gifts.h"
#include "game/backend/messages/News.h"
#include "game/backend/messages/Profile.h"
#include "game/backend/messages/Reports.h"
#include "game/backend/messages/Rewards.h"
#include "game/backend/scoring/PostGameData.h"
#include "platform/base/BinaryStream.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "services/LocalClock.h"
#include "services/answers/Answers.h"
#include "services/answers/Clubs.h"
#include "services/answers/Competitions.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"
#include "services/answers/Rewards.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>
#include <future>
#include <latch>

namespace {

// The tests reach into a player's day record through this copy, so it has to keep step with the
// one that the services use; otherwise SetLastDay would change something that they don't read.
struct StoredDays { // as the services keep them
    std::string id;
    // The day in last is a number as Period counts days, not a date.
    int rewardDays = 0, consecutiveDays = 0, last = 0;
    // Seconds of the LocalClock, kept beside the day number so that a gap can be measured in hours
    // as well.
    std::int64_t came = 0;

    // The id is left out of the fields: it is the key that Change is given.
    static void Describe(Description<StoredDays>& days) {
        days.Fields<&StoredDays::rewardDays, &StoredDays::consecutiveDays, &StoredDays::last, &StoredDays::came>();
    }
};

// One database with its services, and the shortcuts through which the cases talk to it. Another
// Services may be opened on the same file while this one lives.
struct Asked {
    // Must stand before services: members are built in this order and destroyed in reverse, so the
    // folder exists before the database is opened in it, and the database is closed before the
    // folder goes.
    TemporaryFolder folder;
    Services services{folder.path / "services.sqlite"};

    // Sends the form in the player's name and reads the answer as a Reply. What AnswerTo throws
    // passes through, which is how the cases catch a Refusal.
    template <class Reply>
    Reply Ask(const std::string& path, const std::string& player, Form form = {}) {
        // The token follows from the name, so a player has the same one in each request; cases
        // that call AnswerTo themselves must spell it alike. Insert leaves fields alone that the
        // form has already, so a case can set its own.
        form.insert({{"userID", player}, {"user", player}, {"accessToken", "secret of " + player}});
        // An answer that can't be read as a Reply makes value() throw, and the case fails here
        // instead of going on with an empty one.
        return FromJson<Reply>(AnswerTo(path, form, services)).value();
    }

    /// Empty when his wish has come true.
    std::string AskClub(const std::string& page, const std::string& player, const Form& form = {}) {
        // Reads nothing but the error, so it also serves pages whose full reply has another type,
        // such as club_create.jsp. Who needs the club itself calls Ask with that type.
        return Ask<ClubReply>("/TolvaneIAP/" + page, player, form).error;
    }

    InfoClubReply ClubsOf(const std::string& player) { return Ask<InfoClubReply>("/TolvaneIAP/club_info.jsp", player); }

    /// He picks up so many crates, each worth 10 XP.
    void Drive(const std::string& player, int crates, SessionV0::GameMode mode = SessionV0::GameMode::Free) {
        // One drive is one binary file of records, sent as the field "actions": first the start of
        // the session with its mode, then a record for each crate. Drive("bob", 3) thus brings 30
        // XP.
        BinaryWriter file;
        // The time goes up with each record and isn't set back between drives or players.
        GameRecord{.type = RecordType::SessionStartedV2, .Time = ++time, .mode = std::uint8_t(mode)}.Write(file);
        for (int i = 0; i < crates; ++i)
            GameRecord{.type = RecordType::ItemCollectedV0, .Time = ++time, .item = 2}.Write(file);
        if (mode == SessionV0::GameMode::ClubEvent) // an eagle sits down on his car, which wins nobody an event
            GameRecord{.type = RecordType::FalconSitsOnCarHoodV1, .Time = ++time}.Write(file);
        // The player's id is also his name here, so boards show "ann" as "ann" until a case
        // renames her.
        Ask<PostGameDataReturn>("/Tolvane/PostGameData", player, {{"actions", file.Take()}, {"userName", player}});
    }

    /// They wait for him until he claims them.
    std::vector<Reward> RewardsOf(const std::string& player) {
        return Ask<RewardsReplay>("/TolvaneIAP/get_rewards.jsp", player).WinRewards;
    }
    std::ptrdiff_t CountRewards(const std::string& player, std::string_view type) {
        return std::ranges::count(RewardsOf(player), type, &Reward::Type);
    }

    // Makes it look as if the player last came daysAgo days and hoursAgo hours ago. The two
    // needn't agree. By default the hours are 1000, some 41 days, so that the day number alone
    // decides; a negative daysAgo puts the last day into the future.
    void SetLastDay(const std::string& player, int daysAgo, int hoursAgo = 1000) {
        services.store.Change<StoredDays>(player, [&](StoredDays& days) {
            // With daysAgo 1 this is yesterday, with -1 tomorrow.
            days.last = Period::Current().day - daysAgo;
            days.came = LocalClock::Seconds() - hoursAgo * 3600;
        });
    }

    // Seconds in the records' own clock. It is raised before use, so the first record has 1.
    double time = 0;
};

} // namespace

TEST_CASE("a club is founded, locked, joined by its number, and left") {
    Asked asked;
    // The name has spaces around it and the member's name is nothing but one: the first must be
    // trimmed, as bob's tries below show, and the second counts as no name at all.
    const auto created = asked.Ask<CreateClubReply>(
        "/TolvaneIAP/club_create.jsp", "ann", {{"name", " Dune Foxes "}, {"isPublic", "False"}, {"memberName", " "}});
    // The lines below look into the club, so the case has to stop here if there is none.
    REQUIRE(created.club);
    const std::string pin = created.club->club_info.password;
    CHECK(pin.size() == 4);
    CHECK(!asked.AskClub("club_create.jsp", "bob", {{"name", "dune foxes"}}).empty()); // the name is taken
    CHECK(asked.AskClub("club_join.jsp", "bob", {{"club", "Dune Foxes"}}) == "Wrong password!");
    std::string arabicPin;
    // Turns the digits into Arabic-Indic ones, U+0660 to U+0669, which are D9 A0 to D9 A9 in
    // UTF-8: a '7' becomes D9 A7. Whoever types the password on such a keyboard must get in as
    // well.
    for (const char digit : pin) arabicPin += {'\xD9', char(0xA0 + digit - '0')};
    CHECK(asked.AskClub("club_join.jsp", "bob", {{"club", "Dune Foxes"}, {"password", arabicPin}}).empty());
    // His 30 XP put him before ann, who hasn't driven; her zero is also why the club's points
    // equal his alone.
    asked.Drive("bob", 3);
    const RizidClubInfo seen = asked.ClubsOf("bob").club_join.value();
    CHECK(seen.members.size() == 2);
    CHECK(seen.members[0].profileID == "bob"); // the best first
    CHECK(seen.club_info.point == seen.members[0].xp);
    CHECK(seen.members[1].name == "Player"); // she has none that others could see
    // A member who isn't the owner doesn't get to read the password.
    CHECK(seen.club_info.password.empty());
    CHECK(!asked.ClubsOf("bob").club_own);

    // Sending members away is for the owner; bob is merely a member.
    CHECK(!asked.AskClub("club_kick.jsp", "bob", {{"memberIDs", R"(["ann"])"}}).empty());
    CHECK(asked.AskClub("club_lock.jsp", "ann", {{"isPublic", "True"}}).empty());
    // She names herself too, which must neither fail nor keep bob in.
    CHECK(asked.AskClub("club_kick.jsp", "ann", {{"memberIDs", R"(["bob","ann"])"}}).empty());
    CHECK(!asked.ClubsOf("bob").club_join);
    CHECK(!asked.ClubsOf("bob").message.empty());
    // Looking at other clubs is what marks the message as read. ClubsOf alone doesn't, or the
    // check above would have used it up.
    asked.Ask<SearchClubReply>("/TolvaneIAP/club_search_2.jsp", "bob");
    CHECK(asked.ClubsOf("bob").message.empty());                                    // he has heard it
    CHECK(asked.AskClub("club_join.jsp", "bob", {{"club", "Dune Foxes"}}).empty()); // it's open now
    CHECK(asked.AskClub("club_leave.jsp", "ann").empty());
    // Leaving and owning are separate: she is no member any more, yet still has the club, whose
    // one member is bob.
    CHECK(asked.ClubsOf("ann").club_own->members.size() == 1);
    // Three letters in small type are enough, as the search goes by the beginning of the name.
    const auto found = asked.Ask<SearchClubReply>("/TolvaneIAP/club_search_2.jsp", "ann", {{"txtSearch", "dun"}});
    REQUIRE(found.rizidClubs.size() == 1);
    CHECK(found.rizidClubs[0].count == 1);
    // Search results carry no password, not even for the owner who asks here.
    CHECK(found.rizidClubs[0].club.password.empty());
}

TEST_CASE("who names cars without end is refused, and nothing of it is kept") {
    Asked asked;
    BinaryWriter file;
    // Each record names a different car, "car 0" to "car 1999", so a list of cars that took them
    // all would grow with whatever a game sends.
    for (int i = 0; i < 2000; ++i)
        GameRecord{.type = RecordType::SessionStartedV2, .Time = i + 1.0, .text = Text("car ", i)}.Write(file);
    CHECK_THROWS_AS(asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"actions", file.Take()}}), Refusal);
    // The refusal has to come before anything is stored, or undo it: not even the first cars of
    // the file may remain.
    CHECK(asked.services.store.Find<StoredPlayer>("ann").cars.empty());
}

TEST_CASE("nobody finds out a club's password by trying, under however many names") {
    Asked asked;
    const auto created =
        asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Dunes"}, {"isPublic", "False"}});
    const std::string pin = created.club.value().club_info.password;
    const auto join = [&](const std::string& player, const std::string& password) {
        const Form form{{"club", "Dunes"}, {"password", password}};
        return asked.AskClub("club_join.jsp", player, form);
    };
    // Each stranger tries once, so a count per player would stay at one; the tries have to be
    // counted for the club. "999" can't be right by chance, as a password has four digits.
    for (int i = 0; i < 50; ++i) CHECK(join(Text("stranger ", i), "999") == "Wrong password!");
    // Even the right password is turned down now. If it were let through, guessing could simply go
    // on until it worked.
    const std::string answer = join("bob", pin);
    CHECK(answer.starts_with("Too many"));
    // Right and wrong get the very same words, so the answer doesn't tell that the password was
    // the right one.
    CHECK(join("bob", "999") == answer);
    // Once the club is open there is nothing left to guess, and the limit must not keep people
    // out.
    asked.AskClub("club_lock.jsp", "ann", {{"isPublic", "True"}});
    CHECK(join("bob", "").empty());
}

TEST_CASE("a full club takes in only its owner, who had left it") {
    Asked asked;
    const int club =
        asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Dunes"}}).club.value().club_info.ID;
    // She has to be outside before the club fills up, for her return to be the special case.
    CHECK(asked.AskClub("club_leave.jsp", "ann").empty());
    Store& store = asked.services.store;
    // Fills the club exactly to its limit by writing the members into the store, without sending a
    // request for each.
    store.Together([&] {
        for (int i = 0; i < MostClubMembers; ++i)
            store.Change<StoredMember>(Text("member ", i), [&](StoredMember& stored) { stored.member.clubID = club; });
    });
    CHECK(asked.AskClub("club_join.jsp", "bob", {{"club", "Dunes"}}) == "The club is full");
    // The same full club that has just turned bob away takes the owner back, one beyond the limit.
    CHECK(asked.AskClub("club_join.jsp", "ann", {{"club", "Dunes"}}).empty());
    CHECK(asked.AskClub("club_join.jsp", "member 5", {{"club", "Dunes"}}).empty()); // he is in it, and didn't hear so
    const auto seen = asked.ClubsOf("ann").club_join.value();
    // The list must hold her, though she is the one too many, and must not hold her twice.
    CHECK(std::ranges::count(seen.members, "ann", &RizidClubMember::profileID) == 1);
}

TEST_CASE("clubs are found by how their names begin, in capitals or not") {
    Asked asked;
    // The first entry is spelled as a std::pair to give the list its type; the others can then be
    // bare braces. The names hold letters of more than one byte, where folding capitals byte by
    // byte would go wrong.
    for (const auto& [owner, name] : {std::pair("ann", "Ángeles de España"), {"bob", "ñus"}, {"cem", "نادي الصقور"}})
        asked.AskClub("club_create.jsp", owner, {{"name", name}});
    // Capitals and spaces around the text make no difference, but accents do: "angeles" finds
    // nobody, though "ángeles" would find ann's club.
    for (const auto& [text, owner] : {std::pair("ángeles de españa", "ann"),
                                      {"ÁNGELES DE ESPAÑA", "ann"},
                                      {" Ñ ", "bob"},
                                      {"نادي", "cem"},
                                      {"angeles", ""}}) {
        CAPTURE(text);
        // Strings the owners together, so a second club found by mistake shows up as well: ann's
        // and bob's would give "annbob" and not match.
        std::string found;
        const Form search{{"txtSearch", text}};
        for (const auto& one : asked.Ask<SearchClubReply>("/TolvaneIAP/club_search_2.jsp", "ann", search).rizidClubs)
            found += one.club.ownerId;
        CHECK(found == owner);
    }
}

TEST_CASE("who may write no messages names no clubs, and who may show no pictures none of events") {
    Asked asked;
    // Both pages are read as an EventReply, since all that counts here is the error.
    const auto errorOf = [&](const char* path, const Form& form) {
        return asked.Ask<EventReply>(std::string("/TolvaneIAP/") + path, "ann", form).error;
    };
    const auto ban = [&](const std::function<void(Bans&)>& change) {
        asked.services.store.Change<Bans>("ann", change);
    };
    // The ban ends at a time in milliseconds, here a minute from now, which is longer than the
    // case takes.
    ban([](Bans& bans) { bans.messagesUntil = Calendar::Milliseconds() + 60'000; });
    CHECK(!errorOf("club_create.jsp", {{"name", "Rude word"}}).empty());
    // Takes the first ban back and sets the other, so that the two are tested apart from one
    // another.
    ban([](Bans& bans) {
        bans.messagesUntil = 0;
        bans.avatar = true;
    });
    CHECK(errorOf("club_create.jsp", {{"name", "Foxes"}}).empty());
    // The picture alone is the reason to refuse. The next line sends the same event without it and
    // succeeds, which also shows that the refused one wasn't kept: a club can't begin a second
    // event while one runs.
    CHECK(!errorOf("event_create.jsp", {{"type", "0"}, {"title", "Go"}, {"image", "\x89PNG"}}).empty());
    CHECK(errorOf("event_create.jsp", {{"type", "0"}, {"title", "Go"}}).empty());
}

TEST_CASE("there are clubs to join from the first day, which are nobody's to take") {
    Asked asked;
    const auto search = [&](const std::string& text) {
        return asked.Ask<SearchClubReply>("/TolvaneIAP/club_search_2.jsp", "ann", {{"txtSearch", text}}).rizidClubs;
    };
    // An empty text finds all clubs, and nobody has founded one in this new database.
    REQUIRE(search("").size() == 3);
    const RizidClub best = search("")[0].club;
    const Form form{{"club", best.name}};
    CHECK(asked.AskClub("club_join.jsp", "ann", form).empty());
    const auto joined = asked.ClubsOf("ann").club_join;
    REQUIRE(joined);
    // Ann and two who were there before her.
    CHECK(joined->members.size() == 3);
    CHECK(joined->club_event);
    // She brings no points of her own, so the sum must be what the search showed.
    CHECK(joined->club_info.point == best.point);
    // The owner's id is visible to everybody in the search, but asking under it must fail, or
    // anybody could take the club over by using that name.
    CHECK_THROWS(asked.ClubsOf(best.ownerId));
}

TEST_CASE("in a club's event counts what its members win in games for it") {
    Asked asked;
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    asked.AskClub("club_join.jsp", "bob", {{"club", "Foxes"}});
    // Before the event begins, so these 10 XP must not turn up in its scores.
    asked.Drive("bob", 1);
    const auto event = [&](const char* path, const char* type) {
        return asked.Ask<EventReply>(std::string("/TolvaneIAP/") + path, "ann", {{"type", type}, {"title", "Go"}});
    };
    CHECK(event("event_create.jsp", "1").error.empty());
    CHECK(!event("event_create.jsp", "1").error.empty());
    // It has type 1 already, so an upgrade to 1 is none.
    CHECK(!event("event_upgrade.jsp", "1").error.empty());
    CHECK(event("event_upgrade.jsp", "3").club_event->numberOfWinners == 5);
    const auto scores = [&] { return asked.Ask<GetScoreResult>("/Tolvane/get_score_event.jsp", "bob").scores; };
    CHECK(scores().empty());
    // During the event, but in an ordinary game: that doesn't count either.
    asked.Drive("bob", 2);
    CHECK(scores().empty());
    asked.Drive("bob", 3, SessionV0::GameMode::ClubEvent);
    REQUIRE(scores().size() == 1);
    CHECK(scores()[0].guid == "bob");
    // Three crates of 10 XP in a game for the club. The two drives before add nothing, and neither
    // does the eagle that Drive puts into this mode.
    CHECK(scores()[0].score == 30);
}

TEST_CASE("the best of a club's event get their prize once, when it is over") {
    Asked asked;
    const auto found = asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}});
    for (const char* const player : {"bob", "eve"}) asked.AskClub("club_join.jsp", player, {{"club", "Foxes"}});
    const auto create = [&] {
        return asked.Ask<EventReply>("/TolvaneIAP/event_create.jsp", "ann", {{"type", "0"}, {"title", "Go"}}).error;
    };
    // Asks for the player's clubs before counting, so that an event that has ended in the meantime
    // is noticed first.
    const auto prizesOf = [&](const std::string& player) {
        asked.ClubsOf(player);
        return asked.CountRewards(player, "ClubEvent");
    };
    CHECK(create().empty());
    asked.Drive("ann", 1, SessionV0::GameMode::ClubEvent);
    asked.Drive("bob", 2, SessionV0::GameMode::ClubEvent);
    CHECK(prizesOf("bob") == 0);
    // Moves the event's end into the past. It is stored as text in milliseconds, hence the factor
    // 1000; the start stays as it is.
    const auto endedBefore = [&](int seconds) {
        asked.services.store.Change<StoredClub>(std::to_string(found.club->club_info.ID), [&](StoredClub& club) {
            club.event->end = Text(Calendar::Milliseconds() - seconds * 1000);
        });
    };
    endedBefore(1);
    // Asked twice on purpose: the second look at the same ended event must not bring a second
    // prize.
    CHECK(prizesOf("bob") == 1);
    CHECK(prizesOf("bob") == 1);
    CHECK(prizesOf("ann") == 0); // only one wins in a free event
    // The event ended a second ago, and the game was still under way then. Her 10 and 50 XP make
    // 60 against bob's 20, so she earns the prize of a free event as well, and his isn't taken
    // back.
    asked.Drive("ann", 5, SessionV0::GameMode::ClubEvent);
    CHECK(prizesOf("ann") == 1); // she was still driving for it
    CHECK(prizesOf("bob") == 1);
    // Twenty minutes. Somewhere between this and the one second above lies the time in which late
    // drives are still taken; eve's 500 XP would otherwise beat both.
    endedBefore(1200);
    asked.Drive("eve", 50, SessionV0::GameMode::ClubEvent);
    CHECK(prizesOf("eve") == 0); // too late
    // An event that is over must not stand in the way of a new one.
    CHECK(create().empty());
}

TEST_CASE("a club's event that began while a clock was a year ahead is over") {
    Asked asked;
    const auto found = asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "ann", {{"name", "Foxes"}});
    const auto create = [&] {
        return asked.Ask<EventReply>("/TolvaneIAP/event_create.jsp", "ann", {{"type", "0"}, {"title", "Go"}}).error;
    };
    REQUIRE(create().empty());
    asked.services.store.Change<StoredClub>(std::to_string(found.club->club_info.ID), [](StoredClub& club) {
        // Shifts both ends of the event by the same year, as if the clock had been wrong when it
        // was created. Calendar::Day is in milliseconds, like the stored times. Looking at the end
        // alone, the event would run for another year.
        for (std::string* const time : {&club.event->start, &club.event->end})
            *time = Text(std::stoll(*time) + 365 * Calendar::Day);
    });
    CHECK(!asked.ClubsOf("ann").club_own.value().club_event);
    // The event with the impossible start mustn't block the club either.
    CHECK(create().empty());
}

TEST_CASE("who leaves a club or is sent away keeps what he has won in its event, and goes on with it") {
    Asked asked;
    const auto scoreOf = [&](const std::string& player) {
        // Adds up all lines of the player, so that one who appears as a member and as a former
        // member shows 40 instead of 20.
        int score = 0; // listed twice he would have both
        for (const ScoreRecord& one : asked.Ask<GetScoreResult>("/Tolvane/get_score_event.jsp", "ann").scores)
            if (one.guid == player) score += one.score;
        return score;
    };
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    asked.AskClub("club_create.jsp", "eve", {{"name", "Owls"}});
    asked.AskClub("event_create.jsp", "ann", {{"type", "1"}, {"title", "Go"}});
    for (const char* const player : {"bob", "cem"}) {
        asked.AskClub("club_join.jsp", player, {{"club", "Foxes"}});
        asked.Drive(player, 2, SessionV0::GameMode::ClubEvent);
    }
    // The two ways out: bob is sent away, and cem goes by joining another club.
    asked.AskClub("club_kick.jsp", "ann", {{"memberIDs", R"(["bob"])"}});
    asked.AskClub("club_join.jsp", "cem", {{"club", "Owls"}});
    CHECK(scoreOf("bob") == 20);
    CHECK(scoreOf("cem") == 20);
    asked.AskClub("club_join.jsp", "bob", {{"club", "Foxes"}});
    asked.Drive("bob", 1, SessionV0::GameMode::ClubEvent);
    // Back in the club he goes on from his 20; starting from zero he would have 10 now.
    CHECK(scoreOf("bob") > 20);
    // The Foxes are the first club founded here and have the number 1. An end of "1" is a
    // millisecond after the beginning of 1970, so the event is long over, late drives included.
    asked.services.store.Change<StoredClub>("1", [](StoredClub& club) { club.event->end = "1"; });
    asked.ClubsOf("ann");
    // He is second behind bob and with the Owls by now, but the prize still reaches him.
    CHECK(asked.CountRewards("cem", "ClubEvent") == 1);
}

TEST_CASE("no club has a name that people take for another one's") {
    Asked asked;
    const auto found = [&](const std::string& player, const std::string& name) {
        return asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", player, {{"name", name}}).error;
    };
    CHECK(found("ann", "Iron Foxes 10").empty());
    CHECK(found("eve", "Águilas").empty());
    // Differs from eve's club in the capital letter alone, which has an accent and more than one
    // byte.
    CHECK(found("bob", "águilas") == "There is a club of that name");
    // In turn: other capitals, a small L for the I, Cyrillic letters that look Latin, letters in
    // place of the digits 1 and 0, and a space of no width. To the eye they are the same name, so
    // a plain comparison of bytes isn't enough.
    for (const char* const alike :
         {"IRON FOXES 10", "lron Foxes 10", "Iron Fохes 10", "Iron Foxes lO", "Iron\u200B Foxes 10"})
        CHECK_MESSAGE(found("bob", alike) == "There is a club of that name", alike);
    // One digit that can be seen to differ makes another name. Likeness must not go so far as to
    // refuse this.
    CHECK(found("bob", "Iron Foxes 11").empty());
}

TEST_CASE("a reward is claimed once, whoever asks and however often") {
    Asked asked;
    asked.Drive("ann", 1);
    const auto open = [&] { return asked.RewardsOf("ann"); };
    REQUIRE(open().size() == 1); // the first drive
    const std::string id = Text(open()[0].ID), product = open()[0].Rewards[0];
    // Both fields are JSON lists that belong together by position: the first product is chosen for
    // the first number.
    const auto claim = [&](const std::string& player, const std::string& ids, const std::string& products) {
        const Form form{{"competitionIDs", ids}, {"products", products}};
        return asked.Ask<CompetitionClaimReplay>("/TolvaneIAP/claim_reward.jsp", player, form).Error;
    };
    // Somebody else's reward gets the same answer as one that is gone, so bob doesn't learn that
    // it is waiting for ann.
    CHECK(claim("bob", '[' + id + ']', "[\"" + product + "\"]") == "it is claimed already");
    CHECK(claim("ann", '[' + id + ']', R"(["windracer"])") == "that isn't offered");
    // The same reward twice in one request. The request fails as a whole and nothing is handed
    // out, as the claim below can still succeed.
    CHECK(claim("ann", '[' + id + ',' + id + ']', "[\"" + product + "\",\"" + product + "\"]") ==
          "it is claimed already");
    // The field "once" names this one attempt. A game that got no answer sends the same again, and
    // must hear that it worked, not that the reward is gone.
    const Form lost{
        {"competitionIDs", '[' + id + ']'}, {"products", "[\"" + product + "\"]"}, {"once", "until its answer comes"}};
    for (int tries = 0; tries < 2; ++tries)
        CHECK(asked.Ask<CompetitionClaimReplay>("/TolvaneIAP/claim_reward.jsp", "ann", lost).Error.empty());
    // Without that name it is a new wish, and for that the reward is gone.
    CHECK(claim("ann", '[' + id + ']', "[\"" + product + "\"]") == "it is claimed already");
    CHECK(open().empty());
}

// Declared at global scope, outside the unnamed namespace above, where they would be other
// functions belonging to this file alone. The parameters must match those of the services, or
// linking fails.
CompetitionClaimReplay Answer(const Questions::ClaimRewards& wish, const std::string& account, Services& services);
ResponseGiftReply Answer(const Questions::AnswerGift& wish, const std::string& account, Services& services);

TEST_CASE("services that end before they have answered give the answer to who asks again") {
    Asked asked;
    // Both need to be known to the services: ann has a reward to claim from her first drive, and a
    // gift can be sent only to a player who exists.
    for (const char* const player : {"ann", "bob"}) asked.Drive(player, 1);
    const Reward won = asked.RewardsOf("ann").at(0);
    // The last value is the name of the attempt, the same that the form below sends as "once".
    const Questions::ClaimRewards claim{{won.ID}, {won.Rewards[0]}, "claim"};
    // Calls the function behind the page directly, so the wish is carried out but AnswerTo never
    // sees the reply. That is the state after services stop in between.
    REQUIRE(Answer(claim, "ann", asked.services).Error.empty()); // which nobody hears
    CHECK(Answer(claim, "ann", asked.services).Error.empty());   // also when answers are no longer kept
    // The name of an attempt belongs to its player: bob can't use ann's to have her reward.
    CHECK(!Answer(claim, "bob", asked.services).Error.empty());
    // Now the same attempt comes through the front door, as a game would repeat it after the
    // services are back.
    const Form claimAgain{{"competitionIDs", Text('[', won.ID, ']')},
                          {"products", Text("[\"", won.Rewards[0], "\"]")},
                          {"once", "claim"}};
    CHECK(asked.Ask<CompetitionClaimReplay>("/TolvaneIAP/claim_reward.jsp", "ann", claimAgain).Error.empty());

    const Form gift{{"to", "ann"}, {"productID", "windracer"}};
    const int number = asked.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "bob", gift).giftID;
    REQUIRE(Answer(Questions::AnswerGift{number, GiftStatus::STATUS_ACCEPTED, "gift"}, "ann", asked.services)
                .error.empty());
    const Form acceptAgain{
        {"giftID", Text(number)}, {"status", Text(int(GiftStatus::STATUS_ACCEPTED))}, {"once", "gift"}};
    CHECK(asked.Ask<ResponseGiftReply>("/TolvaneStore/gift_response.jsp", "ann", acceptAgain).error.empty());
}

TEST_CASE("who is far behind in a competition knows his place, too") {
    Asked asked;
    // 55 players with 20 XP each, all before ann with her 10. She is 56th, beyond the 50 whom Top
    // lists, so her rank must be found without that list.
    for (int i = 0; i < 55; ++i) asked.Drive("p" + std::to_string(i), 2);
    asked.Drive("ann", 1);
    const auto running = asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann");
    CHECK(running.Top.size() == 50);
    CHECK(running.Rank == 56);
    CHECK(running.Score == 10);
    // A player who hasn't driven has no place, which is 0 and not the last one.
    CHECK(asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "nobody").Rank == 0);
}

TEST_CASE("who runs the services gives the running competition a picture that leads to a page") {
    Asked asked;
    asked.services.moderators = {"mia"};
    const Form poster{
        {"image", "https://our.page/poster.jpg"}, {"image2", "https://our.page/big.jpg"}, {"link", "https://our.page"}};
    // The same form from an ordinary player is refused; only the name on the list of moderators
    // makes the difference.
    CHECK_THROWS_AS(asked.Ask<Done>("/TolvaneInfo/post_competition.jsp", "ann", poster), Refusal);
    asked.Ask<Done>("/TolvaneInfo/post_competition.jsp", "mia", poster);
    const auto running = asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann").Detail;
    CHECK(running.ImageURL == "https://our.page/poster.jpg");
    CHECK(running.ImageURL2 == "https://our.page/big.jpg");
    CHECK(running.CompetitionURL == "https://our.page");
    // Competitions are numbered by week, so one less is last week's. The picture belongs to the
    // running one and must not appear there.
    const Form last{{"id", Text(running.ID - 1)}};
    CHECK(asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann", last).Detail.ImageURL.empty());
}

TEST_CASE("two processes that claim a reward at the same moment get it once") {
    Asked one;
    one.Drive("ann", 1);
    // A second Services on the same file stands for another process: the two share nothing but the
    // database, so a lock in memory wouldn't help.
    Services other(one.folder.path / "services.sqlite");
    const Reward won = one.RewardsOf("ann").at(0);
    // Doesn't use Ask, which would send both claims to the same Services.
    const auto claim = [&](Services& services) {
        const Form form{{"userID", "ann"},
                        {"accessToken", "secret of ann"},
                        {"competitionIDs", Text('[', won.ID, ']')},
                        {"products", Text("[\"", won.Rewards[0], "\"]")}};
        return FromJson<CompetitionClaimReplay>(AnswerTo("/TolvaneIAP/claim_reward.jsp", form, services))->Error;
    };
    // Lets neither claim go before both threads have arrived, to bring them as close together as
    // possible.
    std::latch start(2);
    const auto atOnce = [&](Services& services) {
        start.arrive_and_wait();
        return claim(services);
    };
    // The launch policy matters: a deferred call would first run at get(), while the line below
    // waits at the latch for a partner who doesn't come.
    auto first = std::async(std::launch::async, [&] { return atOnce(one.services); });
    const std::string second = atOnce(other);
    // Exactly one of them has no error. Both empty would mean two rewards, both filled that the
    // reward was lost.
    CHECK(first.get().empty() != second.empty());
}

TEST_CASE("who drives for the first time gets something, even if he takes no cone") {
    Asked asked;
    BinaryWriter file;
    // The session begins and nothing else happens, so this drive brings no XP at all.
    GameRecord{.type = RecordType::SessionStartedV2, .Time = 1, .text = "StreetComet"}.Write(file);
    asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"actions", file.Take()}, {"userName", "ann"}});
    const auto won = asked.RewardsOf("ann");
    REQUIRE(won.size() == 1);
    CHECK(won[0].Message == "Your first drive!");
}

TEST_CASE("who keeps a replay for the first time may choose a helmet") {
    Asked asked;
    asked.Drive("ann", 1);
    const auto isOffered = [&] { return asked.CountRewards("ann", "FreeReward2") == 1; };
    // The first drive brings a reward of its own, but not this one; it takes the record of a
    // video.
    CHECK_FALSE(isOffered());
    BinaryWriter file;
    GameRecord{.type = RecordType::VideoRecordedV1, .Time = 1}.Write(file);
    asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"actions", file.Take()}, {"userName", "ann"}});
    CHECK(isOffered());
}

TEST_CASE("a club thanks its members for each day and for what they win for it, but not again after they left") {
    Asked asked;
    // Lists type and product of the club's rewards in one text each, leaving out others such as
    // that for the first drive.
    const auto thanks = [&] {
        std::vector<std::string> products;
        for (const Reward& reward : asked.RewardsOf("ann"))
            if (reward.Type.starts_with("ClubMember")) products.push_back(reward.Type + ' ' + reward.Rewards.at(0));
        return products;
    };
    const auto join = [&] { asked.AskClub("club_join.jsp", "ann", {{"club", "Dunes"}}); };
    asked.AskClub("club_create.jsp", "bob", {{"name", "Dunes"}, {"isPublic", "True"}});
    // 600 XP before she is a member. They must not count for the club, here or in its points
    // below.
    asked.Drive("ann", 60);
    join();
    // 490 XP in the club bring no thanks yet; the 600 after that make 1090 and bring one.
    asked.Drive("ann", 49);
    CHECK(thanks().empty());
    asked.Drive("ann", 60);
    CHECK(thanks() == std::vector<std::string>{"ClubMemberXP nos_2"});
    // The first visit just notes the day. It has to be set back to yesterday before the next visit
    // counts as another day.
    asked.Ask<DailyXpReply>("/Tolvane/get_daily_xp.jsp", "ann");
    asked.SetLastDay("ann", 1);
    asked.Ask<DailyXpReply>("/Tolvane/get_daily_xp.jsp", "ann");
    const std::vector<std::string> both{"ClubMemberXP nos_2", "ClubMemberDaily nos_2"};
    CHECK(thanks() == both);
    const auto club = asked.ClubsOf("ann").club_join;
    REQUIRE(club);
    // 490 and 600 XP from driving and 50 for coming back. The 600 from before she joined are
    // missing, as they should be.
    CHECK(club->club_info.point == 1140); // the day, too
    // Leaving and joining again starts her membership anew, but neither the 1100 XP that follow
    // nor the same day may be thanked for a second time.
    asked.AskClub("club_leave.jsp", "ann");
    join();
    asked.Drive("ann", 110);
    CHECK(thanks() == both);
}

TEST_CASE("who has seen enough films gets something, and a new goal") {
    Asked asked;
    // Reports so many films as seen and returns the goal that the game shows next.
    const auto see = [&](int films) {
        BinaryWriter file;
        for (int i = 0; i < films; ++i)
            GameRecord{.type = RecordType::VideoAdWatchedV1, .Time = ++asked.time, .flag = true}.Write(file);
        return asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"actions", file.Take()}})
            .ad_video_watched_max;
    };
    const auto count = [&] { return asked.CountRewards("ann", "AdWatch"); };
    // One short of the goal of 50, to catch it being reached too early. The fiftieth film then
    // brings the reward and moves the goal to 100.
    CHECK(see(49) == 50);
    CHECK(count() == 0);
    CHECK(see(1) == 100);
    // 53 films by now: beyond the old goal, which must not be rewarded again.
    CHECK(see(3) == 100);
    CHECK(count() == 1);
}

TEST_CASE("who comes back on another day gets something, once, and nothing for a day that he has had") {
    Asked asked;
    const auto comeBack = [&] { return asked.Ask<DailyXpReply>("/Tolvane/get_daily_xp.jsp", "ann"); };
    const auto open = [&] { return asked.RewardsOf("ann").size(); };
    const auto setLast = [&](int daysAgo) { asked.SetLastDay("ann", daysAgo); };
    CHECK(comeBack().RewardXP == 0); // he has only just come
    CHECK(open() == 0);
    setLast(1);
    // The second day in a row: 50 XP, and a reward that waits to be claimed. Coming again on the
    // same day, below, adds nothing.
    const DailyXpReply second = comeBack();
    CHECK(second.RewardXP == 50);
    CHECK(second.TotalXP == 50);
    CHECK(second.ConsecutiveDays == 2);
    CHECK(comeBack().RewardXP == 0);
    CHECK(open() == 1);
    // The last day is tomorrow then. It was paid for already, so neither today nor the day itself
    // may bring something again.
    setLast(-1); // the clock was ahead yesterday
    CHECK(comeBack().RewardXP == 0);
    // A day so far ahead can't be waited for, or the player would get nothing for more than a
    // year. It is dropped, and he is paid as usual.
    setLast(-400); // and once a year ahead
    CHECK(comeBack().RewardXP == 50);
    // A day was missed in between, so the count begins again at 1.
    setLast(2);
    CHECK(comeBack().ConsecutiveDays == 1);
    // Goes on from that 1: six more days lead to 7, and the one after it is 1 again.
    for (const int days : {2, 3, 4, 5, 6, 7, 1}) { // the eighth begins a new week
        setLast(1);
        CHECK(comeBack().ConsecutiveDays == days);
    }
    // From 23:00 on one day to 01:00 two days later are 26 hours. By day numbers a day is missing,
    // but so short a gap still continues the row, from 1 to 2.
    asked.SetLastDay("ann", 2, 26); // an hour before midnight, and today an hour after it
    CHECK(comeBack().ConsecutiveDays == 2);
    // The same two days with 40 hours between them break the row, so the limit lies somewhere
    // between 26 and 40 hours.
    asked.SetLastDay("ann", 2, 40);
    CHECK(comeBack().ConsecutiveDays == 1);
}

TEST_CASE("what one gets for coming back waits in one reward, however many days it isn't claimed") {
    Asked asked;
    // Four visits, each followed by a night. The first one brings nothing, so three have to be
    // gathered in the single reward.
    for (int day = 0; day < 4; ++day) {
        asked.Ask<DailyXpReply>("/Tolvane/get_daily_xp.jsp", "ann");
        asked.SetLastDay("ann", 1);
    }
    const auto open = asked.RewardsOf("ann");
    REQUIRE(open.size() == 1);
    CHECK(open[0].Rewards == std::vector<std::string>{"nos_9", "smoke_9", "effect_9"});
}

TEST_CASE("a car goes from one player to another once, and back when it is refused") {
    Asked asked;
    // Makes bob known; a gift to a player whom the services haven't met is refused, as with
    // "nobody" below.
    asked.Drive("bob", 1);
    const auto give = [&](const std::string& to) {
        const Form form{{"productID", "windracer"}, {"to", to}};
        return asked.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "ann", form);
    };
    // How many of the first car in ann's inventory she can still give away.
    const auto left = [&] {
        return asked.Ask<InventoryReply>("/TolvaneStore/get_inventory.jsp", "ann").items[0].quantity;
    };
    const auto answer = [&](const std::string& player, int gift, const char* status) {
        const Form form{{"giftID", Text(gift)}, {"status", status}};
        return asked.Ask<ResponseGiftReply>("/TolvaneStore/gift_response.jsp", player, form).error;
    };
    CHECK(!give("nobody").error.empty());
    CHECK(left() == 1);
    const int first = give("bob").giftID;
    // The car leaves her when she sends it, not when he accepts. Otherwise she could offer the
    // same one to several players at once.
    CHECK(left() == 0);
    CHECK(!give("bob").error.empty());
    CHECK(!answer("ann", first, "1").empty()); // she can't take it herself
    CHECK(answer("bob", first, "2").empty());
    // Refusing brings it back, and so does the answer "4" below, so she can send it again.
    CHECK(left() == 1);
    // The inner call sends the car first, and its number goes straight into the answer.
    CHECK(answer("bob", give("bob").giftID, "4").empty()); // he has that car already
    CHECK(left() == 1);
    const int second = give("bob").giftID;
    CHECK(answer("bob", second, "1").empty());
    // An answer is final. Could he refuse after accepting, he would keep the car and she would
    // have hers back.
    CHECK(!answer("bob", second, "2").empty());
    CHECK(left() == 0);
    asked.Ask<Done>("/Tolvane/update_name.jsp", "ann", {{"name", "Annabel"}});
    const auto received = asked.Ask<InventoryReply>("/TolvaneStore/get_inventory.jsp", "bob").receiveRequests;
    // All three gifts are still listed: the refused one, the one he had already, and the accepted
    // one.
    REQUIRE(received.size() == 3);
    CHECK(received[0].fromName == "Annabel"); // also in what she gave before
}

TEST_CASE("two processes that answer a gift at the same moment answer it once") {
    Asked one;
    one.Drive("bob", 1);
    const Form gift{{"productID", "windracer"}, {"to", "bob"}};
    const int id = one.Ask<SendGiftReply>("/TolvaneStore/gift_send.jsp", "ann", gift).giftID;
    Services other(one.folder.path / "services.sqlite");
    std::latch start(2);
    const auto answer = [&](Services& services, const char* status) {
        const Form form{{"userID", "bob"}, {"accessToken", "secret of bob"}, {"giftID", Text(id)}, {"status", status}};
        // Waits after the form is complete, so that as little as possible lies between the start
        // and the two requests. It needs both calls to arrive, hence the separate thread below.
        start.arrive_and_wait();
        return FromJson<ResponseGiftReply>(AnswerTo("/TolvaneStore/gift_response.jsp", form, services))->error;
    };
    auto accepted = std::async(std::launch::async, [&] { return answer(one.services, "1"); });
    const std::string refused = answer(other, "2");
    const bool isAccepted = accepted.get().empty();
    // One answer has to win and the other has to fail, whichever comes first. What ann has left
    // must then fit the winner.
    CHECK(isAccepted != refused.empty());
    const auto left = one.Ask<InventoryReply>("/TolvaneStore/get_inventory.jsp", "ann").items[0].quantity;
    CHECK(left == (isAccepted ? 0 : 1)); // it is one player's, never both's
}

TEST_CASE("each climb has a time to beat, until a player is faster") {
    Asked asked;
    const auto dunes = asked.Ask<GetDuneResult>("/Tolvane/get_score_dune.jsp", "ann");
    const auto races = asked.Ask<GetRaceResult>("/Tolvane/get_score_race.jsp", "ann");
    // Nobody has driven yet, so the one time on each of these five boards comes from the services
    // themselves.
    for (const auto& best :
         {dunes.dune_scores, dunes.dune2_scores, races.race_scores, races.race2_scores, races.race3_scores})
        CHECK(best.size() == 1);

    BinaryWriter file;
    // Start at 10 and finish at 14.5 seconds: a climb of 4.5, fast enough to beat the time that
    // was set.
    GameRecord{.type = RecordType::DuneStartV0, .Time = 10}.Write(file);
    GameRecord{.type = RecordType::DuneFinishV1, .Time = 14.5}.Write(file);
    asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"actions", file.Take()}, {"userName", "Ann"}});
    const auto now = asked.Ask<GetDuneResult>("/Tolvane/get_score_dune.jsp", "ann").dune_scores;
    REQUIRE(now.size() == 2);
    CHECK(now[0].name == "Ann");
    // Here less is better. The time to beat stays on the board behind hers.
    CHECK(now[0].score < now[1].score);
}

TEST_CASE("boards are never empty, and a week's best are rewarded when it is over") {
    Asked asked;
    asked.Drive("ann", 100);
    const auto boards = asked.Ask<ScoreReplay>("/Tolvane/GetScore5", "ann");
    // Ann with her 1000 XP and five of the house's drivers, who fill up a board that would
    // otherwise show her alone.
    CHECK(boards.day_scores.size() == 6);
    CHECK(boards.day_scores[0].guid == "ann");
    const auto running = asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann", {{"list", "1"}});
    CHECK(running.Rank == 1);
    CHECK(running.Top.size() == 6); // the house's drivers are rivals
    // The form asks for past competitions too, but none has ended in a new database.
    CHECK(running.list.empty());
    CHECK(std::stoll(running.Detail.Start) <= Calendar::Milliseconds());
    CHECK(std::stoll(running.Detail.End) > Calendar::Milliseconds());

    // As if all that had been last week, and she had no name.
    asked.services.store.Change<StoredPlayer>("ann", [](StoredPlayer& player) {
        // Her totals stay, but now count as won in the week before, so that week's competition can
        // be ended without waiting for it.
        --player.lastWon.week;
        player.name.clear();
    });
    // Without a name she appears as "Player", and in one line only.
    const auto all = asked.Ask<ScoreReplay>("/Tolvane/GetScore5", "ann").overall_scores;
    CHECK(std::ranges::count(all, "Player", &ScoreRecord::name) == 1);
    // Opened anew on the same file, as after a restart. The second call of EndCompetitions finds
    // the week closed already and must not hand out another prize.
    Services later(asked.folder.path / "services.sqlite");
    EndCompetitions(later);
    EndCompetitions(later);
    CHECK(asked.CountRewards("ann", "Competition") == 1);
    const Form form{{"id", Text(running.Detail.ID - 1)}};
    CHECK(asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann", form).Top.size() == 1);
}

TEST_CASE("who is as good as the best of a week wins the same") {
    Asked asked;
    for (const char* const player : {"ann", "bob", "cem"}) {
        // Compares with a std::string, as two plain literals would be compared by address. Ann and
        // bob get 1000 XP each, cem 990.
        asked.Drive(player, player == std::string("cem") ? 99 : 100);
        asked.services.store.Change<StoredPlayer>(player, [](StoredPlayer& stored) { --stored.lastWon.week; });
    }
    Services later(asked.folder.path / "services.sqlite");
    EndCompetitions(later);
    const auto prizesOf = [&](const std::string& player) {
        const auto won = asked.RewardsOf(player);
        // Each of the three must have won something, as the result of find is used without a
        // check. The products are returned as a copy, since the list ends with this function.
        return std::ranges::find(won, "Competition", &Reward::Type)->Rewards;
    };
    CHECK(prizesOf("ann") == GrandPrizes());
    CHECK(prizesOf("bob") == GrandPrizes());
    CHECK(prizesOf("cem") != GrandPrizes());
    const Form last{{"id", Text(Period::Current().week - 1)}};
    // Two share the first place, so the next is third and nobody is second.
    for (const auto& [player, place] : {std::pair("ann", 1), {"bob", 1}, {"cem", 3}})
        CHECK(asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", player, last).Rank == place);
}

TEST_CASE("who leads a competition at its start doesn't win it by staying away") {
    Asked asked;
    asked.Drive("ann", 10);
    // Holds ann and the house's drivers, all of whom have to be moved to last week together.
    const auto top = asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann").Top;
    for (const ScoreRecord& driver : top)
        asked.services.store.Change<StoredPlayer>(driver.guid, [&](StoredPlayer& player) {
            --player.lastWon.week;
            // Leaves her rivals with 1 XP against her 100, as early in a week. She still ends up
            // third, so the house's drivers have to be reckoned with what they would have reached
            // by the end, not with what stands in the store.
            if (driver.guid != "ann") player.totals.competition_xp = 1; // as on a Monday
        });
    Services later(asked.folder.path / "services.sqlite");
    EndCompetitions(later);
    const Form last{{"id", Text(Period::Current().week - 1)}};
    CHECK(asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann", last).Rank == 3);
}

TEST_CASE("another edition of the game has boards of its own, once somebody plays it") {
    Asked asked;
    const auto best = [&](const char* bundle) {
        return asked.Ask<ScoreReplay>("/Tolvane/GetScore5", "ann", {{"bundle", bundle}});
    };
    // In the ordinary edition; these 7000 XP must not show on another edition's board.
    asked.Drive("ann", 700);
    // Asking for a board isn't playing: until a game of that edition has sent something, it has
    // neither entries nor a place in the list of editions.
    CHECK(best("com.halvex.vantrel").overall_scores.empty());
    CHECK(best("com.meridane.ostrevan").editions.empty());
    asked.Ask<PostGameDataReturn>("/Tolvane/PostGameData", "ann", {{"bundle", "com.halvex.vantrel"}});
    // The edition itself, one that nobody plays, and a word for no edition in particular: all
    // three lead to the one board that exists.
    for (const char* const bundle : {"com.halvex.vantrel", "com.meridane.ostrevan", "any"}) {
        CAPTURE(bundle);
        const ScoreReplay reply = best(bundle);
        CHECK(reply.rank == 1);
        // The account carries its edition behind "_#$_", which keeps it apart from plain "ann" and
        // her 7000 XP.
        CHECK(reply.overall_scores.at(0).guid == "ann_#$_com.halvex.vantrel");
        CHECK(reply.editions == std::vector<std::string>{"com.halvex.vantrel"});
    }
    // No drivers of the house here, unlike on the ordinary board.
    CHECK(best("com.halvex.vantrel").overall_scores.size() == 1);
}

TEST_CASE("who only looks in wins no competition") {
    Asked asked;
    asked.Drive("ann", 1);
    asked.SetLastDay("ann", 1);
    asked.Ask<DailyXpReply>("/Tolvane/get_daily_xp.jsp", "ann");
    const auto running = asked.Ask<CompetitionReply>("/Tolvane/get_competition_2.jsp", "ann");
    // The 50 XP for coming back are missing from the score: a competition counts what is won by
    // driving.
    CHECK(running.Score == 10);
    // With 10 XP she stands behind at least three rivals, and the end of the week must not change
    // that in her favour.
    CHECK(running.Rank > 3);
    for (const ScoreRecord& rival : running.Top)
        asked.services.store.Change<StoredPlayer>(rival.guid, [](StoredPlayer& player) { --player.lastWon.week; });
    Services later(asked.folder.path / "services.sqlite");
    EndCompetitions(later);
    CHECK(asked.CountRewards("ann", "Competition") == 0);
}

TEST_CASE("what one gets for coming back takes neither last week's prize nor a milestone away") {
    Asked asked;
    // 980 XP: the 50 for coming back lift her over 1,000 without a drive, and the milestone must
    // not get lost on the way.
    asked.Drive("ann", 98);
    asked.SetLastDay("ann", 1);
    asked.services.store.Change<StoredPlayer>("ann", [](StoredPlayer& player) { --player.lastWon.week; });
    Services later(asked.folder.path / "services.sqlite");
    // This is the first thing that the new Services hears of her after the week has changed. It
    // goes to them directly, as Ask would use the others.
    AnswerTo("/Tolvane/get_daily_xp.jsp", {{"userID", "ann"}, {"accessToken", "secret of ann"}}, later);
    asked.Drive("ann", 1);
    CHECK(asked.CountRewards("ann", "Competition") == 1);
    // She has 1040 XP after the last drive. The milestone was passed at 1030, by the visit, and
    // has to come once all the same.
    CHECK(std::ranges::count(asked.RewardsOf("ann"), "1,000 XP", &Reward::Message) == 1);
}

TEST_CASE("however much experience somebody has, the next 5,000 bring something, once") {
    Asked asked;
    // Sets her total, adds 10 XP by a drive, as rewards are given when a drive arrives, and counts
    // the rewards for another 5,000 so far.
    const auto won = [&asked](int experience) {
        asked.services.store.Change<StoredPlayer>(
            "ann", [experience](StoredPlayer& player) { player.totals.MYXP = experience; });
        asked.Drive("ann", 1);
        return std::ranges::count(asked.RewardsOf("ann"), "Another 5,000 XP!", &Reward::Message);
    };
    asked.Drive("ann", 1);
    // 19,010 hasn't reached 20,000, so there is none. The jump to 91,010 brings one in all, not
    // one for each step skipped; 92,010 passes nothing new, and 95,110 passes 95,000.
    for (const auto& [experience, count] : {std::pair(19'000, 0), {91'000, 1}, {92'000, 1}, {95'100, 2}})
        CHECK(won(experience) == count);
    // From 95,110 to 105,110 in a single drive: 100,000 and 105,000 are both passed, and both
    // count. That makes four, and the drive after it adds none.
    asked.Drive("ann", 1'000); // without a network until now: it brings 10,000
    CHECK(won(105'200) == 4);
}

TEST_CASE("who stays away for weeks finds the prize of his last one") {
    // Local to this case, and again to be kept in step with the record of the services. It has no
    // fields to fill in, as being there is all that counts.
    struct StoredCompetition { // as the services keep it
        std::string id;

        static void Describe(Description<StoredCompetition>&) {}
        // Files the record among the ended competitions, ordered by its week, which is also its
        // id.
        std::vector<Listed> Lists() const { return {{"ended", "", std::int64_t(std::stoi(id))}}; }
    };
    Asked asked;
    const Period now = Period::Current();
    // One ended before her last week, and one seems to have ended more than a year from now. The
    // newest in the list is therefore a wrong one, and must not make the services think that all
    // weeks up to it are done.
    for (const int week : {now.week - 5, now.week + 57}) // once the clock was a year ahead
        asked.services.store.Change<StoredCompetition>(std::to_string(week), [](StoredCompetition&) {});
    // Three weeks ago she won 10 XP and hasn't been seen since. Day and week have to be moved back
    // together, by 21 and 3.
    asked.services.store.Change<StoredPlayer>("ann", [&](StoredPlayer& player) {
        player.totals.week_xp = player.totals.competition_xp = 10;
        player.lastWon = {now.day - 21, now.week - 3, now.month};
    });
    // It is her return that brings the old prize, though weeks without her lie in between.
    asked.Drive("ann", 1);
    CHECK(asked.CountRewards("ann", "Competition") == 1);
}

TEST_CASE("who goes to another club leaves the first one, and who is kicked need not be a member") {
    Asked asked;
    const auto updated = [&] {
        return asked.Ask<RizidClubUpdateReply>("/TolvaneIAP/club_check_update.jsp", "ann").updateTime;
    };
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    // The line break in the name becomes a space, as the join below finds the club under "Wolves
    // and others".
    asked.AskClub("club_create.jsp", "bob", {{"name", "Wolves\nand others"}});
    CHECK(asked.AskClub("club_join.jsp", "cem", {{"club", "Foxes"}}).empty());
    // Does something in cem's name and tells whether ann's game would learn that her clubs have
    // changed, by the time that club_check_update.jsp gives.
    const auto isSeenByOthers = [&](const char* path, const Form& form) {
        const std::string before = updated();
        // Waits for the next millisecond. A change within the same one would carry the same time
        // and look like none.
        while (Text(Calendar::Milliseconds()) == before) {
        }
        CHECK(asked.AskClub(path, "cem", form).empty());
        return updated() != before;
    };
    CHECK(isSeenByOthers("club_member_name.jsp", {{"name", "Cemil"}}));
    // The name is the same as before, so the others needn't load the club again.
    CHECK_FALSE(isSeenByOthers("club_member_name.jsp", {{"name", "Cemil"}})); // as each start of his game says
    // Cem joins bob's club, and it is ann's that reports a change: he has left it by that.
    CHECK(isSeenByOthers("club_join.jsp", {{"club", "Wolves and others"}}));
    // Neither of them is in her club. That is no error, and it must not throw cem out of the
    // Wolves.
    CHECK(asked.AskClub("club_kick.jsp", "ann", {{"memberIDs", R"(["cem","nobody"])"}}).empty());
    CHECK(asked.ClubsOf("cem").club_join);
}

TEST_CASE("who is sent away from a club reads so until he looks at others, and who leaves by himself doesn't") {
    Asked asked;
    const auto reads = [&](const char* player) { return !asked.ClubsOf(player).message.empty(); };
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    for (const char* const player : {"bob", "cem"}) asked.AskClub("club_join.jsp", player, {{"club", "Foxes"}});
    asked.AskClub("club_leave.jsp", "cem", {});
    // Cem is in the list too, but has left already, so he gets no message about being sent away.
    asked.AskClub("club_kick.jsp", "ann", {{"memberIDs", R"(["bob","cem"])"}});
    // Reading doesn't use the message up. It takes a look at other clubs, as below.
    CHECK(reads("bob"));
    CHECK_FALSE(reads("cem"));
    asked.AskClub("club_search_2.jsp", "bob", {});
    CHECK_FALSE(reads("bob"));
}

TEST_CASE("a card shows who somebody is and what others think of him") {
    Asked asked;
    asked.Drive("ann", 1);
    asked.Drive("bob", 600);
    // Reviews are sent with a field "token" as well as the accessToken that Ask adds.
    const auto review = [&](const char* from, const char* stars) {
        const Form form{{"to", "bob"}, {"token", Text("secret of ", from)}, {"rating", stars}, {"review", "Good!"}};
        return asked.Ask<PostReviewReply>("/TolvaneReview/add_review.jsp", from, form);
    };
    CHECK(review("ann", "1").rating == 1);
    CHECK(review("ann", "4").rating_count == 1); // in place of the first one
    // Ann's 4 and cem's 5. Had her first star remained, it would be 10 / 3.
    CHECK(review("cem", "5").rating == 4.5);
    // Praising oneself is refused outright, while a review of somebody unknown gets a reply with
    // an error.
    CHECK_THROWS_AS(review("bob", "5"), Refusal);
    const Form aboutNobody{{"to", "nobody"}, {"token", "secret of ann"}, {"rating", "5"}};
    CHECK(!asked.Ask<PostReviewReply>("/TolvaneReview/add_review.jsp", "ann", aboutNobody).error.empty());
    CHECK(asked.Ask<ReviewReply>("/TolvaneReview/get_review.jsp", "nobody").reviews.empty());
    asked.Ask<Done>("/Tolvane/update_name.jsp", "cem", {{"name", "Cemil"}});
    // The name is the one he has now, not the one from when he wrote.
    CHECK(asked.Ask<ReviewReply>("/TolvaneReview/get_review.jsp", "bob").reviews.at(0).name == "Cemil");
    const auto card = asked.Ask<ProfileInfo>("/Tolvane/profile_info.jsp", "bob");
    CHECK(card.rating == 4.5);
    CHECK(card.overall_rank == 1);
    CHECK(card.days_played == 1);
    CHECK(card.badges == std::vector<std::string>{"BEAST_badge32X32"});
    const auto pin = [&](const char* badge) {
        asked.Ask<Done>("/Tolvane/post_badge.jsp", "bob", {{"token", "secret of bob"}, {"badge", badge}});
    };
    // A badge has to be earned, or belong to one's office; bob has 6000 XP but is no moderator.
    CHECK_THROWS_AS(pin("admin"), Refusal);
    pin("BEAST_badge32X32");
    CHECK(asked.Ask<BadgesReply>("/Tolvane/get_badge.jsp", "bob").selectedBadge == "BEAST_badge32X32");
}

TEST_CASE("a badge is gone with its reason, wherever it stood") {
    Asked asked;
    asked.Drive("bob", 1);
    asked.services.moderators = {"ann"};
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    // Pins the badge and writes a review afterwards, so that the badge stands in a second place,
    // where it might be kept as a copy.
    const auto pin = [&](const char* badge) {
        asked.Ask<Done>("/Tolvane/post_badge.jsp", "ann", {{"token", "secret of ann"}, {"badge", badge}});
        const Form review{{"to", "bob"}, {"token", "secret of ann"}, {"rating", "4"}};
        asked.Ask<PostReviewReply>("/TolvaneReview/add_review.jsp", "ann", review);
    };
    // Compares the places where others see the badge with the player's own choice, and fails if
    // any of them lags behind.
    const auto shown = [&] {
        const auto own = asked.Ask<BadgesReply>("/Tolvane/get_badge.jsp", "ann").selectedBadge;
        CHECK(asked.Ask<PlayerInfoReply>("/Tolvane/get_player_info.jsp", "ann").badge == own);
        CHECK(asked.Ask<ReviewReply>("/TolvaneReview/get_review.jsp", "bob").reviews.at(0).badge == own);
        return own;
    };
    pin("admin");
    CHECK(shown() == "admin");
    // The badge "admin" rests on being a moderator. Nobody takes it off by hand: it has to vanish
    // everywhere with its reason.
    asked.services.moderators.clear();
    CHECK(shown() == "");
    pin("Club_badge32X32");
    CHECK(shown() == "Club_badge32X32");
    // The same for the club's badge, whose reason is being a member; that she still owns the club
    // isn't enough.
    asked.AskClub("club_leave.jsp", "ann");
    CHECK(shown() == "");
}

TEST_CASE("a picture of a few bytes doesn't fill the memory of those who see it") {
    Asked asked;
    const auto post = [&asked](char side) { // of 256 pixels each
        // A length in a PNG has four bytes, the highest first, so the third one counts 256 each: 4
        // means 1024 pixels, 32 means 8192.
        const std::string length{'\0', '\0', side, '\0'};
        // Just the signature and the header block with width and height. The lengths 8 and 9 are
        // given because the texts contain zero bytes, at which a std::string made from the bare
        // literal would end.
        const std::string beginning =
            "\x89PNG\r\n\x1a\n" + std::string("\0\0\0\rIHDR", 8) + length + length + std::string("\x08\0\0\0\0sum.", 9);
        asked.Ask<UploadAvaterReturn>("/Tolvane/post_avatar.jsp", "ann", {{"image", beginning}});
    };
    CHECK_NOTHROW(post(4));
    // 8192 by 8192 pixels at four bytes each are 256 MB once unpacked, however small the file. So
    // the size has to be read from the header, not from the number of bytes sent.
    CHECK_THROWS_AS(post(32), Refusal);
}

TEST_CASE("what a player may no longer show or write is gone for others, until he may again") {
    Asked asked;
    // Serves twice, as the player's own picture and for the event, whose type and title it holds
    // as well.
    const Form picture{{"image", "\x89PNG"}, {"type", "0"}, {"title", "Go"}};
    asked.Ask<UploadAvaterReturn>("/Tolvane/post_avatar.jsp", "ann", picture);
    const auto shown = [&] { return asked.Ask<PlayerInfoReply>("/Tolvane/get_player_info.jsp", "ann").avatar_url; };
    // Sets or lifts both bans together, on pictures and on reviews.
    const auto ban = [&](bool isBanned) {
        asked.services.store.Change<Bans>("ann", [&](Bans& bans) { bans.avatar = bans.review = isBanned; });
    };
    asked.AskClub("club_create.jsp", "ann", {{"name", "Foxes"}});
    asked.Ask<EventReply>("/TolvaneIAP/event_create.jsp", "ann", picture);
    asked.Drive("bob", 1);
    const Form review{{"to", "bob"}, {"token", "secret of ann"}, {"rating", "1"}};
    asked.Ask<PostReviewReply>("/TolvaneReview/add_review.jsp", "ann", review);
    const auto hasEventPicture = [&] {
        const auto club = asked.ClubsOf("ann").club_join.value();
        return !club.club_event.value().imageUrl.empty();
    };
    const auto countReviews = [&] { return asked.Ask<ProfileInfo>("/Tolvane/profile_info.jsp", "bob").rating_count; };
    const auto shownOfClub = [&] { return asked.Ask<ProfileInfo>("/Tolvane/profile_info.jsp", "ann").club_image_url; };
    const std::string known = shown();
    CHECK(!known.empty());
    // The club shows its owner's picture, so a ban on hers has to reach the club too.
    CHECK(shownOfClub() == known);
    CHECK(hasEventPicture());
    CHECK(countReviews() == 1);
    ban(true);
    CHECK(shown().empty());
    CHECK(shownOfClub().empty());
    CHECK_FALSE(hasEventPicture());
    CHECK(countReviews() == 0);
    ban(false);
    // The same address as before: the ban hides the picture and deletes nothing. The same holds
    // for the event's picture and the review.
    CHECK(shown() == known);
    CHECK(hasEventPicture());
    CHECK(countReviews() == 1);
}

TEST_CASE("who runs the services reads what players report, once a day from each about each") {
    Asked asked;
    asked.Drive("bob", 1);
    const auto answer = [&] {
        return asked.Ask<UserReportReply>("/TolvaneReview/add_report.jsp", "ann", {{"to", "bob"}}).message;
    };
    CHECK(answer() == "Thank you. It is kept until there is a moderator.");
    asked.services.moderators = {"mia"};
    CHECK(answer() == "Thank you. Somebody will look at it.");
    const std::string club =
        Text(asked.Ask<CreateClubReply>("/TolvaneIAP/club_create.jsp", "bob", {{"name", "Rude word"}})
                 .club.value()
                 .club_info.ID);
    // The same player twice and once more under another edition, then two names that nobody has.
    // With the two reports above that makes seven from ann.
    for (const char* about : {"bob", "bob", "bob_#$_another.edition", "nobody", "nobody else"})
        asked.Ask<UserReportReply>("/TolvaneReview/add_report.jsp", "ann", {{"to", about}, {"comment", "He swears"}});
    const std::string path = "/TolvaneReview/get_reports.jsp";
    CHECK_THROWS_AS(asked.Ask<Done>(path, "ann"), Refusal);
    const std::string list = AnswerTo(path, {{"userID", "mia"}, {"accessToken", "secret of mia"}}, asked.services);
    CHECK(list.find("He swears") != std::string::npos);
    // SplitText gives one piece more than there are separators, so 1 + 2 stands for two reports
    // left of the seven.
    CHECK(SplitText(list, "\"from\"").size() == 1 + 2);
    for (const char* type : {"3", "4", "4", "0", "-7", "99"}) // its picture, its name, and the others as before
        asked.Ask<UserReportReply>("/TolvaneIAP/user_report.jsp", "ann",
                                   {{"targetUserID", "bob"}, {"clubID", club}, {"type", type}});
    const std::string longer = AnswerTo(path, {{"userID", "mia"}, {"accessToken", "secret of mia"}}, asked.services);
    // Six more were sent and two were added: one for type 3 and one for type 4. The repeated 4 and
    // the numbers that mean nothing here open no entry of their own.
    CHECK(SplitText(longer, "\"from\"").size() == 1 + 4);
    CHECK(SplitText(longer, "Rude word").size() == 1 + 3);
}

TEST_CASE("nobody buries what is reported of him under reports of his own") {
    Asked asked;
    const auto report = [&](const std::string& by) {
        asked.Ask<UserReportReply>("/TolvaneReview/add_report.jsp", by, {{"to", "bob"}, {"comment", "He swears"}});
    };
    asked.services.asker = "203.0.113.9";
    // Twenty different names from one address, so the count has to go by address and not by
    // player.
    for (int i = 0; i < 20; ++i) report(Text("friend of bob ", i));
    CHECK_THROWS_WITH(report("another"), "too much has come from your address");
    // From elsewhere reports still come through; otherwise bob's friends would have silenced
    // everybody.
    asked.services.asker = "203.0.113.10";
    CHECK_NOTHROW(report("ann"));
}

TEST_CASE("who runs the services reads of each place where games crash once, in one line") {
    Asked asked;
    std::string log;
    // The sink writes into a local string, so it has to be taken out again before the case ends.
    Debug::SetSink([&](Debug::Level, std::string_view line) { log += line; });
    const Form crash{{"text", "signal 11\ntolvane+0x51c3\nlibc.so.6+0x3c0\n"}, {"buildVersion", "1.0.0"}};
    // Sent without any player, as a game that has crashed may not know one.
    for (int times = 0; times < 2; ++times) AnswerTo("/TolvaneInfo/post_crash.jsp", crash, asked.services);
    Debug::SetSink({});
    // The line breaks have become spaces, the last one included. So what a game sends can't begin
    // lines of its own in the log.
    CHECK(log.ends_with("version 1.0.0: signal 11 tolvane+0x51c3 libc.so.6+0x3c0 "));
    CHECK(SplitText(log, "signal").size() == 1 + 1);
}

TEST_CASE("nobody fills the log of who runs the services with crashes that he makes up") {
    Asked asked;
    asked.services.asker = "203.0.113.9";
    const auto crash = [&asked](int place) {
        AnswerTo("/TolvaneInfo/post_crash.jsp", {{"text", Text("tolvane+0x", place)}}, asked.services);
    };
    // Swallows the lines, which would otherwise fill the output of the tests.
    Debug::SetSink([](Debug::Level, std::string_view) {});
    // A hundred different places from one address are taken, and the next one is refused. They
    // have to differ, as a known place isn't written again anyway.
    for (int place = 0; place < 100; ++place) crash(place);
    CHECK_THROWS_AS(crash(100), Refusal);
    Debug::SetSink({});
}

TEST_CASE("who runs the services reads how the game is played, but not by whom") {
    Asked asked;
    asked.services.moderators = {"mia"};
    // Same setting, different machines: the two must come together in one line with the count 2,
    // which they couldn't if the machine's name were kept.
    for (const char* machine : {"ann's laptop", "bob's laptop"})
        AnswerTo("/TolvaneStats/gamestats/", {{"quality", "high"}, {"device_name", machine}}, asked.services);
    AnswerTo("/TolvaneStats/packagestats/", {{"package", "windracer"}, {"player", "ann's laptop"}}, asked.services);
    const std::string path = "/TolvaneStats/get_statistics.jsp";
    CHECK_THROWS_AS(asked.Ask<Done>(path, "ann"), Refusal);
    const std::string list = AnswerTo(path, {{"userID", "mia"}, {"accessToken", "secret of mia"}}, asked.services);
    CHECK(list.find("quality: high") != list.npos);
    CHECK(list.find("\"count\":2") != list.npos);
    CHECK(list.find("package: windracer") != list.npos);
    // Covers both pages, the device's name in the one and the player's in the other.
    CHECK(list.find("laptop") == list.npos);
}

TEST_CASE("players write to those who run the services, and hear from them") {
    Asked asked;
    asked.services.moderators = {"judge"};
    // Writes as ann. The number in "from" says how many messages her game has already, so that it
    // gets those after them.
    const auto write = [&](const char* from, const char* text) {
        return asked.Ask<SupportRespond>("/TolvaneInfo/PostSupport", "ann", {{"from", from}, {"message", text}});
    };
    CHECK(write("0", "Where is my car?").Messages.size() == 1);
    const Form answer{{"to", "ann"}, {"message", "In the garage."}};
    CHECK_THROWS_AS(asked.Ask<Done>("/TolvaneInfo/answer_support.jsp", "bob", answer), Refusal);
    asked.Ask<Done>("/TolvaneInfo/answer_support.jsp", "judge", answer);
    CHECK(asked.Ask<UnreadReply>("/TolvaneInfo/UnreadSupport", "ann").Unread == 1);
    // An empty text sends nothing and just fetches. Leaving out her own first message, the answer
    // alone remains, and fetching it also clears the count of unread ones.
    const auto heard = write("1", "").Messages;
    REQUIRE(heard.size() == 1);
    CHECK(heard[0].Message == "In the garage.");
    CHECK(!heard[0].AdminName.empty());
    CHECK(asked.Ask<UnreadReply>("/TolvaneInfo/UnreadSupport", "ann").Unread == 0);
}

TEST_CASE("who mistypes a field or a player hears so, and nothing that stood there is emptied") {
    Asked asked;
    asked.services.moderators = {"mia"};
    const auto words = [&] { return asked.Ask<WordFilter>("/TolvaneReview/get_word_filter.jsp", "bob").filter_list; };
    asked.Ask<Done>("/TolvaneReview/post_word_filter.jsp", "mia", {{"words", "bad=nice"}});
    // Each form has one mistake: "word" for "words", "picture" for "image", "text" where news need
    // a header and detail, an empty header, and a player "bop" who doesn't exist. A missing field
    // must not be taken for an empty one, which would wipe out what stood there.
    for (const auto& [path, form] :
         {std::pair<const char*, Form>{"/TolvaneReview/post_word_filter.jsp", {{"word", "worse"}}},
          {"/TolvaneInfo/post_competition.jsp", {{"picture", "https://your.page/poster.jpg"}}},
          {"/TolvaneInfo/post_news.jsp", {{"text", "Races tonight"}}},
          {"/TolvaneInfo/post_news.jsp", {{"header", ""}, {"detail", "Races tonight"}}},
          {"/TolvaneInfo/answer_support.jsp", {{"to", "bop"}, {"message", "In the garage."}}}}) {
        CAPTURE(path);
        CHECK_THROWS_AS(asked.Ask<Done>(path, "mia", form), Refusal);
    }
    CHECK(words().size() == 1);
    // The field is there and empty, and that does mean to empty the list.
    asked.Ask<Done>("/TolvaneReview/post_word_filter.jsp", "mia", {{"words", ""}});
    CHECK(words().empty());
}

TEST_CASE("who runs the services lists words that nobody says, reads what players ask and answers them") {
    Asked asked;
    asked.services.moderators = {"mia"};
    const auto wordsSince = [&](const std::string& time) {
        return asked.Ask<WordFilter>("/TolvaneReview/get_word_filter.jsp", "bob", {{"time", time}});
    };
    const std::string post = "/TolvaneReview/post_word_filter.jsp", answer = "/TolvaneInfo/answer_support.jsp";
    // There is no list yet, so even a game that has none is told that there is nothing new.
    CHECK(!wordsSince("0").is_new);
    CHECK_THROWS_AS(asked.Ask<Done>(post, "bob", {{"words", "mia"}}), Refusal);
    // One word a line, with what replaces it after the "=". Spaces are trimmed and capitals
    // folded, a word without a replacement becomes "***", and a line with no word is dropped.
    asked.Ask<Done>(post, "mia", {{"words", " Bad = nice \nÑoño\n=\n"}});
    const WordFilter filter = wordsSince("0");
    CHECK(filter.is_new);
    CHECK(filter.filter_list == std::map<std::string, std::string>{{"bad", "nice"}, {"ñoño", "***"}});
    // Asking with the time just received must say that nothing is new, or games would load the
    // list over and over.
    CHECK(!wordsSince(filter.update_time).is_new);

    asked.Ask<SupportRespond>("/TolvaneInfo/PostSupport", "bob", {{"message", "My car is gone"}, {"from", "0"}});
    // Returns the raw text, as the page gives a list when it is asked without a message. It
    // doesn't catch refusals, which is why bob's try below goes through Ask.
    const auto talks = [&](const Form& form) {
        const Form mia{{"userID", "mia"}, {"accessToken", "secret of mia"}};
        Form all = form;
        all.insert(mia.begin(), mia.end());
        return AnswerTo(answer, all, asked.services);
    };
    // Without "to" the talks of all players are searched, with it the talk with one of them.
    CHECK(talks({}).find("My car is gone") != std::string::npos);
    CHECK(talks({{"to", "bob"}}).find("My car is gone") != std::string::npos);
    // Reading is as closed to players as answering; bob could otherwise see what others have
    // written.
    CHECK_THROWS_AS(asked.Ask<Done>(answer, "bob", {}), Refusal);
    asked.Ask<Done>(answer, "mia", {{"to", "bob"}, {"message", "Look behind you"}});
    CHECK(asked.Ask<UnreadReply>("/TolvaneInfo/UnreadSupport", "bob").Unread == 1);
    // No message and "from" 1: he skips his own question and hears just the answer, after which
    // nothing is unread.
    const auto reply = asked.Ask<SupportRespond>("/TolvaneInfo/PostSupport", "bob", {{"from", "1"}});
    REQUIRE(reply.Messages.size() == 1);
    CHECK(reply.Messages[0].Message == "Look behind you");
    CHECK(asked.Ask<UnreadReply>("/TolvaneInfo/UnreadSupport", "bob").Unread == 0);
}
