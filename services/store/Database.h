#pragma once

#include <initializer_list>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// A database that understands SQL: SQLite in a file, or PostgreSQL. Both get the same commands, in which $1, $2 …
/// stand for the values; these are bound, never written into a command.
class Database {
public:
    /// A file, or an address such as postgresql://user@host/name.
    static std::unique_ptr<Database> Open(const std::string& where);
    virtual ~Database() = default;

    /// The command must live as long as the program: it is prepared once.
    using Row = std::vector<std::string>;
    virtual std::vector<Row> Run(const char* command, std::initializer_list<std::string_view> values) = 0;

    /// A transaction that lost against another one, or its connection, and changed nothing: try again.
    struct Conflict : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    /// What is stored can't be read any more.
    struct Damaged : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    // Where the two differ.
    const char* begin;    // starts a transaction that will write
    const char* textType; // of columns whose values are compared byte by byte
    bool isFile;

protected:
    Database(const char* begin, const char* textType, bool isFile) : begin(begin), textType(textType), isFile(isFile) {}
};

std::unique_ptr<Database> OpenSqlite(const std::string& file);
std::unique_ptr<Database> OpenPostgres(const std::string& address);
