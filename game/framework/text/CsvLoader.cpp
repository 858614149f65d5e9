/*
 * Splits text into lines once but into fields on each request: Load keeps the raw lines, and
 * FilterLine parses them again for GetRow, maxWidth and the check for empty rows.
 */
#include "game/framework/text/CsvLoader.h"

#include "platform/base/Words.h"

namespace framework {

void CSVLoader::Load(std::string_view content, bool skipEmptyRows) {
    lines.clear();
    const std::string text = Replaced(content, "\r\n", "\n");
    for (const std::string_view line : SplitText(text, "\n"))
        if (!line.empty() && !(skipEmptyRows && CheckEmptyRow(FilterLine(line)))) lines.emplace_back(line);
}

int CSVLoader::maxWidth() const {
    std::size_t width = 0;
    for (const std::string& line : lines) width = std::max(width, FilterLine(line).size());
    return int(width);
}

CSVLoader::Row CSVLoader::FilterLine(std::string_view line) {
    Row fields;
    while (!line.empty()) {
        const bool isQuoted = line.front() == '"';
        if (isQuoted) line.remove_prefix(1);
        // For "a,b",c the opening quote is gone, `end` is 3 and five characters are removed, which
        // leaves c. Without a closing quote the field takes the rest of the line.
        const std::size_t end = std::min(line.find(isQuoted ? '"' : ','), line.size());
        fields.push_back(ReplaceEscapeQuotChars(line.substr(0, end)));
        line.remove_prefix(std::min(end + (isQuoted ? 2 : 1), line.size())); // with the comma behind the quote
    }
    return fields;
}

bool CSVLoader::CheckEmptyRow(const Row& row) {
    return std::ranges::all_of(row, [](const std::string& field) { return field.empty(); });
}

std::string CSVLoader::ReplaceEscapeQuotChars(std::string_view text) {
    return Replaced(Replaced(text, "“", "\""), "”", "\"");
}

} // namespace framework
