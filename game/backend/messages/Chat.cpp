#include "game/backend/messages/Chat.h"

#include "platform/base/Words.h"

#include <set>

std::string WithoutWords(std::string text, const std::map<std::string, std::string>& list) {
    const std::string typed = text;
    std::set<std::string_view> replaced; // each once: what stands there instead may hold the word itself
    for (const std::string_view word : SplitText(typed, " ")) {
        const auto found = list.find(InSmallLetters(word));
        if (word.empty() || found == list.end() || !replaced.insert(word).second) continue;
        const std::string& instead = found->second;
        for (std::size_t at = 0; (at = text.find(word, at)) != text.npos; at += instead.size())
            text.replace(at, word.size(), instead);
    }
    return text;
}
