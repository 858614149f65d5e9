/*
 * Fills the rows of a score board from whatever kind of game is running. OnFrame has LinesOf
 * choose one source, a race, a path, a football match or a cone match among them, and gets back a
 * list of lines in the order they are shown. Show then writes each line into the row of the same
 * index, and rows past the end of the list are switched off. An empty list is therefore how the
 * board disappears. Ranks are given last to a finished order, so each builder must sort or reverse
 * before it numbers.
 */
#include "game/session/hud/RankBoard.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/garage/looks/Flags.h"
#include "game/multiplayer/FaceOf.h"
#include "game/multiplayer/RoomKeys.h"
#include "game/multiplayer/match/Match.h"
#include "game/session/GameSession.h"
#include "game/session/SessionIntro.h"
#include "game/session/hud/ClubBoards.h"
#include "game/social/chat/ChatMessages.h"
#include "game/world/football/FootballGame.h"
#include "game/world/paths/PathDrift.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"
#include "platform/net/Rooms.h"

static const Register<RankBoard> registerRankBoard;

void RankBoard::Describe(Description<RankBoard>& board) { board.Fields<&RankBoard::rankRows, &RankBoard::isResult>(); }

using Lines = std::vector<RankBoard::Line>;

// Ranks follow the position alone, so the list must be in its final order, and equal values still
// get different ranks.
static void Number(Lines& lines) {
    for (int rank = 1; RankBoard::Line & line : lines) line.rank = rank++;
}

/// Who have as many as each other share a place.
static void NumberByCones(Lines& lines) {
    // Each line first gets its position, then a tie copies the rank of the line before, which is
    // already settled: 9, 7, 7, 4 become 1, 2, 2, 4. Values are compared as text and only with
    // their neighbour, so equal ones must stand next to each other.
    Number(lines);
    for (std::size_t i = 1; i < lines.size(); ++i)
        if (lines[i].value == lines[i - 1].value) lines[i].rank = lines[i - 1].rank;
}

// ---- Against the game's own drivers ----

static Lines LinesOf(const std::vector<FollowCone::AIPlayerInfo>& ranking) {
    Lines lines;
    for (const FollowCone::AIPlayerInfo& driver : ranking)
        lines.push_back({.name = driver.name, .value = std::to_string(driver.score), .isPlayer = driver.car == 0});
    // The first line is shown on top, so the list is turned round before it is numbered; the other
    // way round, the ranks would count from the bottom.
    std::ranges::reverse(lines);
    NumberByCones(lines);
    return lines;
}

/// The others read how many seconds they are behind the first.
static Lines LinesOf(const RacingSystem& race) {
    Lines lines;
    for (const RacingSystem::Standing& driver : race.GetRanking())
        lines.push_back({.name = driver.name, .value = "+" + Fixed(driver.behind, 1), .isPlayer = driver.isPlayer});
    std::ranges::reverse(lines);
    // Numbered by position and not by value: two drivers whose gaps read the same after rounding
    // still have places of their own.
    Number(lines);
    // The first has nobody to be behind. He stands at the front only after the reversal, and
    // front() needs a list that isn't empty.
    if (!lines.empty()) lines.front().value.clear();
    return lines;
}

// ---- Among players ----

static std::string BadgeOf(const RoomPlayer& player) {
    // Looking on outranks every other badge. Among those the first key that the player has wins,
    // so the order of PlayerKeys::Badges decides.
    if (PlayerKeys::Watcher.In(player.properties)) return "eye_icon";
    for (const auto& [key, picture] : PlayerKeys::Badges)
        if (key.In(player.properties)) return picture;
    return "";
}

// Gives a picture's name. Any other platform gives an empty one, for which Show hides the icon.
static std::string DeviceOf(const RoomPlayer& player) {
    const std::string platform = PlayerKeys::Platform.In(player.properties);
    if (platform == "PC" || platform == "ANY") return "PCPlatfrom";
    return platform == "ANDROID" || platform == "IOS" ? "MobilePlatfrom" : "";
}

// The player himself and the master are recognised by address, so this must be given the room's
// own object; a copy would match neither. The rank stays 0 until a caller numbers the lines.
static RankBoard::Line LineOf(const RoomPlayer& player, std::string value) {
    const bool isMarked = ConfigFile::underDebugging && &player == Rooms::Client().Master();
    return {.name = player.nickname + (isMarked ? "*" : ""),
            .value = std::move(value),
            .isPlayer = &player == &Rooms::Client().Me(),
            .face = FaceOf(player),
            .badge = BadgeOf(player),
            .device = DeviceOf(player)};
}

/// The best first. Those who only look on come last, or not at all.
static std::vector<const RoomPlayer*> Players(bool withWatchers) {
    std::vector<const RoomPlayer*> players = Match::BestFirst();
    // The partition is stable, so both groups keep the order of Match::BestFirst. What it returns
    // is the second group, the watchers, which can be cut off as one piece at the end.
    const auto watchers = std::ranges::stable_partition(
        players, [](const RoomPlayer* player) { return !PlayerKeys::Watcher.In(player->properties); });
    if (!withWatchers) players.erase(watchers.begin(), watchers.end());
    return players;
}

/// Two boards count who has more together; on one, everybody has his own rank.
static Lines ConeLines() {
    const auto conesOf = [](const RoomPlayer* player) { return PlayerKeys::Score.In(player->properties); };
    // Watchers are left out here, so they add nothing to a club's total; they get their lines
    // below the boards.
    const std::vector<ClubBoard> boards = ClubBoards(Players(false));
    const bool isClubMatch = boards.size() > 1;
    Lines lines;
    for (const ClubBoard& board : boards) {
        Lines drivers;
        int total = 0;
        for (const RoomPlayer* const player : board.players) {
            total += conesOf(player);
            drivers.push_back(LineOf(*player, std::to_string(conesOf(player))));
        }
        // Numbered before the heading joins the list, or the heading would take rank 1. In a match
        // of clubs the ranks stay 0 and no number is shown.
        if (!isClubMatch) NumberByCones(drivers);
        // The list is empty only before the first heading, so the first board gets one colour and
        // a later one the other.
        const char* const color = lines.empty() ? "haze" : "lagoon";
        lines.push_back({.name = board.title, .value = isClubMatch ? std::to_string(total) : "", .team = color});
        std::ranges::move(drivers, std::back_inserter(lines));
    }
    // Watchers follow after all boards, with neither rank nor value.
    for (const RoomPlayer* const player : Players(true))
        if (PlayerKeys::Watcher.In(player->properties)) lines.push_back(LineOf(*player, ""));
    return lines;
}

/// Of a match that one sees again. Clubs and pictures aren't written down.
static Lines ReplayLines() {
    Lines lines;
    for (const Match::Standing& driver : Match::GetStandings())
        lines.push_back({.name = driver.name, .value = std::to_string(driver.cones), .isPlayer = driver.isMe});
    // Nothing is sorted here: the ranks rely on the order in which the match gives its standings.
    NumberByCones(lines);
    return lines;
}

// Each team's line with its goals is followed by its players. None of the lines is numbered, so
// the names stand without a rank.
static Lines TeamLines() {
    Lines lines;
    struct Team {
        FootballTeam number;
        const char *name, *color, *flag;
    };
    Team teams[] = {{FootballTeam::Red, "Red team", "brake", "RED"}, {FootballTeam::Blue, "Blue team", "sky", "BLUE"}};
    // Only more goals bring Blue to the top: at 1 to 3 for Blue they change places, at 2 to 2 Red
    // stays first.
    if (Match::GoalsOf(FootballTeam::Blue) > Match::GoalsOf(FootballTeam::Red)) std::swap(teams[0], teams[1]);
    for (const auto& [number, name, color, flag] : teams) {
        lines.push_back(
            {.name = Translations::Get(name), .value = std::to_string(Match::GoalsOf(number)), .team = color});
        for (const RoomPlayer* const player : Players(false)) {
            if (Match::TeamOf(*player) != number) continue;
            const int goals = PlayerKeys::Score.In(player->properties);
            // Who hasn't scored gets an empty value instead of a zero.
            lines.push_back(LineOf(*player, goals > 0 ? std::to_string(goals) : ""));
        }
        // A replay knows who played, but not who shot the goals.
        for (const Match::Standing& driver : Match::GetStandings())
            if (driver.flag == flag) lines.push_back({.name = driver.name, .value = "", .isPlayer = driver.isMe});
    }
    return lines;
}

/// Nothing until somebody has been up.
static Lines ClimbLines() {
    const auto timeOf = [](const RoomPlayer* player) { return PlayerKeys::RallyTime.In(player->properties); };
    std::vector<const RoomPlayer*> players = Players(false);
    // No time yet, that is 0 or less, counts as the largest number and sinks to the end: 0, 41.2,
    // 38.5 become 38.5, 41.2, 0. Sorting by the raw time would put those without a climb on top.
    // Being stable, the sort leaves them in their earlier order.
    std::ranges::stable_sort(players, {}, [&](const RoomPlayer* player) {
        return timeOf(player) > 0 ? timeOf(player) : std::numeric_limits<double>::max();
    });
    Lines lines;
    // After sorting, the first one lacks a time only if everybody does.
    if (players.empty() || timeOf(players.front()) <= 0) return lines;
    for (const RoomPlayer* const player : players)
        lines.push_back(LineOf(*player, timeOf(player) > 0 ? Fixed(timeOf(player), 1) : "-"));
    Number(lines);
    return lines;
}

// The first case that fits wins, so the order matters. A race or a path is asked for before the
// mode, and so has its board in any mode. Football comes before the replay, because TeamLines
// serves both.
static Lines LinesOf(const GameSession& session) {
    if (session.isVantrel && session.rigidPlayer)
        return LinesOf(FollowCone::GetRanking(session.playerName, session.rigidPlayer->coneCollected));
    if (const RacingSystem* const race = RacingSystem::Current()) return LinesOf(*race);
    if (const PathDrift* const path = PathDrift::Current()) return LinesOf(path->GetRanking());
    if (session.gameMode != GameSession::MultiplayerMode) return {};
    if (session.isFreeMode) return Match::Running() ? ClimbLines() : Lines();
    if (FootballGameController::Instance) return TeamLines();
    return session.IsReplay ? ReplayLines() : ConeLines();
}

// ---- On the screen ----

void RankBoard::Show(const Object& row, const Line& line) {
    // A team's colour goes before the player's own. The row must have all its named children, for
    // they are used without asking.
    row.FindChild("Ground")->Get<UISlicedTexture>()->color = ColorNamed(!line.team.empty() ? line.team
                                                                        : line.isPlayer    ? "plate"
                                                                                           : "night");
    const Color ink = ColorNamed(line.isPlayer || !line.team.empty() ? "ink" : "plate");
    Object& face = *row.FindChild("Face");
    face.SetActive(bool(line.face));
    face.Get<UITexture>()->texture = line.face;
    const std::string name = line.rank > 0 ? Sentence(Text(line.rank, "  ", line.name)) : line.name;
    for (const auto& [part, text] : {std::pair("Label", name), std::pair("Value", line.value)}) {
        UILabel& label = *row.FindChild(part)->Get<UILabel>();
        label.text = text;
        label.color = ink;
    }
    constexpr float edge = 14, afterFace = 48, gap = 5;
    // Measured only now that the new text is set, since the icons are placed by its width.
    const float value = row.FindChild("Value")->Get<UILabel>()->TextSize().x;
    // With a value 30 wide, 14 + 30 + 5 = 49 units are taken. Without a value only the edge is.
    float end = edge + (value > 0 ? value + gap : 0); // from there to the right it is taken
    for (const auto& [part, picture] : {std::pair("Badge", line.badge), std::pair("Device", line.device)}) {
        Object& icon = *row.FindChild(part);
        icon.SetActive(!picture.empty());
        icon.Get<UITexture>()->picture = picture;
        const bool isWhite = line.isPlayer && picture == "eye_icon"; // as his row
        icon.Get<UITexture>()->color = isWhite ? ink : Color::White;
        if (picture.empty()) continue;
        const float width = icon.LocalScale().x;
        // Placed by its middle, from right to left. With 49 taken, an icon 20 wide lies at -59,
        // and then 49 + 20 + 5 = 74 are taken. A hidden icon takes no room, so the next one moves
        // up.
        icon.Get<UIArea>()->offset.x = -end - width / 2;
        end += width + gap;
    }
    UIArea& place = *row.FindChild("Label")->Get<UIArea>();
    place.offset.x = line.face ? afterFace : edge;
    // The name gets what the face and the icons leave: with a face and 74 taken, -48 - 74 = -122.
    place.size.x = -place.offset.x - end;
}

// One component serves two boards: isResult says whether it shows after the end of the game or
// before it.
void RankBoard::OnFrame() {
    constexpr float pause = 0.25f; // seconds
    const GameSession* const session = GameSession::instance.Get();
    constexpr float besideFines = 210, belowFines = -284; // which reach as far in a narrow window
    // Only a race is held back. There everything below waits too, so the board may appear or go up
    // to a quarter of a second late.
    if (RacingSystem::Current() && Time::RealNow() < nextLook) return;
    nextLook = Time::RealNow() + pause;
    const bool isHidden = SessionIntro::IsTutorialOpen(); // which lies there
    const bool isOn = session && session->isGameOver == isResult && !isHidden;
    const Lines lines = isOn ? LinesOf(*session) : Lines();
    UIArea& area = *object.Get<UIArea>();
    if (RacingSystem::Current() && isResult) area.offset.y = belowFines;
    if (RacingSystem::Current() && !isResult) area.size.x = besideFines;
    // Lines beyond the last row are dropped.
    for (std::size_t i = 0; i < rankRows.size(); ++i) {
        rankRows[i]->SetActive(i < lines.size());
        if (i < lines.size()) Show(*rankRows[i], lines[i]);
    }
}
