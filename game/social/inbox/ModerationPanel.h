#pragma once

#include "game/backend/messages/Messaging.h"
#include "platform/ui/UILabel.h"

/// Where moderators see who a player is, and forbid or allow him things. The services check that they may.
class AdminPanel final : public Component {
public:
    static void Open(const std::string& playerId);

    Ref<UILabel> name, playerId, country, ip, device;
    Ref<Object> buttons; // below it, one for each ban in the order of `Bans`, and the warning

    void GetPlayerInfo(const std::string& id);

    // ---- Messages of the buttons ----
    void OnReviewBan() { Flip(&PlayerInspect::reviewBan); }
    void OnAvatarBan() { Flip(&PlayerInspect::avatarBan); }
    void OnGiftingBan() { Flip(&PlayerInspect::giftBan); }
    void OnPMBan();
    void OnWarning();

    static void Describe(Description<AdminPanel>& panel);

private:
    void Flip(bool PlayerInspect::*ban);
    Routine Load(std::string id);
    Routine SendBans();
    Questions::BanPlayer Changes() const;
    void Refresh();

    PlayerInspect player; // as the services have him
    PlayerInspect wanted; // as the moderator wants him
    RoutineHandle sending;
    std::string pmBanReason;
    std::int64_t pmBanPeriod = 0; // days
};
