#pragma once

#include "game/backend/messages/Bundles.h"
#include "platform/scene/Only.h"

/// Knows the collections that the services have for the garage, and shows the way to their page once there are some.
class BundleManager : public Component {
public:
    static inline Only<BundleManager> Instance;

    std::vector<BundleItem> AllBundles; // none until the services have answered
    Ref<Object> icon;

    /// The first one with that car; null when there is none.
    static const BundleItem* GetBundleByItemId(const std::string& carId);

    static void Describe(Description<BundleManager>& manager);
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    Routine Fetch();
};

/// The page with a card for each of them.
class BundleUIHandler : public Component {
public:
    Ref<class UIGridSelected> grid;
    std::string card; // the template of one

    static void Open(const std::string& carId = {}); // with the one in front to which the car belongs

    static void Describe(Description<BundleUIHandler>& page);
    void OnStart() override;

private:
    static inline std::string selectBundleByItemId;
};

/// A collection's card. What the player doesn't have is faint; a click on a car leads to it.
class BundleCarIcon : public Component {
public:
    Ref<class UILabel> title, count;
    Ref<Object> cars, owned; // the cars' cards; a mark, once he has all
    std::string car;         // the template of one

    void Setup(const BundleItem& bundle);

    static void Describe(Description<BundleCarIcon>& icon);
};
