#pragma once

#include "game/backend/messages/Question.h"

#include <vector>

// What the makers of the game tell players, and what players write to them.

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

// ---- Questions ----

namespace Questions {

template <QuestionPath path>
struct NewsQuestion {
    using Question = OpenQuestion<NewsRespond, path>;
    std::string language{};

    static void Describe(Description<NewsQuestion>& wish) { wish.template Fields<&NewsQuestion::language>(); }
};
using NewsInGarages = NewsQuestion<"TolvaneInfo/get_news.jsp">;
using NewsInLevels = NewsQuestion<"TolvaneInfo/get_news_2.jsp">;

using UnreadSupport = QuestionAbout<UnreadReply, "TolvaneInfo/UnreadSupport">;

struct TalkToSupport {
    using Question = PlayersQuestion<SupportRespond, "TolvaneInfo/PostSupport">;
    ShownLine<50> playerName{};
    ShownLine<100> playerEmail{};
    int from = 0; // how many messages the game has
    std::optional<LongText<1000>> message{};
    std::optional<std::string> once{}; // with a message

    static void Describe(Description<TalkToSupport>& wish) {
        using W = TalkToSupport;
        wish.Fields<&W::playerName, &W::playerEmail, &W::from, &W::message, &W::once>();
    }
};

} // namespace Questions
