/*
 * Shows a label's text in changed letters while the text itself stays as it was set. ShownText()
 * gets the changed copy from InCase() and keeps it, and works it out again only when the text or
 * the case differs from the last time.
 */
#include "game/core/text/UniversalText.h"

#include "platform/base/Words.h"

static const Register<UniversalText> registerText;

void UniversalText::Describe(Description<UniversalText>& label) {
    label.Base<UILabel>();
    label.Fields<&UniversalText::charCase>();
}

const std::string& UniversalText::ShownText() const {
    if (charCase == CharCase::normal) return text;
    if (source != text || casedAs != charCase) {
        source = text;
        casedAs = charCase;
        cased = InCase(text, charCase);
    }
    return cased;
}

static char Capital(char letter) { return Upper({&letter, 1})[0]; }

/// Words in capitals are abbreviations and stay.
static std::string TitleCase(std::string_view text) {
    std::string title(text);
    for (const std::string_view word : SplitText(text, " ")) {
        // An empty word, as between two blanks, equals its capitals too and is passed over here,
        // so there is a first letter to change below.
        if (Upper(word) == word) continue;
        std::string changed = Lower(word);
        changed[0] = Capital(changed[0]);
        // The word is a view into text, so its distance from the start is its place in title. That
        // holds only while each changed word is as long as the one it replaces.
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
        // In "go. now" the point sets hasEnded, the blank then sets begins, and "n" becomes "N".
        // In "3.5" the digit after the point isn't blank, so no sentence begins.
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
