#pragma once

#include "game/backend/messages/Done.h"
#include "game/backend/messages/Question.h"
#include "platform/base/Hash.h"

/// Cars that belong together. The garage shows which of them the player has.
struct BundleItem {
    std::string id;                 // its name is the text "Bundle " and this
    std::vector<std::string> items; // cars, by their ids
    bool available = false;

    static void Describe(Description<BundleItem>& bundle) {
        bundle.Fields<&BundleItem::id, &BundleItem::items, &BundleItem::available>();
    }
};

struct BundleReply {
    std::vector<BundleItem> bundles;
    std::string error;

    static void Describe(Description<BundleReply>& reply) {
        reply.Fields<&BundleReply::bundles, &BundleReply::error>();
    }
};

// ---- Questions ----

namespace Questions {

struct GetBundles {
    using Question = OpenQuestion<BundleReply, "TolvaneIAP/get_product_bundles.jsp">;
    std::string userID{}, platform{}, bundle_version{};

    static void Describe(Description<GetBundles>& wish) {
        wish.Fields<&GetBundles::userID, &GetBundles::platform, &GetBundles::bundle_version>();
    }
};

struct AcceptInvitation {
    using Question = PlayersQuestion<Done, "Tolvane/accept_invitation.jsp">;
    std::string data{}; // from the link
    std::string once = NewSecret();

    static void Describe(Description<AcceptInvitation>& wish) {
        wish.Fields<&AcceptInvitation::data, &AcceptInvitation::once>();
    }
};

} // namespace Questions
