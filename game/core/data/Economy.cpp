/*
 * Finds what a key earns by going through the table's rows in order; the first match counts.
 */
#include "game/core/data/Economy.h"

#include "platform/base/Table.h"

static const RegisterTable<std::vector<EconomyData>> registerEconomy("EconomyDataBase");

void EconomyData::Describe(Description<EconomyData>& data) {
    data.Fields<&EconomyData::key, &EconomyData::star, &EconomyData::money, &EconomyData::xp>();
}

EconomyData EconomyManager::GetDataForKey(std::string_view key) {
    for (const EconomyData& data : Table<std::vector<EconomyData>>("EconomyDataBase"))
        if (data.key == key) return data;
    // All amounts are 0, so callers needn't test for null.
    return {};
}
