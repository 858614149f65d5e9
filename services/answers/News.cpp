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
using Texts = std::map<std::string, std::string>;
const Texts InGarages{
    {"EN", "Welcome to Tolvane!\nHit a cone to take it: each one gives you time\n"
           "XP brings rewards: first charges, then a car at 6,000\nThe best driver of each week chooses a car\n"
           "The harder the trial, the more XP its cones bring\n"
           "Achievements pay coins: collect them in your profile\n"
           "Friends on your network? A switch in Rooms lets them in"},
    {"AR", "أهلًا بك في Tolvane!\nاصدم القمع لتأخذه: كل قمع يمنحك وقتًا\n"
           "نقاط XP تجلب لك المكافآت: شحنات أولًا، ثم سيارة عند 6,000\nأفضل سائق في كل أسبوع يختار سيارة\n"
           "كلما زادت صعوبة التحدي، زادت نقاط XP التي تمنحها أقماعه\n"
           "الإنجازات تمنحك عملات: استلمها في ملفك الشخصي\n"
           "أصدقاؤك على شبكتك؟ مفتاح في صفحة الغرف يُدخلهم إليك"},
    {"ES", "¡Te damos la bienvenida a Tolvane!\nChoca con un cono para llevártelo: cada uno te da tiempo\n"
           "Los XP traen recompensas: primero cargas y, con 6000, un coche\nQuien gana la semana elige un coche\n"
           "Cuanto más difícil la contrarreloj, más XP dan sus conos\n"
           "Los logros dan monedas: cóbralas en tu perfil\n"
           "¿Amigos en tu red? Un interruptor en Salas los deja entrar"},
};
const Texts InLevels{
    {"EN", "Save a replay and film it from every side"},
    {"AR", "احفظ إعادة وصوّرها من كل الجهات"},
    {"ES", "Guarda una repetición y fílmala desde todos los lados"},
};

} // namespace

static NewsRespond NewsIn(const std::string& language, const Texts& usual, Services& services) {
    const std::string news = services.store.Find<StoredTicker>("ticker").news;
    const auto own = usual.find(language);
    return {!news.empty() ? news : own == usual.end() ? usual.at("EN") : own->second, 60, ""};
}

NewsRespond Answer(const Questions::NewsInGarages& wish, Services& services) {
    return NewsIn(wish.language, InGarages, services);
}
NewsRespond Answer(const Questions::NewsInLevels& wish, Services& services) {
    return NewsIn(wish.language, InLevels, services);
}

/// With `news` it sets what runs across everybody's screen, with `header` it publishes news for the inbox.
std::string PostNews(const Form& form, Services& services) {
    NeedOneOf(form, {"news", "header"});
    if (form.contains("news"))
        services.store.Change<StoredTicker>("ticker",
                                            [&](StoredTicker& ticker) { ticker.news = FieldOf(form, "news"); });
    if (form.contains("header"))
        PublishNews({.header = Needed(form, "header"),
                     .icon = FieldOf(form, "icon"),
                     .detail = FieldOf(form, "detail"),
                     .image = FieldOf(form, "image"),
                     .link = FieldOf(form, "link"),
                     .linkLabel = FieldOf(form, "linkLabel")},
                    services);
    return ToJson(Done());
}
