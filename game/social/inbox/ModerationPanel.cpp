/*
 * Loads a player for a moderator and sends the bans that he switches. Two copies carry the state:
 * `player` is what the services have, `wanted` is what the buttons show. A press changes only
 * `wanted`, and SendBans then sends the difference until both agree. Loading sets both to the same
 * reply, so a freshly loaded panel has nothing to send.
 */
#include "game/social/inbox/ModerationPanel.h"

#include "game/backend/Ask.h"
#include "game/core/text/Translations.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "platform/ui/UIPlate.h"

static const Register<AdminPanel> registerPanel;

namespace {

// Ties together a flag of the player, the field of the request that changes it, and the start of
// its log line, so that one loop serves all bans.
struct Ban {
    bool PlayerInspect::*field;
    std::optional<std::string> Questions::BanPlayer::*wish;
    const char* log;
};
// Refresh pairs this table with the children of `buttons` by index. Whoever moves or adds a line
// has to do the same with the buttons, or the wrong one lights up.
constexpr Ban Bans[] = {
    {&PlayerInspect::avatarBan, &Questions::BanPlayer::avatarBan, "avatar ban changet to "},
    {&PlayerInspect::reviewBan, &Questions::BanPlayer::reviewBan, "reviewBan ban changet to "},
    {&PlayerInspect::giftBan, &Questions::BanPlayer::giftBan, "giftBan ban changet to "},
    {&PlayerInspect::pmBan, &Questions::BanPlayer::pmBan, "pmBan ban changet to "},
};

} // namespace

void AdminPanel::Describe(Description<AdminPanel>& panel) {
    using P = AdminPanel;
    panel.Fields<&P::name, &P::playerId, &P::country, &P::ip, &P::device, &P::buttons>();
    panel.Messages<&P::OnReviewBan, &P::OnAvatarBan, &P::OnGiftingBan, &P::OnPMBan, &P::OnWarning>();
}

void AdminPanel::Open(const std::string& playerId) {
    const GuiElement* const below = GuiManager::peek_gui(); // which stays as it is
    Object* const panel = GuiManager::PushGui("AdminPanel", below ? below->name : "");
    if (panel) panel->Get<AdminPanel>()->GetPlayerInfo(playerId);
}

void AdminPanel::GetPlayerInfo(const std::string& id) { RestartRoutine(Load(id)); }

Routine AdminPanel::Load(std::string id) {
    // Emptied first, so that texts and buttons are hidden during the wait, and stay hidden if the
    // request fails.
    player = wanted = {};
    Refresh();
    // It lives as long as the routine, so the exit after a failure ends it too.
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    const Questions::InspectPlayer question{id};
    const auto reply = co_await Ask(question);
    if (!reply) co_return Debug::LogError("player_inspect: ", reply.failure);
    player = wanted = reply;
    Refresh();
}

/// Without a player there is nothing to see or to press.
void AdminPanel::Refresh() {
    const auto show = [](UILabel& label, const std::string& text) {
        label.text = text;
        // The label's parent is switched, so whatever stands beside an empty text goes with it.
        label.object.Parent()->SetActive(!text.empty());
    };
    show(*name, player.name);
    show(*playerId, player.playerId);
    show(*country, player.countryCode);
    show(*ip, player.ip);
    show(*device, player.device);
    buttons->SetActive(!player.playerId.empty());
    // Taken from `wanted`, so a button answers a press before the services do.
    for (std::size_t i = 0; i < std::size(Bans); ++i)
        UIPlate::ShowChosen(*buttons->Children()[i], wanted.*Bans[i].field);
}

// ---- Bans ----

void AdminPanel::Flip(bool PlayerInspect::*ban) {
    wanted.*ban = !(wanted.*ban);
    Refresh();
    // A running SendBans compares again after each reply and finds this change by itself. A second
    // one would send the same difference twice.
    if (!sending.IsRunning()) sending = StartRoutine(SendBans());
}

void AdminPanel::OnPMBan() {
    // Lifting the ban needs no questions. Setting it waits for reason and days, and until they
    // come nothing changes.
    if (wanted.pmBan) return Flip(&PlayerInspect::pmBan);
    const Ref<AdminPanel> self = this;
    Dialogs::ShowAdminBanMessage([self](std::string reason, int days) {
        if (!self) return;
        self->pmBanReason = std::move(reason);
        self->pmBanPeriod = days;
        self->Flip(&PlayerInspect::pmBan);
    });
}

/// Tells what differs from what the services have, one request after the other. A change that doesn't reach them goes
/// along with the next one.
Routine AdminPanel::SendBans() {
    const auto isSettled = [this] {
        return std::ranges::all_of(Bans, [this](const Ban& ban) { return wanted.*ban.field == player.*ban.field; });
    };
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    while (!isSettled()) {
        // Copied before the wait, since a press meanwhile changes `wanted`. Say giftBan is
        // switched on, and off again during the wait: `player` then becomes on, as sent, the loop
        // finds a difference and sends "false".
        const PlayerInspect sent = wanted;
        const Questions::BanPlayer wish = Changes();
        const auto reply = co_await Ask(wish);
        if (!reply) {
            Debug::LogError("player_inspect_action: ", reply.failure);
            Dialogs::ShowFailure(reply);
            // Without this, a lasting failure would be asked again without end.
            break;
        }
        player = sent;
    }
}

Questions::BanPlayer AdminPanel::Changes() const {
    Questions::BanPlayer wish{player.playerId};
    for (const Ban& ban : Bans) {
        const bool isOn = wanted.*ban.field;
        // Equal bans are left out, and their fields in the request stay unset.
        if (isOn == player.*ban.field) continue;
        wish.*ban.wish = isOn ? "true" : "false";
        Debug::Log(ban.log, isOn ? "True" : "False");
    }
    // Period and reason go along only when this ban is being set, not when it is lifted or another
    // one changes. Days are turned into the calendar's unit: 3 give 3 * Calendar::Day.
    if (wanted.pmBan && !player.pmBan) {
        wish.period = Text(pmBanPeriod * Calendar::Day);
        wish.reason = Lower(pmBanReason);
    }
    return wish;
}

void AdminPanel::OnWarning() {
    const Ref<AdminPanel> self = this;
    Dialogs::ShowSendWarningMessage([self](std::string text) {
        // The panel may be gone by the time of the answer. Text of nothing but spaces sends no
        // warning, while other text goes out untrimmed.
        if (!self || Trimmed(text).empty()) return;
        const PlayerInspect& player = self->player;
        if (!InboxManager::instance->SendIMessage(player.playerId, player.name, text, "banWarning"))
            Dialogs::ShowPMError();
    });
}
