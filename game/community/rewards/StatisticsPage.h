#pragma once

#include "game/core/storage/TypedKeyText.h"
#include "game/core/text/Translations.h"
#include "platform/scene/Object.h"

/// Lists what the player has done so far.
class StatsView final : public Component {
public:
    struct Stat {
        std::string key; // a field of PlayerTotals
        TextKey name;
        DataType type = DataType::IntType;
        bool roundToDecimal = false; // shown with two decimals, as floats are

        static void Describe(Description<Stat>& stat);
    };
    std::vector<Stat> allStats;
    Ref<Object> rows; // made from this template:
    std::string row;

    /// As text; nothing for a type that the page doesn't know.
    static std::string getValue(const std::string& key, DataType type, bool roundToDecimal = false);

    static void Describe(Description<StatsView>& page);
    void OnStart() override;
};
