#pragma once

#include "game/backend/messages/Chat.h"
#include "game/backend/messages/Frame.h"
#include "game/social/MessagingServer.h"
#include "game/social/chat/ChatMessages.h"
#include "platform/net/WebSocket.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <deque>
#include <map>
#include <set>

/// Talk in channels: everybody's, the country's, the club's, the room's. It is there from the game's start to its end,
/// and comes back by itself when the servers were away.
class ChatManager : public Component {
public:
    static inline Only<ChatManager> Instance;

    static constexpr const char* GlobalChannel = "Global";
    static std::string MyCountry();   // the name of the country's channel; empty when nobody knows it
    static std::string RoomChannel(); // of the room that the player is in; empty: he is in none

    // ---- Channels ----
    void JoinChannel(const std::string& name); // what was said last comes with it
    void LeaveChannel(const std::string& name);
    bool IsIn(const std::string& channel) const { return joined.contains(channel); }
    bool WantsToBeIn(const std::string& channel) const { return wanted.contains(channel); }

    /// What was said there, the latest last, without those whom the player has muted.
    std::vector<ChatMessage> Lines(const std::string& channel) const;

    // ---- Speaking ----
    /// False when it isn't sent: the same text again within a few seconds, no text, or no connection.
    bool DoSend(const std::string& channel, const std::string& text);
    bool DoInvite(const std::string& channel, const std::string& receiverId, const std::string& receiverName);
    void DoMute(const std::string& player);       // until the game ends
    bool MayAsk(const std::string& player) const; // he is neither muted nor blocked

    /// To one player alone. The message is one of those that have a code.
    template <class Message>
    void SendPrivate(const std::string& player, ChatCode code, Message message) {
        message.SenderId = MyId();
        message.SenderName = message.Sender = MyName();
        message.Time = Now();
        Send(ChatPrivate{player, {.code = int(code), .text = MessageText(message)}});
    }
    static inline Event<ChatLine> OnPrivateMessage;

    static std::string MyId(); // as others see it
    static std::string MyName();
    static std::string Now(); // the shared clock, as messages have it

    /// What the player was writing to a channel, or to somebody by his id, when the page closed. The next line there begins
    /// with it.
    std::string& Unsent(const std::string& receiver);

    // ---- What others do ----
    enum Status { Offline, Invisible, OnlineNow, Away, DoNotDisturb, LookingForGame, Playing };
    struct MemberStatus {
        int status = Offline;
        std::string message; // of who is playing: the name of his room

        bool IsThere() const { return status == OnlineNow || status == Playing; }
        std::string Room() const { return status == Playing ? message : ""; }
    };
    void TellStatus(); // the player's own
    void Watch(const std::vector<std::string>& players);
    void StopWatching(const std::vector<std::string>& players);
    MemberStatus GetMemberStatus(const std::string& player) const;
    bool IsKnown(const std::string& player) const; // else the answer is on its way
    static bool IsHere(const std::string& player); // in the room where this one is

    bool IsConnected() const { return isWelcome; }

    static inline Event<std::string> OnSubscribeChannel; // the player is in it now
    static inline Event<std::string, std::vector<ChatMessage>>
        OnReceiveChatMessage;                        // the channel, and what is new there
    static inline Event<std::string> OnMemberStatus; // whose has changed

    static void Describe(Description<ChatManager>&) {}
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override { socket.reset(); }

private:
    static constexpr std::size_t KeptLines = 2000; // of each channel, the latest

    template <class Record>
    void Send(const Record& record) {
        if (isWelcome) socket->Send(FrameText(record));
    }
    bool Publish(const std::string& channel, ChatCode code, ChatMessage message);
    void Connect();
    void FollowRoom();
    bool IsWanted(const ChatMessage& line) const;

    void Hear(std::string_view frame);
    void Hear(const ChatWelcome& welcome);
    void Hear(const ChatSubscribed& reply);
    void Hear(const ChatLines& said);
    void Hear(const ChatPrivate& said);
    void Hear(const ChatStatus& change);

    std::unique_ptr<WebSocket> socket;
    MessagingServer server;
    bool isWelcome = false;
    double lastTry = -1e9;

    std::set<std::string> wanted, joined;                 // channels
    std::map<std::string, std::deque<ChatMessage>> lines; // by channel
    // Players, by what all ids of each have in common:
    std::map<std::string, MemberStatus> members; // those whom somebody watches
    std::map<std::string, int> watchers;         // how many want to know of each
    std::set<std::string> muted;

    std::string roomChannel;  // of the room that the player is in
    bool isAnnounced = false; // the others there have read that he came
    std::map<std::tuple<std::string, std::string, std::string>, std::string> unsent; // of each player on his services
    std::string lastText;
    double lastSent = -1e9;
};
