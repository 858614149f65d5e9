#include "game/backend/messages/Done.h"
#include "game/backend/messages/News.h"
#include "platform/base/Calendar.h"
#include "services/answers/Answers.h"
#include "services/answers/Players.h"

// What players and those who run the services write to each other.

using namespace Questions;

namespace {

struct SupportTalk {
    std::string id, name, email;
    std::vector<SupportMessage> messages;
    int read = 0; // how many of them the player has seen
    std::string last = "0";

    static void Describe(Description<SupportTalk>& talk) {
        using T = SupportTalk;
        talk.Fields<&T::name, &T::email, &T::messages, &T::read, &T::last>();
    }
    std::vector<Listed> Lists() const { return {{"all", "", Calendar::ReadStamp(last)}}; }
};

struct OpenTalks {
    std::vector<std::string> players; // their ids
    std::vector<SupportTalk> talks;   // of each

    static void Describe(Description<OpenTalks>& list) { list.Fields<&OpenTalks::players, &OpenTalks::talks>(); }
};

constexpr std::size_t MostMessages = 500; // of one talk

} // namespace

SupportRespond Answer(const TalkToSupport& wish, const std::string& account, Services& services) {
    const std::string text = wish.message.value_or("");
    const auto talk = services.store.Change<SupportTalk>(account, [&](SupportTalk& changed) {
        changed.name = wish.playerName;
        changed.email = wish.playerEmail;
        if (!text.empty()) {
            if (changed.messages.size() >= MostMessages)
                changed.messages.erase(changed.messages.begin(), changed.messages.begin() + MostMessages / 2);
            changed.last = Calendar::Stamp();
            changed.messages.push_back({text, changed.last, ""});
        }
        changed.read = int(changed.messages.size());
    });
    const auto known = std::size_t(std::max(wish.from, 0));
    SupportRespond reply{.Messages = {}, .NextUpdate = 5, .Reset = known > talk.messages.size(), .Error = ""};
    const std::size_t begin = reply.Reset ? 0 : known;
    reply.Messages.assign(talk.messages.begin() + std::ptrdiff_t(begin), talk.messages.end());
    return reply;
}

UnreadReply Answer(const UnreadSupport& wish, Services& services) {
    const auto talk = services.store.Find<SupportTalk>(AccountOf(wish.userID));
    return {"", int(talk.messages.size()) - talk.read, 30};
}

/// For who runs the services: answers the player `to`. Without a message it shows what he wrote, or without a player
/// who wrote last.
std::string AnswerSupport(const Form& form, Services& services) {
    if (!form.contains("message")) {
        OpenTalks reply;
        if (form.contains("to")) reply.talks = {services.store.Find<SupportTalk>(AccountOf(FieldOf(form, "to")))};
        else reply.talks = services.store.List<SupportTalk>({.list = "all", .most = 20, .lastFirst = true});
        for (const SupportTalk& talk : reply.talks) reply.players.push_back(talk.id);
        return ToJson(reply);
    }
    const std::string player = AccountOf(Needed(form, "to"));
    if (!IsPlayer(player, services)) throw Refusal(404, "there is no such player");
    const std::string name = services.store.Find<StoredPlayer>(AccountOf(FieldOf(form, "userID"))).name;
    services.store.Change<SupportTalk>(player, [&](SupportTalk& talk) {
        talk.last = Calendar::Stamp();
        talk.messages.push_back({Needed(form, "message", 4000), talk.last, name.empty() ? "Tolvane" : name});
    });
    return ToJson(Done());
}
