#include "services/store/Database.h"

#include <algorithm>
#include <libpq-fe.h>
#include <set>

namespace {

using Result = std::unique_ptr<PGresult, void (*)(PGresult*)>;

class Postgres : public Database {
public:
    explicit Postgres(const std::string& address) : Database("BEGIN", "TEXT COLLATE \"C\"", false) {
        // Nobody shall wait for long when its machine is gone, or another process hangs with a record in its hands. The
        // address may say otherwise.
        const char* const names[] = {"connect_timeout", "tcp_user_timeout", "options", "dbname", nullptr};
        const char* const values[] = {"5", "5000", "-c idle_in_transaction_session_timeout=3000 -c lock_timeout=5000",
                                      address.c_str(), nullptr};
        connection = PQconnectdbParams(names, values, 1);
        PQsetNoticeProcessor(
            connection, [](void*, const char*) {}, nullptr);
        if (PQstatus(connection) == CONNECTION_OK) return;
        const std::string why = PQerrorMessage(connection);
        PQfinish(connection);
        throw std::runtime_error("can't reach the store: " + why);
    }
    ~Postgres() override { PQfinish(connection); }

    std::vector<Row> Run(const char* command, std::initializer_list<std::string_view> values) override {
        if (PQstatus(connection) != CONNECTION_OK) Reconnect();
        std::vector<std::string> texts(values.begin(), values.end()); // with a zero behind each
        std::vector<const char*> bound;
        for (const std::string& text : texts) {
            if (text.find('\0') != text.npos) throw std::runtime_error("the store takes no zero bytes");
            bound.push_back(text.c_str());
        }
        const std::string name = std::to_string(reinterpret_cast<std::uintptr_t>(command));
        if (!prepared.contains(command)) {
            Check({PQprepare(connection, name.c_str(), command, 0, nullptr), PQclear}, command);
            prepared.insert(command);
        }
        const Result result(
            PQexecPrepared(connection, name.c_str(), int(bound.size()), bound.data(), nullptr, nullptr, 0), PQclear);
        Check(result, command);
        return RowsOf(result.get());
    }

private:
    static std::vector<Row> RowsOf(const PGresult* result) {
        std::vector<Row> rows(std::size_t(PQntuples(result)), Row(std::size_t(PQnfields(result))));
        for (int row = 0; row < int(rows.size()); ++row)
            for (int column = 0; column < PQnfields(result); ++column)
                rows[std::size_t(row)][std::size_t(column)].assign(PQgetvalue(result, row, column),
                                                                   std::size_t(PQgetlength(result, row, column)));
        return rows;
    }

    void Reconnect() {
        prepared.clear();
        PQreset(connection);
        if (PQstatus(connection) != CONNECTION_OK)
            throw std::runtime_error(std::string("can't reach the store: ") + PQerrorMessage(connection));
    }

    void Check(const Result& result, std::string_view command) {
        const ExecStatusType status = PQresultStatus(result.get());
        if (status == PGRES_COMMAND_OK || status == PGRES_TUPLES_OK) return;
        const std::string why = std::string("the store: ") + PQerrorMessage(connection);
        // Two that wait for each other, two that make the same table, and a server that went away. After a commit
        // nobody knows whether it was done.
        static const std::set<std::string_view> conflicts = {"40001", "40P01", "23505", "42P07", "42710"};
        const char* const code = PQresultErrorField(result.get(), PG_DIAG_SQLSTATE);
        const bool isLost = PQstatus(connection) != CONNECTION_OK && command != "COMMIT";
        if (isLost || (code && conflicts.contains(code))) throw Conflict(why);
        throw std::runtime_error(why);
    }

    PGconn* connection;
    std::set<const char*> prepared;
};

} // namespace

std::unique_ptr<Database> OpenPostgres(const std::string& address) { return std::make_unique<Postgres>(address); }
