#include "game/backend/messages/News.h"

#include "game/backend/messages/Done.h"
#include "services/answers/Answers.h"
#include "services/talks/Messaging.h"

namespace {

struct StoredTicker {
    std::string id, news; // a line each

    static void Describe(Description<StoredTicker>& ticker) { ticker.Fields<&StoredTicker::news>(); }
};

/// What runs across the screen until a moderator has written something.
const std::map<std::string, std::string> Welcomes{
    {"EN", "Welcome to Tolvane!\nHit a cone to take it: each one gives you time\n"
           "Friends on your network? A switch in Rooms lets them in"},
    {"AR", "أهلًا بك في Tolvane!\nاصدم القمع لتأخذه: كل قمع يمنحك وقتًا\n"
           "أصدقاؤك على شبكتك؟ مفتاح في صفحة الغرف يُدخلهم إليك"},
    {"ES", "¡Te damos la bienvenida a Tolvane!\nChoca con un cono para llevártelo: cada uno te da tiempo\n"
           "¿Amigos en tu red? Un interruptor en Salas los deja entrar"},
};

} // namespace

static NewsRespond NewsIn(const std::string& language, Services& services) {
    const std::string news = services.store.Find<StoredTicker>("ticker").news;
    const auto welcome = Welcomes.find(language);
    const std::string& usual = welcome == Welcomes.end() ? Welcomes.at("EN") : welcome->second;
    return {news.empty() ? usual : news, 60, ""};
}

NewsRespond Answer(const Questions::NewsInGarages& wish, Services& services) { return NewsIn(wish.language, services); }
NewsRespond Answer(const Questions::NewsInLevels& wish, Services& services) { return NewsIn(wish.language, services); }

/// With `news` it sets what runs across everybody's screen, with `header` it publishes news for the inbox.
std::string PostNews(const Form& form, Services& services) {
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
