#pragma once

#include "services/answers/Answers.h"
#include "services/talks/Line.h"

#include <span>

/// A record that games may send on a WebSocket, and who hears it.
struct Topic {
    std::string_view type;
    void (*hear)(std::string_view json, Line& line, Services& services);
};

/// On<Mute>() is the topic of `void Mute(const IMFriendMute& wanted, Line& line, Services& services)`.
template <auto Hear>
constexpr Topic On() {
    return []<class Record>(void (*)(const Record&, Line&, Services&)) {
        return Topic{DescribeDetail::TypeName<Record>(), [](std::string_view json, Line& line, Services& services) {
                         if (const auto record = FromJson<Record>(json)) Hear(*record, line, services);
                     }};
    }(Hear);
}

/// What is spoken on the WebSockets of one path. The first topic is the login: before it nothing else is heard.
struct Talk {
    std::string_view path;
    std::span<const Topic> topics;
    Online::Seen seen;                           // tells a player about somebody whom he watches
    void (*end)(Line& line, Services& services); // a player's line has ended
};

const Talk* FindTalk(std::string_view path); // null: there is none
extern const Talk Messaging, Chat;

/// One frame, "Type:{…}". Types that nobody knows are left out. Throws Refusal when the line should end.
void Hear(const Talk& talk, std::string_view frame, Line& line, Services& services);
