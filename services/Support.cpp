#include "game/backend/messages/News.h"
#include "game/backend/messages/StartUp.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/base/Unicode.h"
#include "services/Answers.h"
#include "services/Messaging.h"
#include "services/Moderation.h"
#include "services/Players.h"

// What runs across the screen, and what players and those who run the services write to each other.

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

constexpr std::size_t MostMessages = 500; // of one talk
constexpr char Welcome[] = "Welcome to Tolvane!\nDrift round a cone to take it: the closer, the better\n"
                           "Friends on your network? Open the rooms and drive together";

} // namespace

std::string GetNews(const Form&, Services& services) {
    const std::string news = services.store.Find<StoredTicker>("ticker").news;
    return ToJson(NewsRespond{news.empty() ? Welcome : news, 60, ""});
}

/// With `news` it sets what runs across everybody's screen, with `header` it publishes news for the inbox.
std::string PostNews(const Form& form, Services& services) {
    const std::string& moderator = Needed(form, "userID");
    LetIn(moderator, FieldOf(form, "accessToken"), services);
    if (!IsModerator(moderator, services)) throw Refusal(403, "only moderators may do that");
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

std::string PostSupport(const Form& form, Services& services) {
    const std::string account = AccountOf(Needed(form, "userID"));
    LetIn(account, FieldOf(form, "accessToken"), services);
    const std::string text = Shortened(FieldOf(form, "message"), 1000);
    const auto talk = services.store.Change<SupportTalk>(account, [&](SupportTalk& changed) {
        changed.name = Shortened(FieldOf(form, "playerName"), 50);
        changed.email = Shortened(FieldOf(form, "playerEmail"), 100);
        if (!text.empty() && changed.messages.size() < MostMessages) {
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

/// For who runs the services: answers the player `to`, or tells whose questions came last.
std::string AnswerSupport(const Form& form, Services& services) {
    const std::string& moderator = Needed(form, "userID");
    LetIn(moderator, FieldOf(form, "accessToken"), services);
    if (!IsModerator(moderator, services)) throw Refusal(403, "only moderators may do that");
    const std::string name = services.store.Find<StoredPlayer>(AccountOf(moderator)).name;
    services.store.Change<SupportTalk>(AccountOf(Needed(form, "to")), [&](SupportTalk& talk) {
        talk.last = Text(Calendar::Milliseconds());
        talk.messages.push_back({Needed(form, "message", 4000), talk.last, name.empty() ? "Tolvane" : name});
    });
    return ToJson(Done());
}
