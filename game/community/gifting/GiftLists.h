#pragma once

#include "game/backend/messages/Gifts.h"
#include "game/backend/messages/Profile.h"
#include "game/social/messaging/Friend.h"
#include "game/social/players/PlayerItem.h"
#include "game/ui/widgets/RecycledList.h"

/// The friends who can get the car that was chosen.
class GiftFriendsPage final : public Component {
public:
    Ref<BetterList> betterList;
    Ref<Object> NoFriends;

    void UpdateItems(int firstSeen);

    static void Describe(Description<GiftFriendsPage>& page);
    void OnEnable() override;

private:
    void Refresh();
    Routine Load(std::string player);

    std::vector<FriendPtr> friends;
    std::map<std::string, ProfileInfo> profiles; // empty ones have been asked for
};

class GiftFriendsItem final : public PlayerItem {
public:
    Ref<UILabel> overallRank, carsCount, likesCount;
    Ref<Object> pending; // he hasn't answered the last one yet

    void Show(const FriendPtr& newWho, const ProfileInfo& profile);

    // ---- Messages of the row ----
    void OnPress(bool down);
    void OnClick();

    static void Describe(Description<GiftFriendsItem>& row);

private:
    FriendPtr who, pressed; // the list may have changed since
};

/// All gifts that the player has sent or got.
class GiftRequestPage final : public Component {
public:
    Ref<BetterList> betterList;
    Ref<Object> empty;

    void UpdateItems(int firstSeen);

    static void Describe(Description<GiftRequestPage>& page);
    void OnEnable() override;

private:
    void Refresh();

    std::vector<GiftRequest> allGiftRequests; // the latest first
};

class GiftRequestIcon final : public Component {
public:
    Ref<PlayerFace> avatar;
    Ref<UITextureDynamic> carIcon, status;
    Ref<UILabel> nameLabel, carLabel, statusLabel, timeLabel;
    Ref<Object> acceptButton, rejectButton;

    void Show(const GiftRequest& newGift);

    // ---- Messages of the buttons ----
    void OnAccept() { Answer(GiftStatus::STATUS_ACCEPTED); }
    void OnDelete() { Answer(GiftStatus::STATUS_REFUSED); }

    static void Describe(Description<GiftRequestIcon>& row);

private:
    void Answer(GiftStatus answer);

    GiftRequest gift;
};
