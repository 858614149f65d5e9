#include "benchmarks/Benchmark.h"
#include "services/Answers.h"
#include "services/Players.h"
#include "tests/services/Cluster.h"

namespace {

constexpr int Players = 100'000;

/// Each of them stands on every board.
void Fill(Store& store) {
    constexpr int AtOnce = 5000;
    for (int first = 0; first < Players; first += AtOnce)
        store.Together([&] {
            for (int i = first; i < first + AtOnce; ++i)
                store.Change<StoredPlayer>("p" + std::to_string(i), [i](StoredPlayer& player) {
                    player.name = "Player " + std::to_string(i);
                    player.country = i % 2 ? "AE" : "ES";
                    player.lastWon = Period::Current();
                    player.likes = 1 + i;
                    PlayerTotals& totals = player.totals;
                    totals.MYXP = totals.day_xp = totals.week_xp = totals.month_xp = 1 + i;
                    totals.ConeEasyCount = totals.ConeMediumCount = totals.ConeHardCount = totals.GoalCount = 1 + i;
                });
        });
}

/// For somebody in the middle, whose place takes longest to find.
double AskForBoards(const std::string& where) {
    Services services(where);
    Fill(services.store);
    const Form form{{"userID", "p50000"}};
    return BestMilliseconds(20, [&] { AnswerTo("/Tolvane/GetScore5", form, services); });
}

double AskSqlite() {
    const TemporaryFolder folder;
    return AskForBoards(folder.path / "services.sqlite");
}

double AskPostgres() {
    const TestPostgres postgres;
    return AskForBoards(postgres.Address());
}

} // namespace

static const Benchmark benchmarks[] = {
    {"boards: all eleven among 100,000 players, SQLite", AskSqlite},
    {"boards: all eleven among 100,000 players, PostgreSQL", AskPostgres},
};
