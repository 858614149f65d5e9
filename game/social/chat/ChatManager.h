#pragma once

#include "platform/scene/Only.h"

#include <string>

/// Talk in channels: the world, the country, the club, the room.
class ChatManager : public Component {
public:
    static inline Only<ChatManager> Instance;
    static inline bool enableChat = true, showChat = true; // in a level
    static inline std::string MyCountry;

    void JoinChannel(const std::string& /*name*/) {}
};

class ChatRoom : public Component {
public:
    static inline Only<ChatRoom> Instance;

    enum class RoomType { Global, Club, Local, Game } roomType = RoomType::Global;
};

class ChatView : public Component {
public:
    static inline Only<ChatView> instance;

    Ref<Object> bigChatCollider, GlobalChatLabel, GameChatLabel, chatCamera;
};

/// A place of the chat that takes the touch, so that nothing behind it does.
class ChatOptions : public Component {};
