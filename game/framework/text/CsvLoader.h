#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace framework {

/// Rows of fields between commas, as spreadsheets write them. A field in quotes may hold commas, but neither quotes nor
/// line breaks.
class CSVLoader {
public:
    using Row = std::vector<std::string>;

    void Load(std::string_view content, bool skipEmptyRows);

    int rowsCount() const { return int(lines.size()); }
    Row GetRow(int lineIndex) const { return FilterLine(lines.at(std::size_t(lineIndex))); }
    int maxWidth() const; // the most fields in a row

    static Row FilterLine(std::string_view line);
    static bool CheckEmptyRow(const Row& row);                        // nothing in any field
    static std::string ReplaceEscapeQuotChars(std::string_view text); // “ and ” become plain

private:
    std::vector<std::string> lines;
};

} // namespace framework
