#include "services/store/StoreCopy.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "services/store/Database.h"

static std::string PlaceOf(const std::string& store) { return store + ".copy"; }

void StoreCopy::Keep(const std::string& store) {
    if (!std::filesystem::exists(store)) return; // the player threw his data away
    const std::string made = PlaceOf(store) + ".new";
    std::filesystem::remove(made);
    try {
        Database::Open(store)->Run("VACUUM INTO $1", {made});
        std::filesystem::rename(made, PlaceOf(store));
    } catch (const std::exception& error) { // the one before is still there
        Debug::LogError("no copy of the store: ", error.what());
    }
}

void StoreCopy::UseIfDamaged(const std::string& store) {
    try {
        Database::Open(store)->Run("SELECT name FROM sqlite_master", {});
    } catch (const Database::Damaged&) {
        Files::PutAside(store, "is damaged");
        for (const char* rest : {"-wal", "-shm"}) std::filesystem::remove(store + rest);
        if (std::filesystem::exists(PlaceOf(store))) std::filesystem::copy_file(PlaceOf(store), store);
    }
}
