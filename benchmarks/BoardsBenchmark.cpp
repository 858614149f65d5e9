#include "benchmarks/Benchmark.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"
#include "tests/services/Cluster.h"

namespace {

/// Copies a player so that there are 100,000, all of them a little better on each board.
void CopyOften(const std::string& player, const std::string& where) {
#define WITH_NUMBERS "WITH RECURSIVE numbers(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM numbers WHERE i < 99999) "
    const auto database = Database::Open(where);
    database->Run(WITH_NUMBERS "INSERT INTO records SELECT kind, id || i, json, lists FROM records, numbers "
                               "WHERE id = $1",
                  {player});
    database->Run(WITH_NUMBERS "INSERT INTO lists SELECT kind, list, within, place || i, id || i FROM lists, numbers "
                               "WHERE id = $1",
                  {player});
    for (const char* const care : {"VACUUM", "ANALYZE"}) database->Run(care, {}); // PostgreSQL takes it by itself
}

double AskForBoards(const std::string& where) {
    Services services(where);
    services.store.Change<StoredPlayer>("ann", [](StoredPlayer& player) {
        player.name = "Ann";
        player.country = "AE";
        player.lastWon = Period::Current();
        player.likes = 5;
        PlayerTotals& totals = player.totals;
        totals.MYXP = totals.day_xp = totals.week_xp = totals.month_xp = 500;
        totals.ConeEasyCount = totals.ConeMediumCount = totals.ConeHardCount = totals.GoalCount = 50;
    });
    CopyOften("ann", where);
    return BestMilliseconds(20, [&] { AnswerTo("/Tolvane/GetScore5", {{"userID", "ann"}}, services); });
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
