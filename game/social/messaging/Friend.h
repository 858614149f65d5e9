#pragma once

#include "game/backend/messages/Messaging.h"
#include "game/core/PlayerIds.h"

#include <memory>
#include <vector>

/// Somebody whom the player knows: a friend, one who asks to become one, one whom he has blocked, or a stranger with
/// whom he has talked. What they wrote to each other is kept on this machine; the servers only tell what is new.
///
/// Pages share friends with the InboxManager and keep them as long as they like.
class Friend : public IMResponeFriend {
public:
    explicit Friend(const IMResponeFriend& record) : IMResponeFriend(record) {}
    Friend(const std::string& id, const std::string& hisName) { // a stranger
        friendID = id;
        name = hisName;
    }

    // ---- How they stand to each other ----
    bool isUnknown() const { return status == IMFriendStates::STATUS_STRANGER; }
    bool isFriend() const;
    bool isFriendRequestPending() const { return status == IMFriendStates::STATUS_SEND_REQUEST; }
    bool isFriendRequestReceived() const { return status == IMFriendStates::STATUS_RECEIVE_REQUEST; }
    bool canSendFriendRequest() const;
    bool isBlocked() const { return status == IMFriendStates::STATUS_IGNORED; }
    bool isNotificationEnabled() const { return !isMute && !isBlocked(); }
    bool isDriving() const { return isOnline && !roomID.empty(); } // with others, who can be joined

    // ---- What they wrote ----
    const std::vector<IMMessage>& Messages(); // the oldest first
    const IMMessage* LastMessage();           // null: none
    std::string lastNewMsgTime();             // "0": none
    std::int64_t LatestTime(); // the same for lists of many friends, who needn't read all that they wrote

    int UnReadMessageCount();
    int UnReadWarningCount(); // those from moderators
    void MarkAsRead();

    /// Keeps those that aren't there yet, and returns them.
    std::vector<IMMessage> SaveNewMessages(const std::vector<IMMessage>& messages);
    void RemoveLocalData(); // forgets all that they wrote

private:
    void Load();
    int CountUnread(bool onlyWarnings);

    std::vector<IMMessage> messages; // once they are loaded
    bool isLoaded = false;
    std::optional<std::int64_t> storedTime; // of the last one, before they are
};
using FriendPtr = std::shared_ptr<Friend>;

/// Milliseconds since 1970; 0 when the text is no time.
std::int64_t TimeOf(const IMMessage& message);
