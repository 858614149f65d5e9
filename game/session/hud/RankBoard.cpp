#include "game/session/hud/RankBoard.h"

#include "game/core/text/Translations.h"
#include "game/multiplayer/NetworkLobby.h"
#include "game/multiplayer/match/MatchController.h"
#include "game/multiplayer/match/NetworkRigidbody.h"
#include "game/session/GameSession.h"
#include "game/world/football/FootballGame.h"
#include "game/world/race/RacingSystem.h"
#include "platform/base/Colors.h"

static const Register<RankBoard> registerRankBoard;

void RankBoard::Describe(Description<RankBoard>& board) { board.Fields<&RankBoard::rankRows, &RankBoard::isResult>(); }

/// The best one last; empty for who plays alone.
static std::vector<FollowCone::AIPlayerInfo> Ranking(const GameSession& session) {
    if (session.isVantrel && session.rigidPlayer)
        return FollowCone::GetRanking(session.playerName, session.rigidPlayer->coneCollected);
    if (const RacingSystem* const race = RacingSystem::Current()) return race->GetRanking();
    std::vector<FollowCone::AIPlayerInfo> ranking;
    if (session.isFreeMode || !InitializeMultiplayerTimeTrialMode::Running()) return ranking;
    using Match = InitializeMultiplayerTimeTrialMode;
    if (FootballGameController::Instance) {
        const auto row = [](const char* name, FootballTeam team) {
            return FollowCone::AIPlayerInfo{Translations::Get(name), Match::GoalsOf(team), Match::MyTeam() != team};
        };
        ranking = {row("Blue team", FootballTeam::Blue), row("Red team", FootballTeam::Red)};
        std::ranges::stable_sort(ranking, {}, &FollowCone::AIPlayerInfo::score);
        return ranking;
    }
    const RoomPlayer* const me = &Rooms::Client().Me();
    for (const RoomPlayer* const player : NetworkLobby::GetRanking())
        if (!PlayerKeys::Watcher.In(player->properties))
            ranking.push_back({player->nickname, PlayerKeys::Score.In(player->properties), player != me});
    return ranking;
}

void RankBoard::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    std::vector<FollowCone::AIPlayerInfo> ranking;
    if (session && session->isGameOver == isResult) ranking = Ranking(*session);
    for (const Ref<Object>& row : rankRows) {
        row->SetActive(!ranking.empty());
        if (ranking.empty()) continue;
        const FollowCone::AIPlayerInfo best = ranking.back();
        ranking.pop_back();
        const bool isPlayer = best.car == 0;
        row->FindChild("Ground")->Get<UISlicedTexture>()->color = ColorNamed(isPlayer ? "plate" : "night");
        for (const auto& [part, text] :
             {std::pair("Label", best.name), std::pair("Value", std::to_string(best.score))}) {
            UILabel& label = *row->FindChild(part)->Get<UILabel>();
            label.text = text;
            label.color = ColorNamed(isPlayer ? "ink" : "plate");
        }
    }
}
