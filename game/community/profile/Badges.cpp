#include "game/community/profile/Badges.h"

#include "game/backend/messages/Profile.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"

static const Register<BadgesSystem> registerBadges;

void BadgesSystem::LoadBadges() { RestartRoutine(Load()); }

Routine BadgesSystem::Load() {
    co_await Until([] { return InboxManager::authenticated() && NetworkChecker::CheckInternetConnection(); });
    const WebForm form{{"userID", ConfigFile::UserId()}};
    const auto reply = co_await Ask<BadgesReply>(ConfigFile::SERVER_URL() + "get_badge.jsp", form);
    if (!reply) co_return Debug::LogError("Get badge error : ", reply.failure);
    ownedBadges = reply.badges;
    pinnedBadge = reply.selectedBadge;
    isAdmin = std::ranges::count(ownedBadges, "admin") > 0;
}
