#include "services/store/Database.h"

#include <map>
#include <sqlite3.h>

namespace {

class Sqlite : public Database {
public:
    explicit Sqlite(const std::string& file) : Database("BEGIN IMMEDIATE", "TEXT", true) {
        if (const std::filesystem::path folder = std::filesystem::path(file).parent_path(); !folder.empty())
            std::filesystem::create_directories(folder);
        if (sqlite3_open(file.c_str(), &database) != SQLITE_OK) {
            const std::string why = sqlite3_errmsg(database);
            sqlite3_close(database);
            throw std::runtime_error("can't open " + file + ": " + why);
        }
        using std::filesystem::perms;
        std::error_code ignored;
        for (const char* const part : {"", "-wal", "-shm", ".copy"}) // once others could read them
            std::filesystem::permissions(file + part, perms::owner_read | perms::owner_write, ignored);
        sqlite3_busy_timeout(database, 10'000); // several processes may share the file
        // Readers don't wait for writers then, and nothing waits for the disk. Who comes second finds it done.
        sqlite3_exec(database, "PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL", nullptr, nullptr, nullptr);
    }
    ~Sqlite() override {
        for (const auto& [command, statement] : prepared) sqlite3_finalize(statement);
        sqlite3_close(database);
    }

    std::vector<Row> Run(const char* command, std::initializer_list<std::string_view> values) override {
        sqlite3_stmt*& statement = prepared[command];
        if (!statement && sqlite3_prepare_v2(database, command, -1, &statement, nullptr) != SQLITE_OK) Fail();
        const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> inUse(statement, sqlite3_reset);
        int number = 0;
        for (const std::string_view value : values) {
            const int place = sqlite3_bind_parameter_index(statement, ("$" + std::to_string(++number)).c_str());
            sqlite3_bind_text(statement, place, value.data() ? value.data() : "", int(value.size()), SQLITE_STATIC);
        }
        std::vector<Row> rows;
        int result;
        while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
            Row& row = rows.emplace_back(std::size_t(sqlite3_column_count(statement)));
            for (int column = 0; column < int(row.size()); ++column) {
                const void* text = sqlite3_column_text(statement, column);
                if (text)
                    row[std::size_t(column)].assign(static_cast<const char*>(text),
                                                    std::size_t(sqlite3_column_bytes(statement, column)));
            }
        }
        if (result != SQLITE_DONE) Fail();
        return rows;
    }

private:
    [[noreturn]] void Fail() {
        const int code = sqlite3_errcode(database);
        const std::string what = std::string("the store: ") + sqlite3_errmsg(database);
        if (code == SQLITE_NOTADB || code == SQLITE_CORRUPT) throw Damaged(what);
        throw std::runtime_error(what);
    }

    sqlite3* database = nullptr;
    std::map<const char*, sqlite3_stmt*> prepared;
};

} // namespace

std::unique_ptr<Database> OpenSqlite(const std::string& file) { return std::make_unique<Sqlite>(file); }
