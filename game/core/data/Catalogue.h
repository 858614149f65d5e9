#pragma once

#include "platform/base/Table.h"
#include "platform/base/Words.h"

/// A table whose rows are found by name or by their place. A row names its table and itself:
///
///     static constexpr const char *table = "modesList", *kind = "ModeData";
template <class Row>
class Catalogue {
public:
    static const std::vector<Row>& All() { return Table<std::vector<Row>>(Row::table); }

    /// Null when there is none. The case of letters doesn't matter.
    static const Row* GetDataOf(std::string_view name) {
        for (const Row& row : All())
            if (Lower(row.name) == Lower(name)) return &row;
        return nullptr;
    }

    /// Null when there is none, which is logged.
    static const Row* GetDataAt(int index) {
        if (index >= 0 && index < int(All().size())) return &All()[std::size_t(index)];
        Debug::LogError(Row::kind, index < 0 ? " index less than 0" : " index is out of range");
        return nullptr;
    }
};
