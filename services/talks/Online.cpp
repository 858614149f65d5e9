#include "services/talks/Online.h"

#include "platform/base/Calendar.h"
#include "platform/base/Hash.h"
#include "platform/base/Numbers.h"

static constexpr std::size_t MostWatched = 2000; // by one player
static constexpr float PulseSeconds = 1;
static constexpr int LongestSilence = 4; // own pulses, not seconds: a process that was held up has heard nobody

/// A player has come, changed or gone.
struct Online::News {
    std::string process, player;
    std::int64_t since = 0;
    int round = 0, status = 0;
    std::string message;
    bool isGone = false;

    static void Describe(Description<News>& news) {
        news.Fields<&News::process, &News::player, &News::since, &News::round, &News::status, &News::message,
                    &News::isGone>();
    }
};

/// A process lives and has so many players. Those whom it didn't name in its latest round are no longer there.
struct Online::Pulse {
    std::string process;
    int round = 0;
    std::size_t players = 0;
    std::string asks; // the process that shall tell all about its players, because something was missed

    static void Describe(Description<Pulse>& pulse) {
        pulse.Fields<&Pulse::process, &Pulse::round, &Pulse::players, &Pulse::asks>();
    }
};

struct Online::Look {
    std::string player, other;
    bool shall = true;

    static void Describe(Description<Look>& look) { look.Fields<&Look::player, &Look::other, &Look::shall>(); }
};

Online::Online(std::string name, Loop& loop, Bus& bus, Seen seen)
    : name(std::move(name)), process(NewSecret().substr(0, 12)), bus(bus), seen(seen) {
    const auto listen = [this]<class Record>(const char* subject, std::type_identity<Record>) {
        this->bus.Listen(this->name + subject, [this](std::string_view bytes) {
            if (const auto record = FromJson<Record>(bytes)) Hear(*record);
        });
    };
    listen(".player", std::type_identity<News>());
    listen(".pulse", std::type_identity<Pulse>());
    listen(".watch", std::type_identity<Look>());
    bus.Listen(this->name + ".tell", [this](std::string_view bytes) { HearTold(bytes); });
    bus.Listen(this->name + ".all", [this](std::string_view frame) { HearAll(frame); });
    loop.Every(PulseSeconds, [this] { SendPulse(); });
}

// ---- Frames ----

/// The id's length goes first, because ids may hold any sign.
void Online::Tell(const std::string& player, const std::string& frame) {
    bus.Tell(name + ".tell", Text(player.size(), ' ', player, frame));
}

void Online::HearTold(std::string_view bytes) {
    const std::size_t space = bytes.find(' ');
    const std::size_t length = ReadNumber<std::size_t>(bytes.substr(0, space)).value_or(0);
    const auto seat = here.find(std::string(bytes.substr(space + 1, length)));
    if (seat != here.end())
        seat->second.line->Send(std::make_shared<const std::string>(bytes.substr(space + 1 + length)));
}

void Online::HearAll(std::string_view frame) {
    const auto shared = std::make_shared<const std::string>(frame);
    for (const auto& [player, seat] : here) seat.line->Send(shared);
}

// ---- Players ----

const Online::Process::Player* Online::Find(const std::string& player) const {
    for (const auto& [id, process] : processes)
        if (const auto found = process.players.find(player); found != process.players.end()) return &found->second;
    return nullptr;
}

Online::State Online::StateOf(const std::string& player) const {
    const Process::Player* const known = Find(player);
    return known ? known->state : State();
}

bool Online::IsConnected(const std::string& player) const { return here.contains(player) || Find(player); }

void Online::Enter(Line& line, const State& state, const std::vector<std::string>& watched) {
    std::int64_t since = Calendar::Milliseconds();
    if (const Process::Player* const known = Find(line.player)) since = std::max(since, known->since + 1);
    if (const auto before = here.find(line.player); before != here.end()) {
        since = std::max(since, before->second.since + 1);
        Replace(before, "the player has connected again");
    }
    Seat& seat = here[line.player];
    seat = {line.shared_from_this(), since, state, {watched.begin(), watched.end()}};
    for (const std::string& other : seat.watched) watchers[other].insert(line.player);
    Announce(line.player, seat);
}

void Online::Leave(Line& line) {
    const auto place = here.find(line.player);
    if (place == here.end() || place->second.line.get() != &line) return; // he has another one by now
    Announce(line.player, Free(place), true);
}

/// His friends needn't know, for he is still there.
void Online::Replace(Seats::iterator place, std::string_view why) { Free(place).line->End(why); }

Online::Seat Online::Free(Seats::iterator place) {
    const auto seat = here.extract(place);
    for (const std::string& other : seat.mapped().watched) StopWatching(seat.key(), other);
    return std::move(seat.mapped());
}

void Online::SetState(Line& line, const State& state) {
    const auto seat = here.find(line.player);
    if (seat == here.end() || seat->second.line.get() != &line || seat->second.state == state) return;
    seat->second.state = state;
    Announce(line.player, seat->second);
}

void Online::Announce(const std::string& player, const Seat& seat, bool isGone) {
    const News news{process, player, seat.since, round, seat.state.status, seat.state.message, isGone};
    bus.Tell(name + ".player", ToJson(news));
}

/// Every process hears this, also the one that says it, and so all come to the same result.
void Online::Hear(const News& news) {
    State before;
    for (auto& [id, process] : processes) {
        const auto known = process.players.find(news.player);
        if (known == process.players.end()) continue;
        if (known->second.since > news.since) return; // he has connected again since then
        before = known->second.state;
        process.players.erase(known);
    }
    const State now = news.isGone ? State() : State{news.status, news.message};
    if (!news.isGone) processes[news.process].players[news.player] = {news.since, news.round, now};
    if (const auto seat = here.find(news.player); seat != here.end() && seat->second.since < news.since)
        Replace(seat, "the player has connected elsewhere");
    ShowWatchers(news.player, before, now);
}

// ---- Who watches whom ----

void Online::Watch(const std::string& player, const std::string& other, bool shall) {
    bus.Tell(name + ".watch", ToJson(Look{player, other, shall}));
}

/// A game sends whole lists of friends: the other processes needn't hear them.
void Online::Watch(const Line& line, const std::string& other, bool shall) { Hear(Look{line.player, other, shall}); }

void Online::Hear(const Look& look) {
    const auto seat = here.find(look.player);
    if (seat == here.end()) return;
    if (!look.shall) {
        if (seat->second.watched.erase(look.other) > 0) StopWatching(look.player, look.other);
    } else if (seat->second.watched.size() < MostWatched && seat->second.watched.insert(look.other).second) {
        watchers[look.other].insert(look.player);
        seen(*seat->second.line, look.other, {}, StateOf(look.other));
    }
}

void Online::StopWatching(const std::string& player, const std::string& other) {
    const auto known = watchers.find(other);
    known->second.erase(player);
    if (known->second.empty()) watchers.erase(known);
}

void Online::ShowWatchers(const std::string& player, const State& before, const State& now) {
    const auto found = watchers.find(player);
    if (before == now || found == watchers.end()) return;
    for (const std::string& watcher : found->second) seen(*here.at(watcher).line, player, before, now);
}

// ---- The other processes ----

void Online::SendPulse() {
    if (std::exchange(isAsked, false)) {
        ++round;
        for (const auto& [player, seat] : here) Announce(player, seat);
    }
    bus.Tell(name + ".pulse", ToJson(Pulse{process, round, here.size(), ""}));
    for (auto other = processes.begin(); other != processes.end();) {
        const bool isDead = ++other->second.silence > LongestSilence && other->first != process;
        if (isDead) Forget(other->second, [](const Process::Player&) { return true; });
        other = isDead ? processes.erase(other) : std::next(other);
    }
}

void Online::Hear(const Pulse& pulse) {
    if (!pulse.asks.empty()) {
        isAsked |= pulse.asks == process;
        return;
    }
    Process& other = processes[pulse.process];
    other.silence = 0;
    Forget(other, [&](const Process::Player& player) { return player.round < pulse.round; });
    if (other.players.size() != pulse.players)
        bus.Tell(name + ".pulse", ToJson(Pulse{process, round, 0, pulse.process}));
}

void Online::Forget(Process& from, const std::function<bool(const Process::Player&)>& isGone) {
    for (auto player = from.players.begin(); player != from.players.end();) {
        if (!isGone(player->second)) {
            ++player;
            continue;
        }
        const auto gone = from.players.extract(player++);
        ShowWatchers(gone.key(), gone.mapped().state, {});
    }
}
