#include "services/store/Store.h"

#include "platform/base/Debug.h"

#include <nlohmann/json.hpp>

std::unique_ptr<Database> Database::Open(const std::string& where) {
    const bool isPostgres = where.starts_with("postgresql://") || where.starts_with("postgres://");
    if (!isPostgres && where.find("://") != where.npos)
        throw std::runtime_error("no store is known at " + where + ", only as in postgresql://user@host/name");
    return isPostgres ? OpenPostgres(where) : OpenSqlite(where);
}

Listed::Place::Place(std::int64_t number) {
    const std::string digits = std::to_string(static_cast<std::uint64_t>(number) ^ (1ull << 63)); // -1 before 0
    assign(20 - digits.size(), '0').append(digits);
}

Store::Store(const std::string& where) : database(Database::Open(where)) {
    static std::map<std::string, std::string> made; // commands must live on
    const auto make = [this](std::string command) {
        for (std::size_t place; (place = command.find("TYPE")) != command.npos;)
            command.replace(place, 4, database->textType);
        database->Run(made.try_emplace(command, command).first->second.c_str(), {});
    };
    Together([&] {
        make("CREATE TABLE IF NOT EXISTS records (kind TYPE NOT NULL, id TYPE NOT NULL, json TEXT NOT NULL, "
             "lists TEXT NOT NULL, PRIMARY KEY (kind, id))");
        make("CREATE TABLE IF NOT EXISTS lists (kind TYPE NOT NULL, list TYPE NOT NULL, within TYPE NOT NULL, "
             "place TYPE NOT NULL, id TYPE NOT NULL, PRIMARY KEY (kind, list, within, place, id))");
        if (database->isFile) TakeOverOldPlayers();
    });
}

/// They once had a table of their own, in files only. They all had the same token, so each proves himself anew.
void Store::TakeOverOldPlayers() {
    if (database->Run("SELECT name FROM sqlite_master WHERE name = 'players'", {}).empty()) return;
    database->Run("INSERT INTO records (kind, id, json, lists) SELECT 'StoredPlayer', id, json_object('name', name, "
                  "'totals', json(totals), 'lastWon', json_object('day', day, 'week', week, 'month', month)), '' "
                  "FROM players",
                  {});
    database->Run("DROP TABLE players", {});
}

void Store::Together(const std::function<void()>& work) {
    if (isChanging) return work();
    for (int triesLeft = 20;; --triesLeft) {
        try {
            return TryTogether(work);
        } catch (const Database::Conflict&) {
            if (triesLeft == 0) throw;
        }
    }
}

void Store::TryTogether(const std::function<void()>& work) {
    database->Run(database->begin, {});
    isChanging = true;
    try {
        work();
        database->Run("COMMIT", {});
        isChanging = false;
    } catch (...) {
        isChanging = false;
        try {
            database->Run("ROLLBACK", {});
        } catch (const std::exception&) { // the connection is gone, and with it the transaction
        }
        throw;
    }
}

/// Outside of a transaction nothing hangs on what was read before: after a restart of the server it is asked again.
std::vector<Database::Row> Store::Look(const char* command, std::initializer_list<std::string_view> values) {
    try {
        return database->Run(command, values);
    } catch (const Database::Conflict&) {
        if (isChanging) throw;
        return database->Run(command, values);
    }
}

std::string Store::FindText(std::string_view kind, const std::string& id) {
    const auto rows = Look("SELECT json FROM records WHERE kind = $1 AND id = $2", {kind, id});
    return rows.empty() ? "" : rows[0][0];
}

/// Writing it at once, even if it isn't there yet, is what makes both databases keep others away.
Store::Text Store::Hold(std::string_view kind, const std::string& id) {
    const auto rows = database->Run("INSERT INTO records (kind, id, json, lists) VALUES ($1, $2, '', '') "
                                    "ON CONFLICT (kind, id) DO UPDATE SET json = records.json RETURNING json, lists",
                                    {kind, id});
    return {rows.at(0)[0], rows[0][1]};
}

std::string Store::AsText(const std::vector<Listed>& lists) {
    if (lists.empty()) return "";
    Json text = Json::array();
    for (const Listed& entry : lists) text.push_back({entry.list, entry.within, std::string(entry.place)});
    return text.dump(-1, ' ', false, Json::error_handler_t::replace);
}

void Store::Save(std::string_view kind, const std::string& id, const Text& before, const Text& after) {
    if (after.json.empty()) database->Run("DELETE FROM records WHERE kind = $1 AND id = $2", {kind, id});
    else if (after.json != before.json || after.lists != before.lists)
        database->Run("UPDATE records SET json = $3, lists = $4 WHERE kind = $1 AND id = $2",
                      {kind, id, after.json, after.lists});
    if (after.lists == before.lists) return;

    using Entries = std::vector<std::vector<std::string>>;
    const auto entriesOf = [](const std::string& text) {
        return text.empty() ? Entries() : Json::parse(text).get<Entries>();
    };
    const Entries old = entriesOf(before.lists), current = entriesOf(after.lists);
    const auto without = [](const Entries& entries, const Entries& others, const auto& work) {
        for (const auto& entry : entries)
            if (std::ranges::find(others, entry) == others.end()) work(entry);
    };
    without(old, current, [&](const auto& entry) {
        database->Run("DELETE FROM lists WHERE kind = $1 AND list = $2 AND within = $3 AND place = $4 AND id = $5",
                      {kind, entry.at(0), entry.at(1), entry.at(2), id});
    });
    without(current, old, [&](const auto& entry) {
        database->Run("INSERT INTO lists (kind, list, within, place, id) VALUES ($1, $2, $3, $4, $5) "
                      "ON CONFLICT DO NOTHING",
                      {kind, entry.at(0), entry.at(1), entry.at(2), id});
    });
}

#define STRETCH "FROM lists WHERE kind = $1 AND list = $2 AND within = $3 AND place >= $4 AND place < $5 "

namespace {

/// The first place that is wanted, and one behind the last: no text goes on with a sign above U+10FFFF.
struct Stretch {
    explicit Stretch(const Wanted& wanted)
        : first(wanted.after.empty() ? std::string(wanted.beginsWith) : wanted.after + '\1'),
          end(std::string(wanted.beginsWith) + "\xF4\x8F\xBF\xBF"),
          most(std::to_string(wanted.most)) {}

    std::string first, end, most;
};

} // namespace

std::vector<std::pair<std::string, std::string>> Store::ListTexts(std::string_view kind, const Wanted& wanted) {
    const Stretch stretch(wanted);
    const char* const command =
        wanted.lastFirst
            ? "SELECT records.id, json FROM (SELECT kind, place, id " STRETCH "ORDER BY place DESC, id DESC LIMIT $6) "
              "AS found JOIN records ON records.kind = found.kind AND records.id = found.id "
              "ORDER BY place DESC, found.id DESC"
            : "SELECT records.id, json FROM (SELECT kind, place, id " STRETCH "ORDER BY place, id LIMIT $6) "
              "AS found JOIN records ON records.kind = found.kind AND records.id = found.id ORDER BY place, found.id";
    std::vector<std::pair<std::string, std::string>> texts;
    for (auto& row : Look(command, {kind, wanted.list, wanted.within, stretch.first, stretch.end, stretch.most}))
        texts.emplace_back(std::move(row[0]), std::move(row[1]));
    return texts;
}

int Store::CountTexts(std::string_view kind, const Wanted& wanted) {
    const Stretch stretch(wanted);
    const auto rows = Look("SELECT count(*) FROM (SELECT 1 " STRETCH "LIMIT $6) AS found",
                           {kind, wanted.list, wanted.within, stretch.first, stretch.end, stretch.most});
    return std::stoi(rows.at(0)[0]);
}
