#include "game/community/boards/ConeBoard.h"

#include "game/backend/Ask.h"
#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/core/PlayerIds.h"
#include "game/core/Playing.h"
#include "game/core/text/Translations.h"
#include "game/session/hud/RankBoard.h"
#include "platform/base/Colors.h"

static const Register<LeaderBoardView> registerView;

namespace {

struct Board {
    const char* difficulty;
    ScoreReplay::Scores ScoreReplay::*scores;
    int ScoreReplay::*rank;
    const char* color;
};

constexpr Board Boards[] = {
    {"Easy", &ScoreReplay::easy_scores, &ScoreReplay::easy_rank, "lagoon"},
    {"Medium", &ScoreReplay::medium_scores, &ScoreReplay::medium_rank, "signal"},
    {"Hard", &ScoreReplay::hard_scores, &ScoreReplay::hard_rank, "brake"},
};

} // namespace

void LeaderBoardView::Describe(Description<LeaderBoardView>& view) {
    using V = LeaderBoardView;
    view.Fields<&V::rankLabel, &V::board, &V::difficulties, &V::rows>();
}

void LeaderBoardView::OnCreate() { difficulties->onIndexChanged.Listen(*this, &LeaderBoardView::Fill); }

void LeaderBoardView::OnEnable() {
    board->SetActive(false);
    const Playing& now = Playing::Now();
    const auto played = std::ranges::find(Boards, now.choice.gameDifficulty, &Board::difficulty);
    const bool isTrial = now.IsTrial() && played != std::end(Boards);
    if (!isTrial || now.IsReplay) return;
    difficulties->SetIndex(int(played - Boards));
    GameDataUploader::wereTaken.ListenWhileRunning(*this, &LeaderBoardView::AskAgain); // now with this drive's cones
    AskAgain();
}

void LeaderBoardView::AskAgain() { RestartRoutine(Poll()); }

Routine LeaderBoardView::Poll() {
    while (true) {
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
        if (const auto answer = co_await Ask(question)) {
            reply = answer;
            Fill(difficulties->Index());
        }
        co_await RealSeconds(2);
    }
}

void LeaderBoardView::Fill(int difficulty) {
    if (!reply) return;
    const Board& shown = Boards[difficulty];
    const int rank = (*reply).*shown.rank;
    constexpr const char* sign = " \u200E#"; // in front of the number in Arabic, too
    rankLabel->text = rank > 0 ? Text(Translations::Get("Your place"), sign, Translations::Number(rank)) : "";
    rankLabel->color = ColorNamed(shown.color);

    const ScoreReplay::Scores& best = (*reply).*shown.scores;
    board->SetActive(true);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->SetActive(i < best.size());
        if (i >= best.size()) continue;
        RankBoard::Show(*rows[i], {.name = best[i].name,
                                   .value = Translations::Number(best[i].score),
                                   .rank = PlaceOf(int(i), best),
                                   .isPlayer = IsMe(best[i].guid)});
    }
}
