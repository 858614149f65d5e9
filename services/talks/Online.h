#pragma once

#include "services/Bus.h"
#include "services/Loop.h"
#include "services/talks/Line.h"

#include <map>
#include <set>
#include <unordered_map>

/// The players who are connected, to whichever process of the cluster, and what those who watch a player see of him.
/// When a process dies, the others notice within a few seconds.
class Online {
public:
    /// What others see. The numbers are up to the service; who isn't there has 0 and no message.
    struct State {
        int status = 0;
        std::string message;

        bool operator==(const State&) const = default;
    };
    using Seen = void (*)(Line& watcher, const std::string& player, const State& before, const State& now);

    /// The name begins this service's subjects on the bus.
    Online(std::string name, Loop& loop, Bus& bus, Seen seen);

    /// Reaches him wherever he is connected; nobody, if he isn't.
    template <class Record>
    void Tell(const std::string& player, const Record& record) {
        Tell(player, *FrameOf(record));
    }
    template <class Record>
    void TellAll(const Record& record) {
        bus.Tell(name + ".all", *FrameOf(record));
    }

    State StateOf(const std::string& player) const;
    bool IsConnected(const std::string& player) const;
    bool IsEmpty() const { return here.empty(); } // nobody is connected to this process

    /// The line's player has proven himself. A line that he had before ends, wherever it was.
    void Enter(Line& line, const State& state, const std::vector<std::string>& watched = {});
    void Leave(Line& line);
    void SetState(Line& line, const State& state);

    /// From now on the player sees the other one, or no longer. He may be connected anywhere. He is told at once what
    /// that one does, also that he isn't there.
    void Watch(const std::string& player, const std::string& other, bool shall);
    void Watch(const Line& line, const std::string& other, bool shall = true); // the same for who is connected here

private:
    /// One who is connected here.
    struct Seat {
        std::shared_ptr<Line> line;
        std::int64_t since = 0; // milliseconds; a later login has a greater one, whatever the clocks say
        State state;
        std::set<std::string> watched;
    };
    using Seats = std::unordered_map<std::string, Seat>;

    /// Another process, or this one, as it tells of itself.
    struct Process {
        struct Player {
            std::int64_t since = 0;
            int round = 0;
            State state;
        };
        int silence = 0; // how many pulses this process has sent since it last heard that one's
        std::unordered_map<std::string, Player> players;
    };

    // What processes tell each other.
    struct News;
    struct Pulse;
    struct Look;

    void Tell(const std::string& player, const std::string& frame);
    Seat Free(Seats::iterator place);
    void Replace(Seats::iterator place, std::string_view why);
    void Announce(const std::string& player, const Seat& seat, bool isGone = false);
    void SendPulse();

    void HearTold(std::string_view bytes);
    void HearAll(std::string_view frame);
    void Hear(const News& news);
    void Hear(const Pulse& pulse);
    void Hear(const Look& look);

    const Process::Player* Find(const std::string& player) const;
    void Forget(Process& from, const std::function<bool(const Process::Player&)>& isGone);
    void StopWatching(const std::string& player, const std::string& other);
    void ShowWatchers(const std::string& player, const State& before, const State& now);

    const std::string name, process;
    Bus& bus;
    const Seen seen;
    Seats here;
    std::unordered_map<std::string, std::set<std::string>> watchers; // who is here, by whom they watch
    std::map<std::string, Process> processes;
    int round = 0;        // how often this process has told all about its players
    bool isAsked = false; // to do so again
};
