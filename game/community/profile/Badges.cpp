/*
 * Keeps which badges the player owns and which one he has pinned, and lets him pin another. One
 * component holds both as the servers last told them; the page and the button that leads there
 * read them from it. The button redraws on OnBadgePinned, which carries no value, so the new badge
 * has to be stored before the event is raised. Pinning stores the choice at once and sends it
 * afterwards.
 */
#include "game/community/profile/Badges.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/Profile.h"
#include "game/core/ConfigFile.h"
#include "game/social/players/Players.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "platform/ui/UICamera.h"

static const Register<BadgesSystem> registerBadges;
static const Register<BadgeItem> registerItem;
static const Register<BadgesUIHandler> registerPage;
static const Register<LoadBadgesGui> registerButton;

// ---- What the servers know ----

Routine BadgesSystem::Load() {
    co_await Until(NetworkChecker::CanAsk);
    const Questions::GetBadges question{ConfigFile::UserId()};
    const auto reply = co_await Ask(question);
    if (reply) {
        ownedBadges = reply.badges;
        // The exchange gives back the old badge, while the right side is a reference and already
        // sees the new one, so old is compared with new and an unchanged badge raises nothing.
        if (std::exchange(pinnedBadge, reply.selectedBadge) != pinnedBadge) BadgesUIHandler::OnBadgePinned.Raise();
        isAdmin = std::ranges::count(ownedBadges, "admin") > 0;
    } else {
        Debug::LogError("Get badge error : ", reply.failure);
    }
}

void BadgesSystem::PostPinnedBadge(const std::string& badge) {
    // Stored before the servers answer, so that GetPinnedBadge gives it at once.
    pinnedBadge = badge;
    StartRoutine(Pin(badge));
}

Routine BadgesSystem::Pin(std::string badge) {
    const Questions::PinBadge wish{.token = ConfigFile::UserToken(), .badge = badge};
    const auto reply = co_await Ask(wish);
    if (reply) Players::Instance->AskAnew(ConfigFile::UserId()); // it stands beside his name
    else Debug::LogError("post_badge: ", reply.failure);
}

std::string BadgesSystem::GetPinnedBadge() {
    return Instance && !Instance->pinnedBadge.empty() ? Instance->pinnedBadge : "no_badge";
}

// ---- One badge ----

void BadgeItem::Describe(Description<BadgeItem>& item) {
    using B = BadgeItem;
    item.Fields<&B::id, &B::icon, &B::selected, &B::info>();
    item.Messages<&B::OnClick>();
}

void BadgeItem::Setup(bool isOwned) {
    owned = isOwned;
    icon->alpha2 = owned ? 1 : 0.2f;
    Deselect();
}

void BadgeItem::Select(bool isSelected) {
    for (const Ref<Object>& part : {selected, info})
        if (part) part->SetActive(isSelected);
}

void BadgeItem::OnClick() {
    // A badge on a player's card can be clicked while there is no such page; then nothing happens.
    if (BadgesUIHandler::Instance) BadgesUIHandler::Instance->SelectBadge(this);
}

// ---- The page ----

void BadgesUIHandler::Describe(Description<BadgesUIHandler>& page) {
    page.Fields<&BadgesUIHandler::pinButton>();
    page.Messages<&BadgesUIHandler::OnPinningBadge>();
}

void BadgesUIHandler::OnStart() {
    UICamera::Select(nullptr);
    const BadgesSystem* const badges = BadgesSystem::Instance.Get();
    const std::vector<std::string> owned = badges ? badges->ownedBadges : std::vector<std::string>();
    const std::string first = badges && !badges->pinnedBadge.empty() ? badges->pinnedBadge
                              : owned.empty()                        ? ""
                                                                     : owned.front();
    BadgeItem* toSelect = nullptr;
    for (BadgeItem* item : object.GetAllInChildren<BadgeItem>()) {
        // Setup also deselects, so all cards must have gone through it before SelectBadge marks
        // one.
        item->Setup(std::ranges::count(owned, item->id) > 0);
        if (!toSelect && item->id == first) toSelect = item;
    }
    // Null when no card bears that id: then every card is deselected and the pin button hidden.
    SelectBadge(toSelect);
}

void BadgesUIHandler::SelectBadge(BadgeItem* item) {
    for (BadgeItem* other : object.GetAllInChildren<BadgeItem>()) other->Select(other == item);
    selected = item;
    // OnPinningBadge uses the selected card without a check; it relies on the button being hidden
    // while none is selected.
    pinButton->SetActive(item && item->owned && item->id != BadgesSystem::GetPinnedBadge());
}

void BadgesUIHandler::OnPinningBadge() {
    BadgesSystem::Instance->PostPinnedBadge(selected->id);
    pinButton->SetActive(false);
    OnBadgePinned.Raise();
}

// ---- The way there ----

void LoadBadgesGui::Describe(Description<LoadBadgesGui>& button) {
    button.Fields<&LoadBadgesGui::icon>();
    button.Messages<&LoadBadgesGui::OnClick>();
}

void LoadBadgesGui::OnEnable() {
    BadgesUIHandler::OnBadgePinned.ListenWhileRunning(*this, &LoadBadgesGui::Refresh);
    // The answer comes later and raises the event only for a changed badge, so Refresh shows the
    // known one meanwhile.
    if (BadgesSystem::Instance) BadgesSystem::Instance->LoadBadges(); // he may have lost it with his club
    Refresh();
}

void LoadBadgesGui::Refresh() { icon->SetFile(BadgesSystem::GetPinnedBadge()); }

void LoadBadgesGui::OnClick() { RestartRoutine(Open()); }

/// Who looks at his badges doesn't want to wait until he has signed in.
Routine LoadBadgesGui::Open() {
    // Load itself waits for the sign-in, so it is awaited only when the servers can be asked now.
    // Otherwise the page opens with what is known.
    if (BadgesSystem::Instance && NetworkChecker::CanAsk()) {
        const LoadingSign sign("PleaseWait", false);
        co_await BadgesSystem::Instance->Load();
    }
    GuiManager::PushGui("BadgesGUI", "ProfilePage");
}
