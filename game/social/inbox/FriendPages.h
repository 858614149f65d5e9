#pragma once

#include "game/social/messaging/Friend.h"
#include "game/ui/widgets/RecycledList.h"

/// A list of players whom this one knows. Which of them, says each page; the latest to have written come first.
class InboxHandler : public Component {
public:
    Ref<BetterList> betterList;
    Ref<Object> NoFriends; // says that there is nobody
    Ref<Object> loading;   // or that they are on their way

    std::vector<FriendPtr> friends;

    void UpdateItems(int firstSeen);
    void Update() { update = true; } // many changes at once are one

    template <class Page>
    static void Describe(Description<Page>& page) {
        page.template Fields<&Page::betterList, &Page::NoFriends, &Page::loading>();
        page.template Messages<&Page::UpdateItems, &Page::Update>();
    }
    void OnEnable() override;
    void OnFrame() override;

protected:
    virtual bool Shows(Friend& one) const = 0;
    virtual bool ComesFirst(const Friend&) const { return false; }

private:
    void Refresh();

    bool update = false;
};

/// Those with whom he talks.
class InboxPage final : public InboxHandler {
protected:
    bool Shows(Friend& one) const override { return !one.isBlocked() && one.LatestTime() > 0; }
};

/// His friends, and before them those who want to become one.
class FriendsPage final : public InboxHandler {
protected:
    bool Shows(Friend& one) const override { return one.isFriend() || one.isFriendRequestReceived(); }
    bool ComesFirst(const Friend& one) const override { return one.isFriendRequestReceived(); }
};

class BlockListPage final : public InboxHandler {
protected:
    bool Shows(Friend& one) const override { return one.isBlocked(); }
};
