#include "game/community/boards/ConeBoard.h"

#include "game/backend/gamedata/GameData.h"
#include "game/backend/messages/Boards.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/Playing.h"
#include "platform/base/Colors.h"

static const Register<LeaderBoardView> registerView;

void LeaderBoardView::OnEnable() {
    rankLabel->object.Parent()->SetActive(false);
    const Playing& now = Playing::Now();
    const bool isTrial = now.gameMode == Playing::TimetrialMode && !now.isVantrel;
    if (isTrial && !now.IsReplay) RestartRoutine(Poll());
}

Routine LeaderBoardView::Poll() {
    struct Board {
        int ScoreReplay::*rank;
        const char* color;
    };
    static const std::map<std::string, Board> boards{{"Easy", {&ScoreReplay::easy_rank, "lagoon"}},
                                                     {"Medium", {&ScoreReplay::medium_rank, "signal"}},
                                                     {"Hard", {&ScoreReplay::hard_rank, "brake"}}};
    const auto board = boards.find(Playing::Now().choice.gameDifficulty);
    while (board != boards.end()) {
        const GameData& data = GameData::Current();
        const int easy = data.ConeEasyCount, medium = data.ConeMediumCount, hard = data.ConeHardCount,
                  multi = data.ConeMultiCount;
        const Questions::BestPlayers question{.app = "Qumel",
                                              .score = Text(medium / 5 + easy / 10 + hard / 3 + multi / 2),
                                              .easy_score = Text(easy),
                                              .medium_score = Text(medium),
                                              .hard_score = Text(hard),
                                              .multi_score = Text(multi),
                                              .limit = "10"};
        const auto reply = co_await Ask(question);
        const int rank = reply ? reply.*board->second.rank : 0;
        if (rank > 0) {
            rankLabel->object.Parent()->SetActive(true);
            rankLabel->text = Text('#', rank);
            rankLabel->color = ColorNamed(board->second.color);
        }
        co_await RealSeconds(2);
    }
}
