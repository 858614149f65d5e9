#pragma once

#include "game/backend/messages/Gifts.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <set>

template <class Reply>
struct ReadyQuestion;

/// The cars that players give each other: what this one can give, and what he has sent and got. It is there from the
/// game's start to its end.
class GiftingPage final : public Component {
public:
    static inline Only<GiftingPage> Instance;

    std::vector<InventoryItem> MyItems;
    std::vector<GiftRequest> SentItems, ReceiveItems;
    bool IsGiftPending(std::string_view friendId) const;
    int totalPendingGiftsCount() const; // that wait for his answer
    static inline bool giftingIsReachable = true;

    void GetGiftingCars(); // asks anew
    void SendGift(const GiftRequest& gift);
    void ClaimGift(const GiftRequest& gift, GiftStatus status); // accepts it or refuses it
    void Receive(const GiftRequest& gift);                      // somebody has just sent it

    static inline Event<> OnReceiveItems, OnSend;

    static void Describe(Description<GiftingPage>&) {}
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    void OnSceneLoaded(const std::string& scene);
    Routine Load();
    Routine Send(std::string car, ReadyQuestion<SendGiftReply> wish);
    Routine Claim(int id, std::string car, GiftStatus status);
    void OwnAcceptedCars() const;

    std::set<std::string> underWay; // cars of whose gifts the servers haven't answered; one asks only once
};

/// By whom and for whom. Players are the same in all editions of the game.
bool IsReceived(const GiftRequest& gift);
bool IsSent(const GiftRequest& gift);
