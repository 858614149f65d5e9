#include "services/store/Database.h"

#include <algorithm>
#include <chrono>
#include <libpq-fe.h>
#include <poll.h>
#include <set>

namespace {

using Result = std::unique_ptr<PGresult, void (*)(PGresult*)>;

class Postgres : public Database {
public:
    explicit Postgres(const std::string& address) : Database("BEGIN", "TEXT COLLATE \"C\"", false) {
        // Another process may hang with a record in its hands: it is freed before anybody who waits for it gives up. The
        // address may say otherwise.
        const char* const names[] = {"connect_timeout", "tcp_user_timeout", "options", "dbname", nullptr};
        const char* const values[] = {"5", "5000", "-c idle_in_transaction_session_timeout=2000 -c lock_timeout=3000",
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
            Check(ResultOf(PQsendPrepare(connection, name.c_str(), command, 0, nullptr)), command);
            prepared.insert(command);
        }
        const Result result = ResultOf(
            PQsendQueryPrepared(connection, name.c_str(), int(bound.size()), bound.data(), nullptr, nullptr, 0));
        Check(result, command);
        return RowsOf(result.get());
    }

private:
    using Clock = std::chrono::steady_clock;

    /// False when the server is silent for too long.
    bool WaitUntil(Clock::time_point end, bool canRead) const {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
        pollfd socket{PQsocket(connection), short(canRead ? POLLIN : POLLOUT), 0};
        return poll(&socket, 1, int(std::max<std::int64_t>(left.count(), 0))) > 0;
    }

    /// Everybody waits for the answer. A server that hangs, though its machine is there, counts as gone.
    Result ResultOf(int wasSent) {
        Result last(nullptr, PQclear);
        const auto end = Clock::now() + std::chrono::seconds(4);
        while (wasSent && PQstatus(connection) == CONNECTION_OK) {
            if (PQisBusy(connection)) {
                if (!WaitUntil(end, true)) {
                    BeginReset();
                    throw std::runtime_error("the store doesn't answer");
                }
                PQconsumeInput(connection);
            } else if (PGresult* const next = PQgetResult(connection)) last.reset(next);
            else break;
        }
        return last;
    }

    static std::vector<Row> RowsOf(const PGresult* result) {
        std::vector<Row> rows(std::size_t(PQntuples(result)), Row(std::size_t(PQnfields(result))));
        for (int row = 0; row < int(rows.size()); ++row)
            for (int column = 0; column < PQnfields(result); ++column)
                rows[std::size_t(row)][std::size_t(column)].assign(PQgetvalue(result, row, column),
                                                                   std::size_t(PQgetlength(result, row, column)));
        return rows;
    }

    void BeginReset() {
        prepared.clear();
        reset = PQresetStart(connection) ? PGRES_POLLING_WRITING : PGRES_POLLING_FAILED;
        resetBegan = Clock::now();
    }

    /// A server that was just started again is worth a moment. After that nobody waits for it, but it is tried on.
    void Reconnect() {
        const auto isOnItsWay = [this] { return reset == PGRES_POLLING_READING || reset == PGRES_POLLING_WRITING; };
        if (!isOnItsWay() || Clock::now() > resetBegan + std::chrono::seconds(10)) BeginReset();
        const auto end = resetBegan + std::chrono::seconds(1);
        while (isOnItsWay() && WaitUntil(end, reset == PGRES_POLLING_READING)) reset = PQresetPoll(connection);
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
    PostgresPollingStatusType reset = PGRES_POLLING_OK; // how far a new connection is
    Clock::time_point resetBegan;
    std::set<const char*> prepared;
};

} // namespace

std::unique_ptr<Database> OpenPostgres(const std::string& address) { return std::make_unique<Postgres>(address); }
