#include "game/social/inbox/ModerationPanel.h"

#include "game/backend/messages/Done.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/social/messaging/InboxManager.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Calendar.h"
#include "platform/base/Words.h"
#include "platform/ui/UIPlate.h"

static const Register<AdminPanel> registerPanel;

namespace {

struct Ban {
    bool PlayerInspect::*field;
    const char *form, *log; // its name in the request, and in the log
};
constexpr Ban Bans[] = {
    {&PlayerInspect::avatarBan, "avatarBan", "avatar ban changet to "},
    {&PlayerInspect::reviewBan, "reviewBan", "reviewBan ban changet to "},
    {&PlayerInspect::giftBan, "giftBan", "giftBan ban changet to "},
    {&PlayerInspect::pmBan, "pmBan", "pmBan ban changet to "},
};

WebForm About(const std::string& player) { return WithPlayer({{"playerID", player}}); }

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
    player = wanted = {};
    Refresh();
    Dialogs::ShowPleaseWait();
    const std::string address = ConfigFile::InAppVerificationServer() + "player_inspect.jsp";
    const WebForm form = About(id);
    const auto reply = co_await Ask<PlayerInspect>(address, form);
    Dialogs::DestroyLastProgress();
    if (!reply) co_return Debug::LogError("player_inspect: ", reply.failure);
    player = wanted = reply;
    Refresh();
}

/// Without a player there is nothing to see or to press.
void AdminPanel::Refresh() {
    const auto show = [](UILabel& label, const std::string& text) {
        label.text = text;
        label.object.Parent()->SetActive(!text.empty());
    };
    show(*name, player.name);
    show(*playerId, player.playerId);
    show(*country, player.countryCode);
    show(*ip, player.ip);
    show(*device, player.device);
    buttons->SetActive(!player.playerId.empty());
    for (std::size_t i = 0; i < std::size(Bans); ++i)
        UIPlate::ShowChosen(*buttons->Children()[i], wanted.*Bans[i].field);
}

// ---- Bans ----

void AdminPanel::Flip(bool PlayerInspect::*ban) {
    wanted.*ban = !(wanted.*ban);
    Refresh();
    if (!sending.IsRunning()) sending = StartRoutine(SendBans());
}

void AdminPanel::OnPMBan() {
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
    Dialogs::ShowPleaseWait();
    while (!isSettled()) {
        const PlayerInspect sent = wanted;
        const WebForm form = Changes();
        const std::string address = ConfigFile::InAppVerificationServer() + "player_inspect_action.jsp";
        const auto reply = co_await Ask<Done>(address, form);
        if (!reply) Debug::LogError("player_inspect_action: ", reply.failure);
        if (!reply) break;
        player = sent;
    }
    Dialogs::DestroyLastProgress();
}

WebForm AdminPanel::Changes() const {
    WebForm form = About(player.playerId);
    for (const Ban& ban : Bans) {
        const bool isOn = wanted.*ban.field;
        if (isOn == player.*ban.field) continue;
        form.fields.push_back({ban.form, isOn ? "true" : "false"});
        Debug::Log(ban.log, isOn ? "True" : "False");
    }
    if (wanted.pmBan && !player.pmBan) {
        form.fields.push_back({"period", Text(pmBanPeriod * Calendar::Day)});
        form.fields.push_back({"reason", Lower(pmBanReason)});
    }
    return form;
}

void AdminPanel::OnWarning() {
    const Ref<AdminPanel> self = this;
    Dialogs::ShowSendWarningMessage([self](std::string text) {
        if (self) InboxManager::instance->SendIMessage(self->player.playerId, self->player.name, text, "banWarning");
    });
}
