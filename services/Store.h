#pragma once

#include "game/backend/scoring/PlayerTotals.h"

#include <filesystem>
#include <memory>
#include <string>

struct sqlite3;

/// A player as the services know him.
struct StoredPlayer {
    std::string id, name;
    std::string token; // a fingerprint of what he proves himself with; empty until he first did
    PlayerTotals totals;
    int day = 0, week = 0, month = 0; // in which he last won experience
};

/// What the services remember, in one SQLite file.
class Store {
public:
    explicit Store(const std::filesystem::path& file);
    ~Store();

    /// A new one when nobody has that id yet.
    StoredPlayer Find(const std::string& id);
    void Save(const StoredPlayer& player); // all or nothing

private:
    sqlite3* database = nullptr;
};
