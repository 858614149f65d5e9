#pragma once

#include "game/backend/messages/Frame.h"
#include "game/social/MessagingServer.h"
#include "game/social/messaging/Friend.h"
#include "game/social/messaging/PlayerConfig.h"
#include "platform/net/WebSocket.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <deque>

struct IMNewGiftReceivedNotification;

/// Keeps the player in touch with his friends: their messages and wishes, who is there, and the news. It is there from
/// the game's start to its end, and comes back by itself when the servers were away.
///
/// Whoever shows any of this listens to the events. What the player does is sent, and shows once the server has
/// answered.
class InboxManager : public Component {
public:
    static inline Only<InboxManager> instance;

    // ---- Friends, and who else wrote or asked ----
    std::vector<FriendPtr> allIMFriends;
    FriendPtr GetFriendById(std::string_view id) const;       // none: he isn't known
    static void SortFriends(std::vector<FriendPtr>& friends); // who is online first, then by name

    void AddFriend(const std::string& id) { Ask(id, IMFriendStates::STATUS_SEND_REQUEST); }
    void AcceptFriendRequest(const std::string& id) { Ask(id, IMFriendStates::STATUS_SEND_ACCEPTED); }
    void DeleteFriendRequest(const std::string& id) { Ask(id, IMFriendStates::STATUS_SEND_DENIED); }
    void BlockFriend(const std::string& id) { Ask(id, IMFriendStates::STATUS_IGNORED); }
    void UnBlockFriend(const std::string& id) { Ask(id, IMFriendStates::STATUS_STRANGER); }
    void DeleteFriend(const std::string& id); // and all that they wrote
    void MuteFriend(const std::string& id, bool mute) { Send(IMFriendMute{id, mute}); }
    void SetNotificationForFriend(const std::string& id, bool notify) { Send(IMFriendNotification{id, notify}); }

    // ---- Messages ----
    /// False when it can't be sent now. An empty text isn't.
    bool SendIMessage(const std::string& to, const std::string& toName, std::string_view message,
                      const std::string& type = "");
    static constexpr const char* Invitation = "Come and drive with me!"; // which each reads in his own language
    static IMMessage AsRead(IMMessage message);                          // by this player
    void MarkAsRead(const std::string& friendId);
    void DeleteFriendChat(const std::string& friendId); // all that they wrote

    // ---- News ----
    std::vector<IMNews> latestNews; // the newest first
    bool knowsNews = false;         // the server has told them, and his friends before them
    bool IsBeingTold() const { return authenticated() && !knowsNews; } // empty lists say nothing yet
    void MarkNewsAsRead(const std::string& createTime);

    // ---- What waits for the player ----
    int totalRequestsCount() const;
    int totalUnreadMsgsCount() const; // of those who may disturb him
    int totalUnreadNewsCount() const;
    int totalNotificationCount() const {
        return totalRequestsCount() + totalUnreadMsgsCount() + totalUnreadNewsCount();
    }

    // ---- Settings ----
    PushNotificationState pushState = PushNotificationState::NOTIFICAITION_ALL;
    OnlineState onlineState = OnlineState::ONLINE_VISIBLE;
    bool SetPushNotificationState(PushNotificationState state); // false: it can't be changed now
    bool SetOnlineStatus(OnlineState state);

    // ---- Finding players ----
    void SearchUser(const std::string& text); // OnUserSearchReply brings them

    // ---- The connection ----
    static bool authenticated(); // the servers know who plays
    static bool IsNamed();       // others need to know what to call him
    void ConnectSocket();        // unless it is connected; it also does so by itself
    bool IsAlive() const;
    void OnSignIn();
    void OnLogout();

    // ---- What happens ----
    using Friends = std::vector<FriendPtr>;
    static inline Event<Friends> OnReceiveIMFriends; // these are new or have changed
    static inline Event<IMFriendOnline> OnReceiveIMFriendOnline;
    static inline Event<IMFriendMute> OnReceiveIMFriendMute;
    static inline Event<IMFriendRoomStatus> OnReceiveIMFriendRoomStatus;
    static inline Event<std::vector<IMMessage>> OnReceiveIMMessages; // they are already among the friends' messages
    static inline Event<> OnReceiveIMNews;
    /// How much waits for the player, whether that should catch his eye, and the messages that have just come.
    static inline Event<int, bool, std::vector<IMMessage>> OnNewNotification;
    static inline Event<bool> OnNewGiftRecieved; // or one was answered; whether that should catch his eye
    static inline Event<std::optional<std::vector<IMUserSearch>>> OnUserSearchReply; // none: nobody answered

    static void Describe(Description<InboxManager>&) {}
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    template <class Record>
    bool Send(const Record& record) {
        return PostToSocket(FrameText(record));
    }
    bool PostToSocket(std::string frame);
    void Ask(const std::string& friendId, IMFriendStates wish);
    void CallBack(Friend& sender, const IMMessage& message) const;
    static std::int64_t LatestMessage(); // the time of the last one that is known
    void AskForMessages();
    void OnArrived(const IMMessage& mine, bool isNew);
    void SettleUnanswered();
    void Notify(bool isNew, const std::vector<IMMessage>& messages = {});

    // The way to the server
    void Login();
    void TellRoom();
    Routine WarnOfOther();
    Routine Introduce(); // the new friends

    // What it says (InboxRecords.cpp)
    void Hear(std::string_view frame);
    void Hear(const IMWelcome& welcome);
    void Hear(const IMUserInfo& info);
    void Hear(const IMUpdateBanInfo& bans);
    void Hear(const IMUserBanAction& ban);
    void Hear(const IMResponeFriends& all);
    void Hear(const IMResponeFriend& record);
    void Hear(const IMFriendStatus& change);
    void Hear(const IMFriendOnline& change);
    void Hear(const IMFriendMute& change);
    void Hear(const IMFriendNotification& change);
    void Hear(const IMFriendRoomStatus& change);
    void Hear(const IMResponeMessages& reply);
    void Hear(const IMMessage& message);
    void Hear(const IMResponeNews& reply);
    void Hear(const IMUserNews& news);
    void Hear(const IMNewGiftReceivedNotification& notification);
    void Receive(std::vector<IMMessage> messages, bool areNew);
    void Receive(const std::vector<IMNews>& news, bool areNew);

    Routine FindUsers(std::string text);

    std::unique_ptr<WebSocket> socket;
    std::deque<std::string> received; // one is handled each frame, so that many at once don't hold up the game
    MessagingServer server;
    double lastPing = -1e9, lastPong = -1e9, lastCheck = 0; // seconds, by a clock that nobody sets
    double asked = 0;          // likewise: when the messages were asked for that haven't all come yet; 0: they have
    std::string takenAt;       // the services where somebody else has his id, once he has been told
    std::string requestedFrom; // the time behind which messages were last asked for

    struct Sent {
        IMMessage message;
        double time; // on this connection
    };
    std::vector<Sent> unanswered; // private messages that the server may never have got
    std::vector<std::string> newFriends; // of whom he hasn't read yet
};
