/*
 * Fills a menu with one button for each of the player's groups and acts on the one he presses.
 * Whether a player's id was given to Setup decides what a press means: without one it opens the
 * group's chat, with one it invites that player. Each button carries its group's id as its
 * object's name, which is all that the press hands on.
 */
#include "game/social/chat/GroupMenu.h"

#include "game/core/PlayerIds.h"
#include "game/core/text/Translations.h"
#include "game/social/chat/ChatRoom.h"
#include "game/social/chat/Groups.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Words.h"
#include "platform/ui/UICamera.h"

static const Register<SelectGroup> registerMenu;

void SelectGroup::Describe(Description<SelectGroup>& menu) {
    using S = SelectGroup;
    menu.Fields<&S::create, &S::leave, &S::nothing>();
    menu.Messages<&S::DoSelect, &S::DoCreate, &S::DoLeave, &S::DoCancel, &S::OnOK>();
}

void SelectGroup::Setup(const std::string& userid) {
    asked = userid;
    object.SetActive(true);
    for (const Ref<Object>& row : rows) row->DestroyNow();
    rows.clear();
    for (const auto& [id, group] : GroupsManager::Instance->MyGroups()) {
        const auto isAsked = [this](const std::string& member) { return SamePlayer(member, asked); };
        // A group that the asked player is in already is left out; when nobody is asked, all are
        // listed.
        if (!asked.empty() && std::ranges::any_of(group.Members, isAsked)) continue;
        Object& row = *Object::Spawn("chat/Group", create->Parent());
        row.name = id;
        row.GetInChildren<UILabel>()->text = group.GroupName;
        // The index counts the rows made so far, which puts them before their siblings in the
        // order of the map's ids.
        row.SetChildIndex(int(rows.size()));
        rows.emplace_back(&row);
    }
    nothing->SetActive(rows.empty() && !asked.empty());
    create->SetActive(asked.empty());
    leave->SetActive(asked.empty() && object.GetInParents<ChatRoom>()->IsInGroup());
    UICamera::Select(rows.empty() ? create.Get() : rows.front().Get());
}

void SelectGroup::DoSelect() {
    const std::string group = UIControl::Sender()->object.name;
    if (asked.empty()) object.GetInParents<ChatRoom>()->OpenGroup(group);
    else GroupsManager::Instance->SendInviteGroupRequest(asked, group);
    DoCancel();
}

void SelectGroup::DoCreate() { Dialogs::ShowCreateGroup(&object); }

void SelectGroup::OnOK(std::string name) {
    const std::string group = GroupsManager::Instance->Create(name);
    // Create returns nothing for an empty name as well as for a taken one, so only a name with
    // more than blanks in it brings this message.
    if (group.empty() && !Trimmed(name).empty())
        Dialogs::ShowCustomLabelMessage(Translations::Get("You have a group of that name."), ColorNamed("signal"), 3);
    if (group.empty()) return; // he may write another name
    Dialogs::DestroyLastMessage();
    object.GetInParents<ChatRoom>()->OpenGroup(group);
    DoCancel();
}

void SelectGroup::DoLeave() {
    object.GetInParents<ChatRoom>()->LeaveGroup();
    DoCancel();
}
