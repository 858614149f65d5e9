#pragma once

#include "platform/base/Describe.h"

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
