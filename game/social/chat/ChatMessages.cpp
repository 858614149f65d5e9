#include "game/social/chat/ChatMessages.h"

#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatManager.h"
#include "platform/ui/UIWidget.h"

std::string Sentence(const std::string& text) { return (UIArea::rightToLeft ? "\u200F" : "\u200E") + text; }

std::string WithName(const std::string& key, const std::string& name) {
    constexpr std::string_view mark = "{name}";
    std::string text = Translations::Get(key);
    return Sentence(text.replace(text.find(mark), mark.size(), name));
}

std::string SaidBy(const std::string& name, const std::string& text) { return name + ": \u2068" + text; }

std::string TextOf(const ChatMessage& line, bool canJoin, bool isInRoom) {
    if (line.Message == JoinNotice) return Translations::Get("has joined the room!");
    if (line.Message == LeaveNotice) return Translations::Get("has left the room.");
    if (!line.IsInvitation()) return line.Message;
    const bool isMine = IsMe(line.SenderId);
    const ChatManager* const chat = ChatManager::Instance.Get();
    const bool isElsewhere =
        chat && chat->IsKnown(line.SenderId) && chat->GetMemberStatus(line.SenderId).Room().empty();
    const char* const key = isMine        ? "You invited {name} to play with you."
                            : isInRoom    ? "{name} invited you, go to garage chat"
                            : canJoin     ? "{name} invited you to play"
                            : isElsewhere ? "{name} invited you, but no longer plays there."
                                          : "{name} invited you... please wait";
    return WithName(key, isMine ? line.ReceiverName : line.SenderName);
}
