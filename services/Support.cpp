#include "game/backend/messages/Chat.h"
#include "game/backend/messages/News.h"
#include "game/backend/messages/StartUp.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "services/Answers.h"
#include "services/Messaging.h"
#include "services/Moderation.h"
#include "services/Players.h"

// What runs across the screen, words that nobody says, and what players and those who run the services write to each other.

namespace {

struct StoredTicker {
    std::string id, news; // a line each

    static void Describe(Description<StoredTicker>& ticker) { ticker.Fields<&StoredTicker::news>(); }
};

struct SupportTalk {
    std::string id, name, email;
    std::vector<SupportMessage> messages;
    int read = 0; // how many of them the player has seen
    std::string last = "0";

    static void Describe(Description<SupportTalk>& talk) {
        using T = SupportTalk;
        talk.Fields<&T::name, &T::email, &T::messages, &T::read, &T::last>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", ReadNumber<std::int64_t>(last).value_or(0)}}; }
};

struct OpenTalks {
    std::vector<std::string> players; // their ids
    std::vector<SupportTalk> talks;   // of each

    static void Describe(Description<OpenTalks>& list) { list.Fields<&OpenTalks::players, &OpenTalks::talks>(); }
};

struct StoredWords {
    std::string id, since = "0";
    std::map<std::string, std::string> words;

    static void Describe(Description<StoredWords>& list) { list.Fields<&StoredWords::since, &StoredWords::words>(); }
};

constexpr std::size_t MostMessages = 500; // of one talk

/// What runs across the screen until a moderator has written something.
const std::map<std::string, std::string> Welcomes{
    {"EN", "Welcome to Tolvane!\nDrift round a cone to take it: the closer, the better\n"
           "Friends on your network? Open the rooms and drive together"},
    {"AR", "أهلًا بك في Tolvane!\nانزلق حول القمع لتأخذه: كلما اقتربت كان أفضل\n"
           "أصدقاؤك على شبكتك؟ افتح الغرف وقودوا معًا"},
    {"ES", "¡Te damos la bienvenida a Tolvane!\nDerrapa alrededor de un cono para llevártelo: cuanto más cerca, mejor\n"
           "¿Amigos en tu red? Abre las salas y conduce con ellos"},
};

} // namespace

std::string GetNews(const Form& form, Services& services) {
    const std::string news = services.store.Find<StoredTicker>("ticker").news;
    const auto welcome = Welcomes.find(FieldOf(form, "language"));
    const std::string& usual = welcome == Welcomes.end() ? Welcomes.at("EN") : welcome->second;
    return ToJson(NewsRespond{news.empty() ? usual : news, 60, ""});
}

/// With `news` it sets what runs across everybody's screen, with `header` it publishes news for the inbox.
std::string PostNews(const Form& form, Services& services) {
    ModeratorIn(form, services);
    if (form.contains("news"))
        services.store.Change<StoredTicker>("ticker",
                                            [&](StoredTicker& ticker) { ticker.news = FieldOf(form, "news"); });
    if (form.contains("header"))
        PublishNews({.header = FieldOf(form, "header"),
                     .icon = FieldOf(form, "icon"),
                     .detail = FieldOf(form, "detail"),
                     .image = FieldOf(form, "image"),
                     .link = FieldOf(form, "link"),
                     .linkLabel = FieldOf(form, "linkLabel")},
                    services);
    return ToJson(Done());
}

std::string GetWordFilter(const Form& form, Services& services) {
    const auto list = services.store.Find<StoredWords>("words");
    if (FieldOf(form, "time") == list.since) return ToJson(WordFilter());
    return ToJson(WordFilter{true, list.since, list.words});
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
    ModeratorIn(form, services);
    std::map<std::string, std::string> words;
    for (const std::string_view line : SplitText(FieldOf(form, "words"), "\n")) {
        const std::size_t sign = std::min(line.find('='), line.size());
        const std::string word = Lower(Trimmed(line.substr(0, sign)));
        if (word.empty()) continue;
        const std::string_view instead = Trimmed(line.substr(std::min(sign + 1, line.size())));
        words[word] = instead.empty() ? "***" : instead;
    }
    services.store.Change<StoredWords>("words", [&](StoredWords& list) {
        list.since = Text(Calendar::Milliseconds());
        list.words = words;
    });
    services.wordsRead = {};
    return ToJson(Done());
}

std::string PostSupport(const Form& form, Services& services) {
    const std::string account = PlayerIn(form, services);
    const std::string text = Shortened(FieldOf(form, "message"), 1000);
    const auto talk = services.store.Change<SupportTalk>(account, [&](SupportTalk& changed) {
        changed.name = Shortened(FieldOf(form, "playerName"), 50);
        changed.email = Shortened(FieldOf(form, "playerEmail"), 100);
        if (!text.empty()) {
            if (changed.messages.size() >= MostMessages)
                changed.messages.erase(changed.messages.begin(), changed.messages.begin() + MostMessages / 2);
            changed.last = Text(Calendar::Milliseconds());
            changed.messages.push_back({text, changed.last, ""});
        }
        changed.read = int(changed.messages.size());
    });
    const auto known = std::size_t(std::max(ReadNumber<int>(FieldOf(form, "from")).value_or(0), 0));
    SupportRespond reply{.Messages = {}, .NextUpdate = 5, .Reset = known > talk.messages.size(), .Error = ""};
    const std::size_t begin = reply.Reset ? 0 : known;
    reply.Messages.assign(talk.messages.begin() + std::ptrdiff_t(begin), talk.messages.end());
    return ToJson(reply);
}

std::string GetUnreadSupport(const Form& form, Services& services) {
    const auto talk = services.store.Find<SupportTalk>(AccountOf(Needed(form, "userID")));
    return ToJson(UnreadReply{"", int(talk.messages.size()) - talk.read, 30});
}

/// For who runs the services: answers the player `to`. Without a message it shows what he wrote, or without a player who
/// wrote last.
std::string AnswerSupport(const Form& form, Services& services) {
    const std::string moderator = ModeratorIn(form, services);
    if (!form.contains("message")) {
        OpenTalks reply;
        if (form.contains("to")) reply.talks = {services.store.Find<SupportTalk>(AccountOf(FieldOf(form, "to")))};
        else reply.talks = services.store.List<SupportTalk>({.list = "all", .most = 20, .lastFirst = true});
        for (const SupportTalk& talk : reply.talks) reply.players.push_back(talk.id);
        return ToJson(reply);
    }
    const std::string name = services.store.Find<StoredPlayer>(AccountOf(moderator)).name;
    services.store.Change<SupportTalk>(AccountOf(Needed(form, "to")), [&](SupportTalk& talk) {
        talk.last = Text(Calendar::Milliseconds());
        talk.messages.push_back({Needed(form, "message", 4000), talk.last, name.empty() ? "Tolvane" : name});
    });
    return ToJson(Done());
}
