#include "services/Store.h"

#include <sqlite3.h>
#include <stdexcept>

namespace {

/// One command; values are bound, never written into its text.
class Statement {
public:
    Statement(sqlite3* database, const char* text) : database(database) {
        if (sqlite3_prepare_v2(database, text, -1, &statement, nullptr) != SQLITE_OK) Fail();
    }
    ~Statement() { sqlite3_finalize(statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    Statement& Bind(const std::string& text) {
        sqlite3_bind_text(statement, ++bound, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
        return *this;
    }
    Statement& Bind(int number) {
        sqlite3_bind_int(statement, ++bound, number);
        return *this;
    }
    /// True while there is another row.
    bool Step() {
        const int result = sqlite3_step(statement);
        if (result != SQLITE_ROW && result != SQLITE_DONE) Fail();
        return result == SQLITE_ROW;
    }
    std::string Text(int column) {
        const void* text = sqlite3_column_text(statement, column);
        return std::string(static_cast<const char*>(text),
                           static_cast<std::size_t>(sqlite3_column_bytes(statement, column)));
    }
    int Number(int column) { return sqlite3_column_int(statement, column); }

private:
    [[noreturn]] void Fail() { throw std::runtime_error(std::string("the store: ") + sqlite3_errmsg(database)); }

    sqlite3* database;
    sqlite3_stmt* statement = nullptr;
    int bound = 0;
};

} // namespace

Store::Store(const std::filesystem::path& file) {
    std::filesystem::create_directories(file.parent_path());
    if (sqlite3_open(file.c_str(), &database) != SQLITE_OK)
        throw std::runtime_error("can't open " + file.string() + ": " + sqlite3_errmsg(database));
    sqlite3_busy_timeout(database, 2000); // two games may share a data folder
    Statement(database,
              "CREATE TABLE IF NOT EXISTS players (id TEXT PRIMARY KEY, name TEXT NOT NULL, token TEXT NOT NULL, "
              "totals TEXT NOT NULL, day INTEGER, week INTEGER, month INTEGER)")
        .Step();
}

Store::~Store() { sqlite3_close(database); }

StoredPlayer Store::Find(const std::string& id) {
    StoredPlayer player;
    player.id = id;
    Statement query(database, "SELECT name, token, totals, day, week, month FROM players WHERE id = ?");
    if (!query.Bind(id).Step()) return player;
    player.name = query.Text(0);
    player.token = query.Text(1);
    player.totals = FromJson<PlayerTotals>(query.Text(2)).value_or(PlayerTotals());
    player.day = query.Number(3);
    player.week = query.Number(4);
    player.month = query.Number(5);
    return player;
}

void Store::Save(const StoredPlayer& player) {
    Statement(database,
              "INSERT OR REPLACE INTO players (id, name, token, totals, day, week, month) VALUES (?, ?, ?, ?, ?, ?, ?)")
        .Bind(player.id)
        .Bind(player.name)
        .Bind(player.token)
        .Bind(ToJson(player.totals))
        .Bind(player.day)
        .Bind(player.week)
        .Bind(player.month)
        .Step();
}
