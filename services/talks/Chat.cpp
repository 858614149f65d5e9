#include "game/backend/messages/Clubs.h"
#include "platform/base/Calendar.h"
#include "platform/base/Unicode.h"
#include "services/answers/Badges.h"
#include "services/answers/Clubs.h"
#include "services/answers/Moderation.h"
#include "services/talks/Messaging.h"
#include "services/talks/Talks.h"

#include <nlohmann/json.hpp>

// What players say in channels and to each other while the chat is open.

namespace {

constexpr std::size_t MostChannels = 50, MostTextBytes = 4000, MostWaiting = 20;

/// Invitations into groups, and the answers to them, for somebody who wasn't there.
struct WaitingLines {
    std::string id;
    std::vector<ChatLine> lines;

    static void Describe(Description<WaitingLines>& waiting) { waiting.Fields<&WaitingLines::lines>(); }
};

void Login(const ChatLogin& login, Line& line, Services& services) {
    LetIn(login.userID, login.token, services);
    line.player = AccountOf(login.userID);
    line.signsWith = login.userID;
    line.Send(ChatWelcome());
    services.chatters.Enter(line, {});
    const auto waiting = services.store.Find<WaitingLines>(line.player);
    for (const ChatLine& said : waiting.lines) line.Send(ChatPrivate{line.player, said});
    if (!waiting.lines.empty()) services.store.Remove<WaitingLines>(line.player);
}

void End(Line& line, Services& services) {
    services.channels.LeaveAll(line);
    services.chatters.Leave(line);
}

/// What a club's members say is nobody else's.
bool MayHear(const Line& line, std::string_view channel, Services& services) {
    if (!channel.starts_with(ClubChannels)) return true;
    return IsMember(line.player, channel.substr(ClubChannels.size()), services);
}

void Subscribe(const ChatSubscribe& wish, Line& line, Services& services) {
    std::size_t free = MostChannels - services.channels.HeardBy(line).size();
    ChatSubscribed reply;
    for (const std::string& channel : wish.channels) {
        const bool isDone = !channel.empty() && channel.size() <= 200 && free > 0 && MayHear(line, channel, services);
        reply.channels.push_back(channel);
        reply.results.push_back(isDone);
        if (isDone) --free;
    }
    line.Send(reply);
    const std::size_t history = wish.history < 0 ? Channels::KeptLines : std::size_t(wish.history);
    for (std::size_t i = 0; i < reply.channels.size(); ++i)
        if (reply.results[i]) services.channels.Join(line, reply.channels[i], history);
}

void Unsubscribe(const ChatUnsubscribe& wish, Line& line, Services& services) {
    for (const std::string& channel : wish.channels) services.channels.Leave(line, channel);
}

/// What others see of a line besides its text is what the services know: a game could claim anything, whatever the
/// line is for. One that no game shows, because it can't be read or says that somebody else spoke, gets the code 0.
ChatLine Signed(const ChatLine& said, const Line& line, Services& services) {
    if (said.text.size() > MostTextBytes) throw Refusal(413, "nobody says that much at once");
    ChatLine sent{line.signsWith, said.code, said.text};
    Json text = Json::parse(said.text, nullptr, false);
    const auto sender = text.is_object() ? text.find("SenderId") : text.end();
    if (sender == text.end() || *sender != sent.sender) sent.code = 0;
    if (!text.is_object()) return sent;
    const auto player = services.store.Find<StoredPlayer>(line.player);
    const auto set = [](Json& record, const char* field, const auto& valueFor) {
        if (const auto known = record.find(field); known != record.end() && known->is_string())
            *known = valueFor(known->template get<std::string>());
    };
    const auto decent = [&](const std::string& words) { return WithoutWords(words, ForbiddenWords(services)); };
    set(text, "Message", decent);
    if (text.contains("Group")) set(text["Group"], "GroupName", decent);
    set(text, "Time", [](const std::string&) { return Calendar::Stamp(); });
    if (text.contains("SenderId")) text["SenderName"] = ShownName(player); // else no game shows it
    set(text, "Sender", [&](const std::string&) { return ShownName(player); });
    set(text, "badge", [&](const std::string& badge) { return badge.empty() ? "" : ShownBadge(player, services); });
    sent.text = text.dump(-1, ' ', false, Json::error_handler_t::replace);
    return sent;
}

/// Who floods a channel is heard in part, so that the others are, too.
bool MaySpeak(Line& line, Services& services) {
    return services.talking.Spend(line.player) && !BansOf(line.player, services).AreMessagesForbidden();
}

void Publish(const ChatPublish& said, Line& line, Services& services) {
    if (!MaySpeak(line, services) || !MayHear(line, said.channel, services)) return;
    if (services.channels.IsHeardBy(line, said.channel))
        services.channels.Say(said.channel, Signed(said.line, line, services));
}

void SendPrivate(const ChatPrivate& said, Line& line, Services& services) {
    if (!IsId(said.to)) return;
    const std::string to = AccountOf(said.to);
    if (HasBlocked(to, line.player, services) || !MaySpeak(line, services)) return;
    const ChatLine sent = Signed(said.line, line, services);
    if (services.chatters.IsConnected(to)) return services.chatters.Tell(to, ChatPrivate{to, sent});
    if (ChatCode(sent.code) != ChatCode::GroupInvitation || !IsPlayer(to, services)) return;
    services.store.Change<WaitingLines>(to, [&](WaitingLines& waiting) {
        if (waiting.lines.size() < MostWaiting) waiting.lines.push_back(sent);
    });
}

void SetStatus(const ChatStatus& wish, Line& line, Services& services) {
    const bool isInvisible = IsInvisible(line.player, services);
    services.chatters.SetState(line, isInvisible ? Online::State()
                                                 : Online::State{wish.status, Shortened(wish.message, 100)});
}

/// For him those who have blocked him are never there.
void ChangeFriends(const ChatFriends& wish, Line& line, Services& services) {
    for (const std::string& id : wish.add) {
        if (!IsId(id)) continue;
        const std::string other = AccountOf(id);
        if (HasBlocked(other, line.player, services)) line.Send(ChatStatus{.user = other});
        else services.chatters.Watch(line, other);
    }
    for (const std::string& id : wish.remove)
        if (IsId(id)) services.chatters.Watch(line, AccountOf(id), false);
}

void ShowStatus(Line& watcher, const std::string& player, const Online::State&, const Online::State& now) {
    watcher.Send(ChatStatus{player, now.status, now.message});
}

constexpr Topic Topics[] = {
    On<Login>(),       On<Subscribe>(), On<Unsubscribe>(),   On<Publish>(),
    On<SendPrivate>(), On<SetStatus>(), On<ChangeFriends>(),
};

} // namespace

const Talk Chat{.path = "/TolvaneIM/chat", .topics = Topics, .seen = ShowStatus, .end = End};
