/*
 * Keeps the player's groups in step in three places: the map, the stored preferences and the
 * joined chat channels. A change of user or of the place where they are stored loads another list
 * and swaps the channels. An invitation carries the whole group; who accepts it stores that copy
 * and tells its members, and each of them corrects his own list when he hears the answer. Leaving
 * is told in the same way as a refusal.
 */
#include "game/social/chat/Groups.h"

#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/startup/NetworkChecker.h"
#include "game/startup/RemoteVariables.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Hash.h"
#include "platform/base/Words.h"

static const Register<GroupsManager> registerGroups;

namespace {

struct StoredGroups {
    std::map<std::string, Group> groups;

    static void Describe(Description<StoredGroups>& stored) { stored.Fields<&StoredGroups::groups>(); }
};

// They are kept as an object that names them by their ids. Earlier games put it below "groups".
constexpr std::string_view Before = R"({"groups":)";

std::map<std::string, Group> FromStored(const std::string& text) {
    if (text.empty()) return {};
    // Text without the outer object gets it here, so {"a":{}} is read as {"groups":{"a":{}}}. What
    // can't be read gives an empty list.
    const auto known = FromJson<StoredGroups>(text.starts_with(Before) ? text : Text(Before, text, '}'));
    return known ? known->groups : std::map<std::string, Group>();
}

std::string ToStored(const std::map<std::string, Group>& groups) {
    // Cuts off the 10 characters of Before and the last brace: {"groups":{}} becomes {}. This
    // holds only while groups is the sole field and ToJson writes no blanks before its value.
    const std::string text = ToJson(StoredGroups{groups});
    return text.substr(Before.size(), text.size() - Before.size() - 1);
}

/// Who knows a group's id hears it. A neighbour's services learn only those that were founded there.
std::string PlaceOfGroups() {
    return NetworkChecker::IsVisiting() ? "MyGroups at " + GVariable::Get("ServerID") : "MyGroups";
}

} // namespace

void GroupsManager::OnFrame() {
    // The place starts out empty, which PlaceOfGroups never returns, so the first frame loads the
    // list too.
    if (user != ConfigFile::UserId() || place != PlaceOfGroups()) Load();
}

// ---- The list ----

void GroupsManager::Load() {
    // The old channels are left before the map is replaced, since only it knows their ids.
    for (const auto& [id, group] : groups) ChatManager::Instance->LeaveChannel(id);
    user = ConfigFile::UserId();
    place = PlaceOfGroups();
    groups = FromStored(PlayerPrefsWrapper::GetString(place));
    groups.erase("");
    for (const auto& [id, group] : groups) ChatManager::Instance->JoinChannel(id);
}

void GroupsManager::Save() { PlayerPrefsWrapper::SetString(place, ToStored(groups)); }

void GroupsManager::AddGroup(Group group) {
    if (std::ranges::none_of(group.Members, IsMe)) group.Members.push_back(ChatManager::MyId());
    ChatManager::Instance->JoinChannel(group.GroupId);
    // A group that is there already under this id stays as it is. The key is copied before the
    // group is moved, because a pair builds its first member first.
    groups.emplace(group.GroupId, std::move(group));
    Save();
}

std::string GroupsManager::Create(const std::string& typed) {
    const std::string name(Trimmed(typed)), me = ChatManager::MyId();
    // Only groups that he founded himself count; one of the same name from somebody else is no
    // hindrance.
    const auto isSame = [&](const auto& known) { return known.second.GroupName == name && IsMe(known.second.Owner); };
    if (name.empty() || std::ranges::any_of(groups, isSame)) return "";
    // Whoever knows a channel's name hears it, and only who is invited learns this one.
    const std::string id = Text(me, '_', name, '_', NewSecret().substr(0, 16));
    AddGroup({.GroupId = id, .GroupName = name, .Owner = me, .LastUpdated = ChatManager::Now()});
    return id;
}

void GroupsManager::Leave(const std::string& id) {
    // Taken out of the map, the group lives on in this node, so its members can still be told.
    const auto left = groups.extract(id);
    if (left.empty()) return;
    TellMembers(left.mapped(), false);
    ChatManager::Instance->LeaveChannel(id);
    Save();
}

// ---- Asking others, and being asked ----

void GroupsManager::SendInviteGroupRequest(const std::string& player, const std::string& group) {
    const auto found = groups.find(group);
    if (found == groups.end()) return;
    if (PlayerConfig::isBanned) return void(PlayerConfig::TellWhy());
    if (!ChatManager::Instance->IsConnected()) return void(Dialogs::ShowServerNotRespondingTryLater());
    ChatManager::Instance->SendPrivate(
        player, ChatCode::GroupInvitation,
        InviteMessage{.Message = ChatManager::MyName() + " wants to add you in group : " + found->second.GroupName,
                      .Group = found->second});
    Dialogs::ShowCustomLabelMessage(Translations::Get("Invitation sent"), ColorNamed("signal"), 3);
}

void GroupsManager::TellMembers(const Group& group, bool accepts) {
    const std::string text = accepts ? " accepted your group request" : " rejected your group request";
    for (const std::string& member : group.Members)
        ChatManager::Instance->SendPrivate(
            member, ChatCode::GroupInvitation,
            InviteMessage{
                .Message = ChatManager::MyName() + text, .Group = group, .Accept = accepts, .Reject = !accepts});
}

void GroupsManager::Answer(const Group& invitation, bool accepts) {
    if (accepts) AddGroup(invitation);
    // AddGroup has made sure that the id is there, and the stored group has him among its members,
    // which the invitation may not. A refused one was never stored, so the invitation itself names
    // who is told.
    TellMembers(accepts ? groups.at(invitation.GroupId) : invitation, accepts);
}

void GroupsManager::Hear(const InviteMessage& answer) {
    const auto known = groups.find(answer.Group.GroupId);
    if (known == groups.end()) return;
    // He is removed first in either case, so accepting twice doesn't list him twice, and a refusal
    // or a farewell takes him off.
    std::erase_if(known->second.Members, [&](const auto& member) { return SamePlayer(member, answer.SenderId); });
    if (answer.Accept) known->second.Members.push_back(answer.SenderId);
    Save();
}
