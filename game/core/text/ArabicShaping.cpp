#include "game/core/text/ArabicShaping.h"

#include "platform/base/Unicode.h"

#include <unordered_map>

namespace {

/// How a character joins its neighbours and which way it runs.
enum CharLinkAndDirection {
    NotLinkable = 0,
    RightLinked = 2, // joins the letter before it
    LeftLinked = 4,  // joins the letter after it
    BothLinked = RightLinked | LeftLinked,
    WidthLess = 8,    // a diacritic: letters join across it
    noDirection = 16, // blanks, brackets, punctuation
    numbers = 32,     // with noDirection: always runs from left to right
};

/// A letter, or a group of letters that melt into one, with its shapes; 0 for one that it doesn't have.
struct ArCharSet {
    std::u16string source;
    char16_t isolated = 0, final = 0, initial = 0, medial = 0;
    int direction = NotLinkable;
};

constexpr std::u16string_view Allah = u"\u0627\u0644\u0644\u0647";

/// The presentation forms of Unicode stand in rows of 4, 2 or 1, in the order isolated, final, initial, medial.
class TableBuilder {
public:
    std::vector<ArCharSet> rows;

    void From(char16_t firstForm) { next = firstForm; }
    void Add(std::u16string_view source, int direction) {
        ArCharSet row{.source = std::u16string(source), .direction = direction};
        const int forms = next == 0 ? 0 : direction == BothLinked ? 4 : direction == RightLinked ? 2 : 1;
        char16_t* const places[] = {&row.isolated, &row.final, &row.initial, &row.medial};
        for (int i = 0; i < forms; ++i) *places[i] = next++;
        rows.push_back(std::move(row));
    }
    void Add(char16_t source, int direction) { Add({&source, 1}, direction); }
    void AddEach(std::u16string_view sources, int direction) {
        for (const char16_t source : sources) Add(source, direction);
    }

private:
    char16_t next = 0;
};

/// Groups of letters come before the single letters that they begin with, for the first row that fits is taken.
std::vector<ArCharSet> MakeTable() {
    TableBuilder table;
    table.From(0xFDF2);
    table.Add(Allah, NotLinkable);
    table.From(0x0621);
    table.Add(u'\u0621', NotLinkable);
    table.From(0xFEF5);
    for (const std::u16string_view lamAlef : {u"\u0644\u0622", u"\u0644\u0623", u"\u0644\u0625", u"\u0644\u0627"})
        table.Add(lamAlef, RightLinked);

    table.From(0xFE81);
    constexpr std::u16string_view joinOnlyBefore =
        u"\u0622\u0623\u0624\u0625\u0627\u0629\u062F\u0630\u0631\u0632\u0648\u0649";
    for (char16_t letter = 0x0622; letter <= 0x064A; ++letter)
        if (letter <= 0x063A || letter >= 0x0641)
            table.Add(letter, joinOnlyBefore.find(letter) != joinOnlyBefore.npos ? RightLinked : BothLinked);

    // Letters of Persian, Urdu and their neighbours. Some rows stand for forms that are in their place already.
    table.From(0xFB50);
    table.Add(u'\uFB50', RightLinked);
    table.AddEach(u"\uFB52\u067E\uFB5A\uFB5E\uFB62\u0679\uFB6A\uFB6E\uFB72\uFB76\u0686\uFB7E", BothLinked);
    table.AddEach(u"\uFB82\uFB84\uFB86\u0688\u0698\u0691", RightLinked);
    table.AddEach(u"\u06A9\u06AF\uFB96\uFB9A", BothLinked);
    table.AddEach(u"\u06BA\uFBA0\uFBA0\u06C0", RightLinked);
    table.AddEach(u"\u06C1\u06BE", BothLinked);
    table.From(0xFBAE);
    table.AddEach(u"\u06D2\u06D3", RightLinked);
    table.From(0xFBFC);
    table.Add(u'\u06CC', BothLinked);
    table.From(0x061F);
    table.Add(u'\u061F', NotLinkable);

    table.From(u'0');
    table.AddEach(u"0123456789", noDirection | numbers);
    for (const auto& [source, mirrored] :
         {std::pair(u'(', u')'), std::pair(u')', u'('), std::pair(u'?', u'\u061F'), std::pair(u';', u'\u061B')}) {
        table.From(mirrored);
        table.Add(source, noDirection);
    }
    table.From(0);
    table.AddEach(u"\u064E\u064B\u064F\u064C\u0651\u0650\u064D\u0652", WidthLess);
    table.AddEach(u" ,.:\u060C_&^%$#@!~\\\"+-*/=", noDirection);
    table.rows.push_back({u"\u0640", 0x0640, 0x0640, 0x0640, 0x0640, BothLinked});
    return table.rows;
}

/// The first row that stands at a place of a line; null when there is none.
const ArCharSet* RowAt(std::u16string_view line, std::size_t at) {
    static const std::vector<ArCharSet> rows = MakeTable();
    static const auto rowsByFirstLetter = [] {
        std::unordered_map<char16_t, std::vector<const ArCharSet*>> found;
        for (const ArCharSet& row : rows) found[row.source.front()].push_back(&row);
        return found;
    }();
    if (at >= line.size()) return nullptr;
    const auto candidates = rowsByFirstLetter.find(line[at]);
    if (candidates == rowsByFirstLetter.end()) return nullptr;
    for (const ArCharSet* row : candidates->second)
        if (line.substr(at).starts_with(row->source)) return row;
    return nullptr;
}

/// As above, but the word Allah counts only when it stands alone, not as the beginning of a longer word.
const ArCharSet* WholeRowAt(std::u16string_view line, std::size_t at) {
    const ArCharSet* row = RowAt(line, at);
    if (!row || row->source != Allah) return row;
    const ArCharSet* following = RowAt(line, at + Allah.size());
    return following && following->direction & RightLinked ? RowAt(line.substr(0, at + 1), at) : row;
}

/// How the next character joins and runs; letters look across diacritics.
int NextDirection(std::u16string_view line, std::size_t at, const ArCharSet& row) {
    const ArCharSet* next = WholeRowAt(line, at);
    for (; next && next->direction == WidthLess && !(row.direction & noDirection); next = WholeRowAt(line, at))
        at += next->source.size();
    return next ? next->direction : NotLinkable;
}

bool HasLetters(std::u16string_view line) {
    for (std::size_t at = 0; at < line.size(); ++at)
        if (const ArCharSet* row = RowAt(line, at); row && !(row->direction & (WidthLess | noDirection))) return true;
    return false;
}

char16_t FormOf(const ArCharSet& row, bool joinsBefore, bool joinsAfter) {
    if (joinsBefore && joinsAfter) return row.medial;
    return joinsBefore ? row.final : joinsAfter ? row.initial : row.isolated;
}

/// Puts the pieces of one line into the order in which they are seen from the left.
class LineShaper {
public:
    explicit LineShaper(std::u16string_view line) : line(line) {}

    std::u16string Shape() {
        while (pos < line.size()) {
            std::size_t found = pos;
            while (found < line.size() && !WholeRowAt(line, found)) ++found;
            if (found == line.size()) break;
            TakeUnknown(found);
            const ArCharSet& row = *WholeRowAt(line, pos);
            const int next = NextDirection(line, pos + row.source.size(), row);
            if (!(row.direction & noDirection) || next & RightLinked) inArabic = true;
            if (row.direction & noDirection) TakeNeutrals();
            else TakeLetter(row, next);
        }
        if (pos < line.size()) Insert(inArabic ? 0 : leftToRightCount, line.substr(pos));
        std::u16string shaped;
        for (const std::u16string& piece : pieces) shaped += piece;
        return shaped;
    }

private:
    void Insert(std::size_t index, std::u16string_view piece) {
        pieces.emplace(pieces.begin() + static_cast<std::ptrdiff_t>(std::min(index, pieces.size())), piece);
    }

    /// What no row knows, Latin words above all, runs from left to right.
    void TakeUnknown(std::size_t end) {
        if (end == pos) {
            leftToRightCount = 0;
            return;
        }
        Insert(inArabic ? 0 : leftToRightCount, line.substr(pos, end - pos));
        ++leftToRightCount;
        inArabic = false;
        joinsNext = false;
        pos = end;
    }

    void TakeLetter(const ArCharSet& row, int next) {
        pos += row.source.size();
        if (row.direction == WidthLess) {
            Insert(0, row.source);
            return;
        }
        const char16_t form =
            FormOf(row, joinsNext && row.direction & RightLinked, next & RightLinked && row.direction & LeftLinked);
        Insert(0, {&form, 1});
        joinsNext = row.direction & LeftLinked;
    }

    void TakeNeutrals() {
        std::size_t count = 0, inOrder = 0; // those since the last one that was turned round
        for (const ArCharSet* row; (row = WholeRowAt(line, pos)) && row->direction & noDirection; ++pos, ++count) {
            const char16_t character = inArabic && row->isolated ? row->isolated : line[pos];
            if (inArabic && !(row->direction & numbers)) {
                Insert(0, {&character, 1});
                inOrder = 0;
            } else {
                Insert(leftToRightCount + inOrder++, {&character, 1});
            }
        }
        if (leftToRightCount > 0) leftToRightCount += count;
        joinsNext = false;
    }

    std::u16string_view line;
    std::vector<std::u16string> pieces;
    std::size_t pos = 0;
    std::size_t leftToRightCount = 0; // pieces at the front that belong to a left-to-right run
    bool joinsNext = false;           // the last letter reaches for the next one
    bool inArabic = false;
};

std::u16string ShapeLines(std::u16string_view text) {
    std::u16string shaped;
    for (std::size_t start = 0;;) {
        const std::size_t end = std::min(text.find(u'\n', start), text.size());
        const std::u16string_view line = text.substr(start, end - start);
        shaped += HasLetters(line) ? LineShaper(line).Shape() : std::u16string(line);
        if (end == text.size()) return shaped;
        shaped += u'\n';
        start = end + 1;
    }
}

} // namespace

std::string CharSetControl::FixArabicSymbols(std::string_view text) {
    // Labels ask for the same few texts again and again; a typewriter effect asks for every beginning once.
    static std::unordered_map<std::string, std::string> known;
    if (known.size() > 4096) known.clear();
    std::string& shaped = known[std::string(text)];
    if (shaped.empty() && !text.empty()) shaped = ToUtf8(ShapeLines(ToUtf16(text)));
    return shaped;
}
