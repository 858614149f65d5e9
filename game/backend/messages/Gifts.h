#pragma once

#include "game/backend/messages/Done.h"
#include "game/backend/messages/Question.h"
#include "platform/base/Hash.h"

#include <vector>

// Cars that players give each other.

enum class GiftStatus { STATUS_PENDING, STATUS_ACCEPTED, STATUS_REFUSED, STATUS_EXPIRED, STATUS_OWNED };

/// How many of a car the player can still give away.
struct InventoryItem {
    std::string produdctID;
    int quantity = 0;

    static void Describe(Description<InventoryItem>& item) {
        item.Fields<&InventoryItem::produdctID, &InventoryItem::quantity>();
    }
};

struct GiftRequest {
    int id = 0;
    std::string productID{}, from{}, fromName{}, to{}, toName{}, message{};
    GiftStatus status = GiftStatus::STATUS_PENDING;
    std::string time{}; // milliseconds since 1970

    static void Describe(Description<GiftRequest>& gift) {
        using G = GiftRequest;
        gift.Fields<&G::id, &G::productID, &G::from, &G::fromName, &G::to, &G::toName, &G::message, &G::status,
                    &G::time>();
    }
};

struct InventoryReply {
    std::vector<InventoryItem> items;
    std::vector<GiftRequest> requests, receiveRequests; // that he has sent, and that he has got; the latest first
    std::string error;

    static void Describe(Description<InventoryReply>& reply) {
        using R = InventoryReply;
        reply.Fields<&R::items, &R::requests, &R::receiveRequests, &R::error>();
    }
};

struct SendGiftReply {
    int giftID = 0;
    std::string error;

    static void Describe(Description<SendGiftReply>& reply) {
        reply.Fields<&SendGiftReply::giftID, &SendGiftReply::error>();
    }
};

using ResponseGiftReply = Told;

/// On the messaging connection: somebody has just sent the player a gift.
struct IMNewGiftReceivedNotification {
    GiftRequest request;

    static void Describe(Description<IMNewGiftReceivedNotification>& notification) {
        notification.Fields<&IMNewGiftReceivedNotification::request>();
    }
};

// ---- Questions ----

namespace Questions {

using GetInventory = GuestsQuestion<InventoryReply, "TolvaneStore/get_inventory.jsp">;

struct SendGift {
    using Question = PlayersQuestion<SendGiftReply, "TolvaneStore/gift_send.jsp">;
    std::string productID{}, to{};
    LongText<200> message{};
    ShownLine<50> fromName{}, toName{};
    std::string once = NewSecret();

    static void Describe(Description<SendGift>& wish) {
        using W = SendGift;
        wish.Fields<&W::productID, &W::to, &W::message, &W::fromName, &W::toName, &W::once>();
    }
};

struct AnswerGift {
    using Question = PlayersQuestion<ResponseGiftReply, "TolvaneStore/gift_response.jsp">;
    int giftID = 0;
    GiftStatus status = GiftStatus::STATUS_PENDING;
    std::string once = NewSecret();

    static void Describe(Description<AnswerGift>& wish) {
        wish.Fields<&AnswerGift::giftID, &AnswerGift::status, &AnswerGift::once>();
    }
};

} // namespace Questions
