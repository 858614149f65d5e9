#include "game/community/rewards/Achievements.h"

#include "platform/base/Debug.h"

void AchievementsHandler::Unlock(std::string_view achievement) { Debug::Log("achievement: ", achievement); }
