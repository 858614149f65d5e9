#pragma once

#include "game/backend/messages/Chat.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <set>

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

/// Asks a player into a group, or tells its members what he has answered.
struct InviteMessage {
    int Type = 1;
    std::string SenderId{}, SenderName{}, Message{}, Time{};
    ::Group Group{};
    bool Accept = false, Reject = false;

    static void Describe(Description<InviteMessage>& message) {
        using M = InviteMessage;
        message
            .Fields<&M::Type, &M::SenderId, &M::SenderName, &M::Message, &M::Time, &M::Group, &M::Accept, &M::Reject>();
    }
};

/// The groups that the player is in. It is there from the game's start to its end.
class GroupsManager final : public Component {
public:
    static inline Only<GroupsManager> Instance;

    const std::map<std::string, Group>& MyGroups() const { return groups; } // by id
    static inline Event<> OnGroupsChanged;

    /// Returns its id; empty when it has no name, or the same as another one of his.
    std::string Create(const std::string& name);
    void Leave(const std::string& group);
    void SendInviteGroupRequest(const std::string& player, const std::string& group);

    // ---- Messages of the question whether he wants to be in one ----
    void OnInviteGroupAccepted();
    void OnInviteGroupRejected();

    static void Describe(Description<GroupsManager>& groups);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void Load();
    void Save();
    void AddGroup(Group group);
    void OnPrivate(ChatLine line);
    void Answer(const Group& group, bool accepts);

    std::map<std::string, Group> groups;
    std::string user;                                    // whose they are
    std::vector<InviteMessage> requests;                 // the first is asked about as soon as he is in a garage
    std::set<std::pair<std::string, std::string>> asked; // group and sender; each may ask once until the game ends
    bool isAsking = false;
};
