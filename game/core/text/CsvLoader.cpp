/*
 * Keeps the lines of a text and splits one into fields anew whenever its row is asked for. Empty
 * lines are dropped on loading, so a row's index counts kept lines, not those of the source.
 */
#include "game/core/text/CsvLoader.h"

#include "platform/base/Words.h"

void CSVLoader::Load(std::string_view content, bool skipEmptyRows) {
    lines.clear();
    const auto isEmpty = [](std::string_view line) {
        return std::ranges::all_of(FilterLine(line), [](const std::string& field) { return field.empty(); });
    };
    const std::string text = Replaced(content, "\r\n", "\n");
    for (const std::string_view line : SplitText(text, "\n"))
        if (!line.empty() && !(skipEmptyRows && isEmpty(line))) lines.emplace_back(line);
}

CSVLoader::Row CSVLoader::FilterLine(std::string_view line) {
    Row fields;
    while (!line.empty()) {
        const bool isQuoted = line.front() == '"';
        if (isQuoted) line.remove_prefix(1);
        const std::size_t end = std::min(line.find(isQuoted ? '"' : ','), line.size());
        // Curly quotes become straight only after the field is cut out, so they can stand for
        // quotes within it without ending it.
        fields.push_back(Replaced(Replaced(line.substr(0, end), "“", "\""), "”", "\""));
        line.remove_prefix(std::min(end + (isQuoted ? 2 : 1), line.size())); // with the comma behind the quote
    }
    return fields;
}
