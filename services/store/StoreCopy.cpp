#include "services/store/StoreCopy.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "services/store/Store.h"

/// Throws Damaged. An empty file is damaged, too: a power cut leaves such.
static void Check(const std::string& store) {
    const auto database = Database::Open(store);
    const auto answer = [&](const char* question) { return database->Run(question, {}).at(0).at(0); };
    if (answer("PRAGMA quick_check(1)") != "ok" ||
        answer("SELECT count(*) FROM sqlite_master WHERE name = 'records'") == "0" ||
        answer("SELECT count(*) FROM records WHERE NOT json_valid(json)") != "0")
        throw Database::Damaged("the store is damaged");
}

static bool IsWhole(const std::string& store) {
    try {
        Check(store);
        return true;
    } catch (const Database::Damaged&) {
        return false;
    }
}

void StoreCopy::Keep(const std::string& store) {
    if (!std::filesystem::exists(store)) return; // the player threw his data away
    const std::string made = Files::CopyOf(store).string() + ".new";
    std::filesystem::remove(made);
    try {
        Database::Open(store)->Run("VACUUM INTO $1", {made});
        Check(made); // or the good one would be lost
        std::filesystem::rename(made, Files::CopyOf(store));
    } catch (const std::exception& error) { // the one before is still there
        Debug::LogError("no copy of the store: ", error.what());
    }
}

void StoreCopy::UseIfDamaged(const std::string& store) {
    const bool hasCopy = std::filesystem::exists(Files::CopyOf(store));
    if (!hasCopy && !std::filesystem::exists(store)) return; // it is new, or PostgreSQL's
    try {
        if (hasCopy) Check(store);
        else Store opened(store); // better some players than none
    } catch (const Database::Damaged&) {
        Files::PutAside(store, "is damaged");
        for (const char* rest : {"-wal", "-shm"}) std::filesystem::remove(store + rest);
        if (hasCopy && IsWhole(Files::CopyOf(store)))
            std::filesystem::copy_file(Files::CopyOf(store), store); // else it begins anew
    }
}
