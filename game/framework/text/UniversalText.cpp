/*
 * Changes the case of a label's letters for display while the written text stays as it is.
 * ShownText() keeps the last result, and ArabicFixedStr() starts from it to break, shape and turn
 * round the lines for drawing from left to right.
 */
#include "game/framework/text/UniversalText.h"

#include "game/core/text/TextTools.h"
#include "platform/base/Words.h"
#include "platform/ui/Skin.h"

namespace framework {

static const Register<UniversalText> registerText;

void UniversalText::Describe(Description<UniversalText>& label) {
    label.Base<UILabel>();
    label.Fields<&UniversalText::charCase>();
}

const std::string& UniversalText::ShownText() const {
    if (charCase == CharCase::normal) return text;
    // casedAs starts as normal, which never gets this far, so the first call always fills the
    // cache, even for an empty text.
    if (source != text || casedAs != charCase) {
        source = text;
        casedAs = charCase;
        cased = InCase(text, charCase);
    }
    return cased;
}

// ---- Letters ----

static char Capital(char letter) { return Upper({&letter, 1})[0]; }

/// Words in capitals are abbreviations and stay.
static std::string TitleCase(std::string_view text) {
    std::string title(text);
    for (const std::string_view word : SplitText(text, " ")) {
        // This also passes over empty words, which have no changed[0] to write to.
        if (Upper(word) == word) continue;
        std::string changed = Lower(word);
        changed[0] = Capital(changed[0]);
        // The place is counted in the unchanged text, so it fits only while replaced words keep
        // their length.
        title.replace(std::size_t(word.data() - text.data()), word.size(), changed);
    }
    return title;
}

static std::string SentenceCase(std::string_view text) {
    std::string sentences = Lower(text);
    bool begins = true, hasEnded = false; // a point and a blank end a sentence
    for (char& letter : sentences) {
        const bool isBlank = Trimmed({&letter, 1}).empty();
        if (begins) letter = Capital(letter);
        // In "go. now" the point sets hasEnded and the blank then sets begins, so "n" becomes a
        // capital. In "3.5 kg" no blank follows the point, and nothing begins. Further blanks keep
        // begins set.
        begins = hasEnded && isBlank;
        hasEnded = letter == '.' || begins;
    }
    return sentences;
}

std::string UniversalText::InCase(std::string_view text, CharCase charCase) {
    switch (charCase) {
    case CharCase::lower: return Lower(text);
    case CharCase::upper: return Upper(text);
    case CharCase::titleCase: return TitleCase(text);
    case CharCase::sentenceCase: return SentenceCase(text);
    default: return std::string(text);
    }
}

// ---- For other places ----

std::string UniversalText::HindiFixer(std::string_view text) { return UTILES::ToHindi(text, true); }

std::string UniversalText::ArabicFixedStr() const {
    // Text is measured for letters of size 1, so the line width is divided by the scale: 300 at
    // scale 20 leaves 15. A width of 0 means no breaks.
    const float letters = object.LocalScale().x, width = letters > 0 ? lineWidth / letters : 0;
    const Font& font = *Skin::Text(role).font;
    std::string lines, line, shaped; // the present line as it is read, and as it is drawn
    // Words are turned round line by line, after breaking. Turning the whole text first would put
    // its beginning into the last line.
    const auto end = [&] { lines.append(lines.empty() ? "" : "\n").append(UTILES::FlipWords(shaped)); };
    for (const std::string_view word : SplitText(ShownText(), " ")) {
        const std::string longer = line.empty() ? std::string(word) : Text(line, ' ', word);
        // A word too wide for a line still gets one, because an empty line is never ended here.
        if (width > 0 && !line.empty() && LayOutText(font, longer, {}).size.x > width) {
            end();
            line = word;
            shaped = UTILES::ToArabic(word);
        } else {
            shaped += Text(line.empty() ? "" : " ", UTILES::ToArabic(word));
            line = longer;
        }
    }
    end();
    return lines;
}

} // namespace framework
