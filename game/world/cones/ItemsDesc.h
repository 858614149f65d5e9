#pragma once

#include "platform/scene/Object.h"

class pickableObject;

/// What a level's items are worth and how they are taken. It sits on the object "itemsDesc", which is switched
/// off where they are only read about.
class ItemsDesc : public Component {
public:
    /// One kind of item.
    struct allItems {
        std::string name;       // as in pickableObject::itemName
        std::string itemObject; // the template that an item of no kind gets when this one was drawn for it
        std::string itemEffect; // the template that appears where it was taken; may be empty
        float itemkeyValue = 1; // for a cone: a second less than it brings
        float moreOnSnow = 0;

        float ValueIn(std::string_view track) const;

        static void Describe(Description<allItems>& item);
    };
    std::vector<allItems> items;

    static int getItemIndex(const pickableObject& item);        // -1 when there is none
    static const allItems* getItem(const pickableObject& item); // null when there is none
    static const allItems* getItem(std::string_view name);

    /// Makes an item of no kind one of the level's, except the last.
    static void assignRandItem(pickableObject& item);

    /// Somebody has taken the item. `withgotit` shows its effect.
    static void captureObject(pickableObject& item, Object& capturer, bool withgotit);

    static void Describe(Description<ItemsDesc>& items) { items.Fields<&ItemsDesc::items>(); }
    void OnStart() override;

private:
    static const ItemsDesc* OfLevel();
};
