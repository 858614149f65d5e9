#pragma once

#include "platform/base/Describe.h"

/// What a player gets for something; the table "EconomyDataBase" lists them.
struct EconomyData {
    std::string key = "nil"; // also that of the answer to an unknown key
    int star = 0, money = 0, xp = 0;

    static void Describe(Description<EconomyData>& data);
};

class EconomyManager {
public:
    static EconomyData GetDataForKey(std::string_view key);
};
