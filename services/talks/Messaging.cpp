#include "game/backend/messages/Messaging.h"

#include "game/backend/messages/Chat.h"
#include "platform/base/Calendar.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "services/answers/Badges.h"
#include "services/answers/HouseDrivers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"
#include "services/talks/Messaging.h"
#include "services/talks/Talks.h"

// Friends, private messages and news.

using enum IMFriendStates;

namespace {

constexpr int MostFriends = 1000, MostMessages = 500, MostNews = 50; // in one answer
constexpr std::size_t MostTextUnits = 500, MostNameUnits = 50;

enum { Away, Here }; // Online::State::status; its message is the room

// ---- What is stored ----

/// How a player stands to another one, who has a record of his own about him.
struct Relation {
    std::string id, player;
    IMResponeFriend seen;         // as he is told of it; whether the other one is there isn't kept
    std::string deleteTime = "0"; // up to which he has thrown away what they wrote
    bool hasNewYes = false;       // the other one has agreed while he wasn't there

    bool IsFriend() const { return seen.status == STATUS_SEND_ACCEPTED || seen.status == STATUS_RECEIVE_ACCEPTED; }
    bool IsBlocked() const { return seen.status == STATUS_IGNORED; }
    bool WasAsked() const { return seen.status == STATUS_RECEIVE_REQUEST; }

    static void Describe(Description<Relation>& relation) {
        relation.Fields<&Relation::player, &Relation::seen, &Relation::deleteTime, &Relation::hasNewYes>();
    }
    /// Strangers who write to him stand behind all others, however many they are.
    std::vector<Listed> Lists() const {
        return {{"of", player, (IsFriend() || IsBlocked() ? "" : "~") + seen.friendID}};
    }
};

/// The rest that messaging knows of a player.
struct Inbox {
    std::string id;
    std::int64_t lastTime = 0; // of his messages, each of which has a later one than those before
    IMUserInfo settings;
    std::vector<std::string> newsRead;
    Machine machine; // on which he played last

    static void Describe(Description<Inbox>& inbox) {
        inbox.Fields<&Inbox::lastTime, &Inbox::settings, &Inbox::newsRead, &Inbox::machine>();
    }
};

std::string IdOf(const std::string& player, const std::string& other) { return player + '\n' + other; }
std::string Both(const std::string& one, const std::string& other) {
    return IdOf(std::min(one, other), std::max(one, other));
}

struct StoredMessage {
    std::string id;
    IMMessage message;
    bool isHidden = false; // from the receiver, who has blocked the sender

    static void Describe(Description<StoredMessage>& stored) {
        stored.Fields<&StoredMessage::message, &StoredMessage::isHidden>();
    }
    std::vector<Listed> Lists() const {
        const Listed::Place time(Calendar::ReadStamp(message.time));
        std::vector<Listed> lists{{"of", message.userID, time}};
        if (!isHidden) lists.push_back({"of", message.to, time});
        lists.push_back({"between", Both(message.userID, message.to), time});
        return lists;
    }
};

struct StoredNews {
    std::string id;
    IMNews news;

    static void Describe(Description<StoredNews>& stored) { stored.Fields<&StoredNews::news>(); }
    std::vector<Listed> Lists() const { return {{"all", "", Calendar::ReadStamp(news.createTime)}}; }
};

// ---- Help ----

std::string NameOf(const std::string& player, Services& services) {
    return ShownName(services.store.Find<StoredPlayer>(player));
}

std::vector<Relation> RelationsOf(const std::string& player, Services& services) {
    return services.store.List<Relation>({.list = "of", .within = player, .most = MostFriends});
}

template <class Change>
void ChangeRelation(const std::string& player, const std::string& other, Services& services, const Change& change) {
    services.store.Change<Relation>(IdOf(player, other), [&](Relation& relation) {
        relation.player = player;
        relation.seen.friendID = other;
        change(relation);
    });
}

/// What concerns the player's own side only. Of those whom he doesn't know nothing is kept.
template <class Change>
void ChangeMine(const Line& line, const std::string& friendId, Services& services, const Change& change) {
    const std::string other = AccountOf(friendId);
    const bool isKnown = !services.store.Find<Relation>(IdOf(line.player, other)).seen.name.empty();
    if (isKnown) ChangeRelation(line.player, other, services, change);
}

/// Changes how two players stand to each other: `change(mine, his)`. A game shows nothing of somebody whom it doesn't
/// know, so both are told first who the other one is, if he is new to them.
template <class Change>
void ChangeBoth(const std::string& player, const std::string& other, Services& services, const Change& change) {
    std::map<std::string, IMResponeFriend> introductions;
    const auto meet = [&](Relation& relation) {
        const bool isNew = relation.seen.name.empty();
        relation.seen.name = NameOf(relation.seen.friendID, services);
        if (isNew) introductions[relation.player] = relation.seen;
    };
    // Sorted, so that two such changes never wait for each other.
    const std::string &first = std::min(player, other), &second = std::max(player, other);
    services.store.Together([&] {
        introductions.clear();
        ChangeRelation(first, second, services, [&](Relation& one) {
            ChangeRelation(second, first, services, [&](Relation& two) {
                meet(one);
                meet(two);
                if (player == first) change(one, two);
                else change(two, one);
            });
        });
    });
    for (const auto& [whom, introduction] : introductions) services.online.Tell(whom, introduction);
}

Online::State StateIn(const std::string& room, const IMUserInfo& settings) {
    return {settings.online_state == OnlineState::ONLINE_INVISIBLE ? Away : Here, room};
}

std::string RoomOf(const Online::State& state) { return state.status == Here ? state.message : ""; }

void ShowFriend(Line& watcher, const std::string& player, const Online::State& before, const Online::State& now) {
    if (before.status != now.status) watcher.Send(IMFriendOnline{player, now.status == Here});
    if (RoomOf(before) != RoomOf(now)) watcher.Send(IMFriendRoomStatus{player, RoomOf(now)});
}

/// He may have changed his name since he was last heard of.
IMResponeFriend AsSeenNow(const Relation& relation, Services& services) {
    IMResponeFriend seen = relation.seen;
    const auto player = services.store.Find<StoredPlayer>(seen.friendID);
    if (!player.name.empty()) seen.name = player.name;
    seen.country = player.country;
    seen.badge = ShownBadge(player, services);
    if (!relation.IsFriend()) return seen;
    const Online::State state = services.online.StateOf(seen.friendID);
    seen.isOnline = state.status == Here;
    seen.roomID = RoomOf(state);
    return seen;
}

// ---- Coming and going ----

/// Who has agreed to be his friend while he was away.
void TellNewFriends(const std::vector<Relation>& relations, Line& line, Services& services) {
    for (const Relation& relation : relations) {
        if (!relation.hasNewYes) continue;
        line.Send(IMFriendStatus{relation.seen.friendID, relation.seen.status});
        ChangeRelation(line.player, relation.seen.friendID, services, [](Relation& told) { told.hasNewYes = false; });
    }
}

void Login(const IMLogin& login, Line& line, Services& services) {
    LetIn(login.userID, login.token, services);
    line.player = AccountOf(login.userID);
    Inbox inbox = services.store.Find<Inbox>(line.player);
    Machine machine{.address = line.address};
    if (login.devices.size() >= 3)
        machine.device = Shortened(OneLine(login.devices[1] + " · " + login.devices[2]), 100);
    if (machine != inbox.machine)
        inbox = services.store.Change<Inbox>(line.player, [&](Inbox& changed) { changed.machine = machine; });
    IMResponeFriends reply;
    std::vector<std::string> friends;
    const std::vector<Relation> relations = RelationsOf(line.player, services);
    for (const Relation& relation : relations) {
        reply.friends.push_back(AsSeenNow(relation, services));
        if (relation.IsFriend()) friends.push_back(relation.seen.friendID);
    }
    line.Send(IMWelcome{.time = Calendar::Stamp(), .server = "Tolvane", .version = "1"});
    line.Send(inbox.settings);
    const Bans bans = BansOf(line.player, services);
    line.Send(bans.AsInfo());
    if (bans.AreMessagesForbidden()) line.Send(bans.AsAction());
    line.Send(reply); // the game asks for messages and news then
    TellNewFriends(relations, line, services);
    services.online.Enter(line, StateIn("", inbox.settings), friends);
}

void End(Line& line, Services& services) { services.online.Leave(line); }

void SetRoom(const IMFriendRoomStatus& wish, Line& line, Services& services) {
    const Inbox inbox = services.store.Find<Inbox>(line.player);
    services.online.SetState(line, StateIn(Shortened(wish.roomID, 100), inbox.settings));
}

void SetVisible(const IMRequestOnlineStatusSetting& wish, Line& line, Services& services) {
    const Inbox inbox =
        services.store.Change<Inbox>(line.player, [&](Inbox& changed) { changed.settings.online_state = wish.state; });
    services.online.SetState(line, StateIn(services.online.StateOf(line.player).message, inbox.settings));
    line.Send(inbox.settings); // his game tells the chat again what he does
}

void SetPush(const IMRequestPushNotificationSetting& wish, Line& line, Services& services) {
    services.store.Change<Inbox>(line.player, [&](Inbox& inbox) { inbox.settings.notification_setting = wish.state; });
}

// ---- Private messages ----

/// Each has a later time than all before it, for both players: a game asks for what came after the last one it knows.
std::string TimeOfNext(const std::string& player, const std::string& other, Services& services) {
    std::int64_t time = Calendar::Milliseconds();
    const std::string &first = std::min(player, other), &second = std::max(player, other);
    services.store.Change<Inbox>(first, [&](Inbox& one) {
        services.store.Change<Inbox>(second, [&](Inbox& two) {
            one.lastTime = two.lastTime = time = std::max({time, one.lastTime + 1, two.lastTime + 1});
        });
    });
    return Text(time);
}

void SendMessage(const IMMessage& wanted, Line& line, Services& services) {
    const std::string to = AccountOf(wanted.to), text = Shortened(OneLine(wanted.message), MostTextUnits);
    if (to == line.player || Trimmed(text).empty() || !services.talking.Spend(line.player) || !IsPlayer(to, services))
        return;
    if (const Bans bans = BansOf(line.player, services); bans.AreMessagesForbidden()) return line.Send(bans.AsAction());
    IMMessage message{.shortMessage = Shortened(OneLine(wanted.shortMessage), MostNameUnits),
                      .type = IsModerator(line.player, services) && wanted.type == "banWarning" ? wanted.type : "",
                      .time = "",
                      .userID = line.player,
                      .name = NameOf(line.player, services),
                      .to = to,
                      .toName = NameOf(to, services),
                      .message = text};
    bool isHidden = false, endsBlock = false, endsRequest = false;
    ChangeBoth(line.player, to, services, [&](Relation& mine, Relation& his) {
        endsBlock = his.IsBlocked() && message.type == "banWarning"; // his game would hide it
        endsRequest = endsBlock && mine.seen.status == STATUS_SEND_REQUEST; // which he was never shown
        if (endsBlock) his.seen.status = STATUS_STRANGER;
        if (endsRequest) mine.seen.status = STATUS_STRANGER;
        isHidden = his.IsBlocked();
        message.time = TimeOfNext(line.player, to, services);
        services.store.Change<StoredMessage>(message.time + ' ' + line.player, [&](StoredMessage& stored) {
            stored.message = message;
            stored.isHidden = isHidden;
        });
    });
    if (endsBlock) services.online.Tell(to, IMFriendStatus{line.player, STATUS_STRANGER});
    if (endsRequest) services.online.Tell(line.player, IMFriendStatus{to, STATUS_STRANGER});
    if (!isHidden) services.online.Tell(to, message);
    services.online.Tell(line.player, message);
}

/// The oldest of them. Who wants the next ones asks again, from the reply's last time on.
void RequestMessages(const IMRequestMessages& request, Line& line, Services& services) {
    std::map<std::string, std::int64_t> deleted;
    for (const Relation& relation : RelationsOf(line.player, services))
        deleted[relation.seen.friendID] = Calendar::ReadStamp(relation.deleteTime);
    const Listed::Place from(Calendar::ReadStamp(request.from));
    const Wanted next{.list = "of", .within = line.player, .after = from, .most = MostMessages};
    IMResponeMessages reply{.messages = {}, .lastTime = request.from};
    for (const StoredMessage& stored : services.store.List<StoredMessage>(next)) {
        const IMMessage& message = stored.message;
        const std::string& other = message.userID == line.player ? message.to : message.userID;
        const std::int64_t time = Calendar::ReadStamp(message.time);
        if (!request.to.empty() && time > Calendar::ReadStamp(request.to)) break;
        reply.lastTime = message.time;
        if (time > deleted[other]) reply.messages.push_back(message);
    }
    line.Send(reply);
}

void SetRead(const IMRequestSetRead& wish, Line& line, Services& services) {
    ChangeMine(line, wish.friendID, services,
               [&](Relation& relation) { relation.seen.readTime = Text(Calendar::ReadStamp(wish.readTime)); });
}

/// What both have deleted goes, a part at a time: nobody else shall wait long.
void Forget(const std::string& player, const std::string& other, Services& services) {
    const auto deleted = [&](const std::string& one, const std::string& by) {
        return Calendar::ReadStamp(services.store.Find<Relation>(IdOf(by, one)).deleteTime);
    };
    const std::int64_t last = std::min(deleted(player, other), deleted(other, player));
    constexpr int part = 50;
    const std::string both = Both(player, other);
    const Wanted oldest{.list = "between", .within = both, .most = part};
    int gone = 0;
    services.store.Together([&] {
        gone = 0;
        for (const StoredMessage& stored : services.store.List<StoredMessage>(oldest)) {
            if (Calendar::ReadStamp(stored.message.time) > last) break;
            services.store.Remove<StoredMessage>(stored.id);
            ++gone;
        }
    });
    if (gone == part) services.loop.Post([=, &services] { Forget(player, other, services); });
}

void DeleteMessages(const IMFriendMessagesDelete& wish, Line& line, Services& services) {
    // A game that has none of them left says 0.
    ChangeMine(line, wish.friendID, services, [&](Relation& relation) {
        relation.deleteTime =
            Text(std::max(Calendar::ReadStamp(relation.deleteTime), Calendar::ReadStamp(wish.deleteTime)));
    });
    Forget(line.player, AccountOf(wish.friendID), services);
}

// ---- Friends ----

/// What a wish makes of the two relations.
struct Step {
    IMFriendStates wish, mine, his;
};
constexpr Step Steps[] = {
    {STATUS_SEND_REQUEST, STATUS_SEND_REQUEST, STATUS_RECEIVE_REQUEST},
    {STATUS_SEND_ACCEPTED, STATUS_RECEIVE_ACCEPTED, STATUS_SEND_ACCEPTED},
    {STATUS_SEND_DENIED, STATUS_RECEIVE_DENIED, STATUS_SEND_DENIED},
    {STATUS_IGNORED, STATUS_IGNORED, STATUS_STRANGER},
    {STATUS_STRANGER, STATUS_STRANGER, STATUS_STRANGER},
};
constexpr Step BothHaveAsked{STATUS_SEND_ACCEPTED, STATUS_SEND_ACCEPTED, STATUS_SEND_ACCEPTED};

/// Nobody can accept what the other one hasn't asked.
bool Fits(IMFriendStates wish, const Relation& mine) {
    if (wish == STATUS_SEND_REQUEST) return !mine.IsFriend() && !mine.IsBlocked();
    return (wish != STATUS_SEND_ACCEPTED && wish != STATUS_SEND_DENIED) || mine.WasAsked();
}

void ChangeFriend(const IMRequestFriendStatus& request, Line& line, Services& services) {
    const std::string other = AccountOf(request.friendID);
    const Step* const wanted = std::ranges::find(Steps, request.status, &Step::wish);
    if (wanted == std::end(Steps) || other == line.player || !IsPlayer(other, services)) return;
    if (wanted->wish == STATUS_SEND_REQUEST && !services.talking.Spend(line.player)) return;
    const Step* step = wanted;
    bool isDone = false, reachesHim = false;
    IMFriendStates now = STATUS_STRANGER;
    ChangeBoth(line.player, other, services, [&](Relation& mine, Relation& his) {
        step = wanted->wish == STATUS_SEND_REQUEST && mine.WasAsked() ? &BothHaveAsked : wanted;
        isDone = Fits(step->wish, mine);
        reachesHim = isDone && !his.IsBlocked(); // who has blocked somebody stays as he is
        if (isDone) mine.seen.status = step->mine;
        if (reachesHim) his.seen.status = step->his;
        his.hasNewYes = reachesHim && step->his == STATUS_SEND_ACCEPTED && !services.online.IsConnected(other);
        now = mine.seen.status;
    });
    // What the other one asked may have ended in this moment.
    if (!isDone) return services.online.Tell(line.player, IMFriendStatus{other, now});
    const bool areFriends = reachesHim && step->wish == STATUS_SEND_ACCEPTED;
    const auto watch = [&] {
        services.online.Watch(line.player, other, areFriends);
        services.online.Watch(other, line.player, areFriends);
    };
    if (!areFriends) watch(); // first: he may accept at once, on another server, and that must be the last word
    services.online.Tell(line.player, IMFriendStatus{other, now});
    // Who is blocked hears only that they are no friends.
    if (reachesHim) services.online.Tell(other, IMFriendStatus{line.player, step->his});
    if (areFriends) watch();
    if (step->wish != STATUS_IGNORED) return;
    services.chatters.Watch(other, line.player, false); // whatever he has open that shows where this player is
    services.chatters.Tell(other, ChatStatus{.user = line.player});
}

void Mute(const IMFriendMute& wish, Line& line, Services& services) {
    ChangeMine(line, wish.friendID, services, [&](Relation& relation) { relation.seen.isMute = wish.isMute; });
    line.Send(wish);
}

void Notify(const IMFriendNotification& wish, Line& line, Services& services) {
    ChangeMine(line, wish.friendID, services,
               [&](Relation& relation) { relation.seen.isNotification = wish.isNotification; });
    line.Send(wish);
}

// ---- News ----

void RequestNews(const IMRequestNews& request, Line& line, Services& services) {
    const std::vector<std::string> read = services.store.Find<Inbox>(line.player).newsRead;
    const Listed::Place from(Calendar::ReadStamp(request.from));
    const Wanted newest{.list = "all", .after = from, .most = MostNews, .lastFirst = true};
    IMResponeNews reply{.news = {}, .lastTime = request.from};
    for (StoredNews& stored : services.store.List<StoredNews>(newest)) {
        const std::int64_t end = Calendar::ReadStamp(stored.news.expireTime);
        if (end > 0 && end < Calendar::Milliseconds()) continue;
        stored.news.read = std::ranges::find(read, stored.news.createTime) != read.end();
        reply.news.push_back(std::move(stored.news));
    }
    if (!reply.news.empty()) reply.lastTime = reply.news.front().createTime;
    line.Send(reply);
}

void ReadNews(const IMUserNewsRead& wish, Line& line, Services& services) {
    services.store.Change<Inbox>(line.player, [&](Inbox& inbox) {
        std::erase(inbox.newsRead, wish.newsID);
        inbox.newsRead.push_back(wish.newsID.substr(0, 20));
        if (inbox.newsRead.size() > 100) inbox.newsRead.erase(inbox.newsRead.begin());
    });
}

constexpr Topic Topics[] = {
    On<Login>(),   On<SendMessage>(), On<RequestMessages>(), On<ChangeFriend>(), On<Mute>(),
    On<Notify>(),  On<SetRead>(),     On<DeleteMessages>(),  On<SetPush>(),      On<SetVisible>(),
    On<SetRoom>(), On<RequestNews>(), On<ReadNews>(),
};

} // namespace

const Talk Messaging{.path = "/TolvaneIM/im", .topics = Topics, .seen = ShowFriend, .end = End};

int CountFriends(const std::string& player, Services& services) {
    return int(std::ranges::count_if(RelationsOf(player, services), &Relation::IsFriend));
}

void TellOthersOfName(const std::string& player, Services& services) {
    for (const Relation& own : RelationsOf(player, services)) {
        const std::string& other = own.seen.friendID;
        if (services.online.IsConnected(other))
            services.online.Tell(other, AsSeenNow(services.store.Find<Relation>(IdOf(other, player)), services));
    }
}

bool HasBlocked(const std::string& player, const std::string& other, Services& services) {
    return services.store.Find<Relation>(IdOf(player, other)).IsBlocked();
}

bool IsInvisible(const std::string& player, Services& services) {
    return services.store.Find<Inbox>(player).settings.online_state == OnlineState::ONLINE_INVISIBLE;
}

Machine MachineOf(const std::string& player, Services& services) { return services.store.Find<Inbox>(player).machine; }

/// Those whose names begin with the text, whatever their case. The house's drivers would never answer.
IMReplyUserSearch Answer(const Questions::SearchPlayers& wish, Services& services) {
    const std::string_view name = Trimmed(wish.name);
    if (name.empty()) return {};
    IMReplyUserSearch reply;
    for (const auto& player : FindByName<StoredPlayer>(name, services))
        if (!IsOfHouse(player.id))
            reply.users.push_back({player.id, player.name, player.country, ShownPicture(player, services)});
    return reply;
}

void PublishNews(IMNews news, Services& services) {
    news.createTime = news.updateTime = Calendar::Stamp();
    services.store.Change<StoredNews>(news.createTime, [&](StoredNews& stored) { stored.news = news; });
    services.online.TellAll(IMUserNews{news});
}
