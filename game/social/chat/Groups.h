#pragma once

#include "game/backend/messages/Chat.h"
#include "platform/scene/Only.h"

#include <map>

/// Some players who talk in a channel of their own, which is named after the group's id.
struct Group {
    std::string GroupId{}, GroupName{}, Owner{};
    std::vector<std::string> Members{}; // their ids
    int MaxLimit = 5;
    std::string LastUpdated{}; // milliseconds since 1970

    static void Describe(Description<Group>& group) {
        using G = Group;
        group.Fields<&G::GroupId, &G::GroupName, &G::Owner, &G::Members, &G::MaxLimit, &G::LastUpdated>();
    }
};

/// Asks a player to be a friend, into a group or into a room, or tells what he has answered. The line's code says which.
struct InviteMessage {
    int Type = 1;
    std::string SenderId{}, SenderName{}, Message{}, ChannelName{}, Time{};
    std::string Sender{}; // his name once more
    ::Group Group{};
    std::string ServerName{}; // the room's
    bool Accept = false, Reject = false;

    static void Describe(Description<InviteMessage>& message) {
        using M = InviteMessage;
        message.Fields<&M::Type, &M::SenderId, &M::SenderName, &M::Message, &M::ChannelName, &M::Time, &M::Sender,
                       &M::Group, &M::ServerName, &M::Accept, &M::Reject>();
    }
};

/// The groups that the player is in. It is there from the game's start to its end.
class GroupsManager final : public Component {
public:
    static inline Only<GroupsManager> Instance;

    const std::map<std::string, Group>& MyGroups() const { return groups; } // by id

    /// Returns its id; empty when it has no name, or the same as another one of his.
    std::string Create(const std::string& name);
    void Leave(const std::string& group);

    // ---- Who is in them ----
    void SendInviteGroupRequest(const std::string& player, const std::string& group);
    void Answer(const Group& invitation, bool accepts);
    void Hear(const InviteMessage& answer); // of somebody who was asked

    static void Describe(Description<GroupsManager>&) {}
    void OnCreate() override { Instance = this; }
    void OnFrame() override;

private:
    void Load();
    void Save();
    void AddGroup(Group group);
    void TellMembers(const Group& group, bool accepts);

    std::map<std::string, Group> groups;
    std::string user, place; // whose they are, and under which key they are kept
};
