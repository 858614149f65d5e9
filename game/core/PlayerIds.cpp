#include "game/core/PlayerIds.h"

#include "game/core/ConfigFile.h"
#include "platform/base/Debug.h"
#include "platform/base/Words.h"

static constexpr std::string_view Sibling = "com.halvex.vantrel";

std::string GetFirstPartId(std::string_view profileId) {
    const std::vector<std::string_view> parts = SplitText(profileId, "_#$_");
    if (parts.size() <= 2) return std::string(parts[0]);
    Debug::Log("??? = ", profileId);
    return std::string(profileId);
}

bool SamePlayer(std::string_view one, std::string_view other) { return GetFirstPartId(one) == GetFirstPartId(other); }
bool IsMe(std::string_view player) { return SamePlayer(player, ConfigFile::UserId()); }

bool IsSiblingEdition() { return GameConfig::bundleIdentifier() == Sibling; }

std::string InThisEdition(const std::string& player) {
    return player == ConfigFile::UserId() && IsSiblingEdition() ? Text(player, "_#$_", Sibling) : player;
}

const char* EditionIcon(std::string_view profileId) {
    const auto names = [&](std::string_view edition) { return profileId.find(edition) != profileId.npos; };
    return names(Sibling) ? "pm_vt" : names("TolvaneSteam") ? "pm_pc" : "pm_rx2";
}
