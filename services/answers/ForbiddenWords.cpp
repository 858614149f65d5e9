#include "game/backend/messages/Chat.h"
#include "game/backend/messages/Done.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "services/answers/Answers.h"
#include "services/answers/Moderation.h"

namespace {

struct StoredWords {
    std::string id, since = "0";
    std::map<std::string, std::string> words;

    static void Describe(Description<StoredWords>& list) { list.Fields<&StoredWords::since, &StoredWords::words>(); }
};

} // namespace

WordFilter Answer(const Questions::GetWordFilter& wish, Services& services) {
    const auto list = services.store.Find<StoredWords>("words");
    if (wish.time == list.since) return {};
    return {true, list.since, list.words};
}

/// The list is read now and then: somebody speaks all the time.
const std::map<std::string, std::string>& ForbiddenWords(Services& services) {
    const auto now = std::chrono::steady_clock::now();
    if (now > services.wordsRead + std::chrono::seconds(10)) {
        services.words = services.store.Find<StoredWords>("words").words;
        services.wordsRead = now;
    }
    return services.words;
}

/// The whole list: "word=other word", a line each. Without another word there are stars.
std::string PostWordFilter(const Form& form, Services& services) {
    NeedOneOf(form, {"words"});
    std::map<std::string, std::string> words;
    for (const std::string_view line : SplitText(FieldOf(form, "words"), "\n")) {
        const std::size_t sign = std::min(line.find('='), line.size());
        const std::string word = InSmallLetters(Trimmed(line.substr(0, sign)));
        if (word.empty()) continue;
        const std::string_view instead = Trimmed(line.substr(std::min(sign + 1, line.size())));
        words[word] = instead.empty() ? "***" : instead;
    }
    services.store.Change<StoredWords>("words", [&](StoredWords& list) {
        list.since = Calendar::Stamp();
        list.words = words;
    });
    services.wordsRead = {};
    return ToJson(Done());
}
