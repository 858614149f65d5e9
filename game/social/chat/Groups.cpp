#include "game/social/chat/Groups.h"

#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Translations.h"
#include "game/garage/GarageScenes.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/inbox/InboxWindow.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/base/Hash.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/scene/Scene.h"

static const Register<GroupsManager> registerGroups;

static constexpr Stored<std::string> storedGroups{"MyGroups"};

namespace {

struct StoredGroups {
    std::map<std::string, Group> groups;

    static void Describe(Description<StoredGroups>& stored) { stored.Fields<&StoredGroups::groups>(); }
};

} // namespace

void GroupsManager::Describe(Description<GroupsManager>& groups) {
    using G = GroupsManager;
    groups.Messages<&G::OnInviteGroupAccepted, &G::OnInviteGroupRejected>();
}

void GroupsManager::OnStart() { ChatManager::OnPrivateMessage.Listen(*this, &GroupsManager::OnPrivate); }

// ---- The list ----

void GroupsManager::Load() {
    for (const auto& [id, group] : groups) ChatManager::Instance->LeaveChannel(id);
    groups.clear();
    user = ConfigFile::UserId();
    requests.clear();
    asked.clear();
    const std::string stored = storedGroups;
    if (const auto known = stored.empty() ? std::nullopt : FromJson<StoredGroups>(stored)) groups = known->groups;
    groups.erase("");
    for (const auto& [id, group] : groups) ChatManager::Instance->JoinChannel(id);
    OnGroupsChanged.Raise();
}

void GroupsManager::Save() {
    storedGroups = ToJson(StoredGroups{groups});
    OnGroupsChanged.Raise();
}

void GroupsManager::AddGroup(Group group) {
    const std::string me = ChatManager::MyId();
    if (std::ranges::count(group.Members, me) == 0) group.Members.push_back(me);
    ChatManager::Instance->JoinChannel(group.GroupId);
    groups.emplace(group.GroupId, std::move(group));
    Save();
}

std::string GroupsManager::Create(const std::string& typed) {
    const std::string name(Trimmed(typed)), me = ChatManager::MyId();
    const auto isSame = [&](const auto& known) { return known.second.GroupName == name && known.second.Owner == me; };
    if (name.empty() || std::ranges::any_of(groups, isSame)) return "";
    // Whoever knows a channel's name hears it, and only who is invited learns this one.
    const std::string id = Text(me, '_', name, '_', NewSecret().substr(0, 16));
    AddGroup({.GroupId = id, .GroupName = name, .Owner = me, .LastUpdated = ChatManager::Now()});
    return id;
}

void GroupsManager::Leave(const std::string& id) {
    const auto left = groups.extract(id);
    if (left.empty()) return;
    Answer(left.mapped(), false);
    ChatManager::Instance->LeaveChannel(id);
    Save();
}

// ---- Asking others, and being asked ----

void GroupsManager::SendInviteGroupRequest(const std::string& player, const std::string& group) {
    const auto found = groups.find(group);
    if (found == groups.end()) return;
    ChatManager::Instance->SendPrivate(
        player, ChatCode::GroupInvitation,
        InviteMessage{.Message = ChatManager::MyName() + " wants to add you in group : " + found->second.GroupName,
                      .Group = found->second});
    Dialogs::ShowCustomLabelMessage(Translations::Get("Invitation sent"), ColorNamed("signal"), 3);
}

void GroupsManager::Answer(const Group& group, bool accepts) {
    const std::string text = accepts ? " accepted your group request" : " rejected your group request";
    for (const std::string& member : group.Members)
        ChatManager::Instance->SendPrivate(
            member, ChatCode::GroupInvitation,
            InviteMessage{
                .Message = ChatManager::MyName() + text, .Group = group, .Accept = accepts, .Reject = !accepts});
}

void GroupsManager::OnPrivate(ChatLine line) {
    if (line.code != int(ChatCode::GroupInvitation)) return;
    auto message = FromJson<InviteMessage>(line.text);
    if (!message || message->SenderId != line.sender || message->Group.GroupId.empty()) return;
    const auto known = groups.find(message->Group.GroupId);
    if (!message->Accept && !message->Reject) {
        constexpr std::size_t most = 5;
        const bool isNew = known == groups.end() && !asked.contains({message->Group.GroupId, line.sender});
        if (!isNew || requests.size() == most) return;
        asked.insert({message->Group.GroupId, line.sender});
        message->SenderName = Shortened(OneLine(message->SenderName), 50);
        message->Group.GroupName = Shortened(OneLine(message->Group.GroupName), 50);
        requests.push_back(*message);
    } else if (known != groups.end()) {
        std::erase(known->second.Members, line.sender);
        if (message->Accept) known->second.Members.push_back(line.sender);
        Save();
    }
}

/// Nobody is asked while he drives, or while he answers something else. Who has the chat open waits for it.
static bool IsFree() {
    const InboxUIHandler* const inbox = InboxUIHandler::instance.Get();
    return IsGarage(Scene::Name()) && (!GuiManager::IsOpen() || (inbox && GuiManager::IsInFront(inbox->object)));
}

void GroupsManager::OnFrame() {
    if (user != ConfigFile::UserId()) Load();
    if (isAsking || requests.empty() || !IsFree()) return;
    isAsking = true;
    Dialogs::ShowJoinGroupMessage(&object, requests.front().Group.GroupName + " · " + requests.front().SenderName);
}

void GroupsManager::OnInviteGroupAccepted() {
    isAsking = false;
    if (requests.empty()) return;
    const Group group = requests.front().Group;
    std::erase_if(requests, [&](const InviteMessage& other) { return other.Group.GroupId == group.GroupId; });
    AddGroup(group);
    Answer(groups.at(group.GroupId), true);
}

void GroupsManager::OnInviteGroupRejected() {
    isAsking = false;
    if (requests.empty()) return;
    Answer(requests.front().Group, false);
    requests.erase(requests.begin());
}
