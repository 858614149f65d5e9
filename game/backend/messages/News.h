#pragma once

#include "platform/base/Describe.h"

#include <vector>

// What the makers of the game tell players, and what players write to them. The game reads these records and the
// services write them.

struct NewsRespond {
    std::string News;   // a line each
    int NextUpdate = 0; // seconds until there may be others
    std::string Error;

    static void Describe(Description<NewsRespond>& reply) {
        reply.Fields<&NewsRespond::News, &NewsRespond::NextUpdate, &NewsRespond::Error>();
    }
};

struct SupportMessage {
    std::string Message{}, Time{}; // milliseconds since 1970
    std::string AdminName{};       // who answered; empty: the player wrote it

    static void Describe(Description<SupportMessage>& message) {
        message.Fields<&SupportMessage::Message, &SupportMessage::Time, &SupportMessage::AdminName>();
    }
};

struct SupportRespond {
    std::vector<SupportMessage> Messages; // the new ones, the oldest first
    int NextUpdate = 0;                   // seconds
    bool Reset = false;                   // the game forgets what it has
    std::string Error;

    static void Describe(Description<SupportRespond>& reply) {
        using R = SupportRespond;
        reply.Fields<&R::Messages, &R::NextUpdate, &R::Reset, &R::Error>();
    }
};

struct UnreadReply {
    std::string Error;
    int Unread = 0, NextUpdate = 0;

    static void Describe(Description<UnreadReply>& reply) {
        reply.Fields<&UnreadReply::Error, &UnreadReply::Unread, &UnreadReply::NextUpdate>();
    }
};
