#pragma once

#include "game/social/chat/Groups.h"

#include <set>

/// What other players ask this one for: to be their friend, to come into a group, to drive with them. He answers as soon
/// as he is free in a garage, one after the other. Until the game ends each may ask once for each thing, and
/// strangers only for a few.
class PlayerRequests final : public Component {
public:
    static inline Only<PlayerRequests> Instance;

    std::size_t Count() const { return requests.size(); } // that wait
    void Answer(bool accepts);                            // to the first
    void OnAccepted() { Answer(true); }

    static void Describe(Description<PlayerRequests>& requests) { requests.Messages<&PlayerRequests::OnAccepted>(); }
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    struct Kind;
    struct Request {
        const Kind* kind;
        InviteMessage message;
    };
    static const Kind kinds[];

    void OnPrivate(ChatLine line);
    Request TakeFirst(bool mayComeAgain);

    std::vector<Request> requests; // the first is asked about
    Ref<Object> question;
    bool isAsking = false;
    std::set<std::pair<std::string, std::string>> asked; // who, and for what
    std::string user;                                    // whom they ask
};
