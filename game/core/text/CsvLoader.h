#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Rows of fields between commas, as spreadsheets write them. A field in quotes may hold commas, but neither quotes nor
/// line breaks.
class CSVLoader {
public:
    using Row = std::vector<std::string>;

    void Load(std::string_view content, bool skipEmptyRows); // those that hold nothing but commas

    int rowsCount() const { return int(lines.size()); }
    Row GetRow(int lineIndex) const { return FilterLine(lines.at(std::size_t(lineIndex))); }

    static Row FilterLine(std::string_view line);

private:
    std::vector<std::string> lines;
};
