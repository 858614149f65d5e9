#include "game/community/boards/Competitions.h"

#include "game/backend/Ask.h"
#include "game/community/boards/CompetitionBoard.h"
#include "game/core/storage/Stored.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/social/messaging/InboxManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Calendar.h"
#include "platform/base/Numbers.h"
#include "platform/device/Account.h"

static const Register<CompetitionManager> registerManager;

void CompetitionManager::Describe(Description<CompetitionManager>& manager) {
    manager.Fields<&CompetitionManager::infoLabel, &CompetitionManager::rankLabel>();
    manager.Messages<&CompetitionManager::OnClick>();
}

std::string CompetitionTime(std::int64_t start, std::int64_t end, std::int64_t now) {
    if (now < start) return Translations::Get("Starts in:") + ' ' + CountdownText(start - now);
    return now < end ? CountdownText(end - now) : Translations::Get("Results");
}

static std::int64_t TimeIn(const std::string& text) { return ReadNumber<std::int64_t>(text).value_or(-1); }

std::int64_t CompetitionManager::ServerTime() { return Calendar::Milliseconds() + serverTimeDiffrent; }

std::string CompetitionManager::updateCompetitionTime() {
    if (!lastSuccees) return NetworkChecker::StartedOffline ? Translations::Get("ConnectThenTryAgain title") : "";
    const CompetitionInfoDetail& running = lastSuccees->Detail;
    return CompetitionTime(TimeIn(running.Start), TimeIn(running.End), ServerTime());
}

static constexpr Stored<std::string, EncryptedPlayerPrefs> kept{"get_competition_2"};

/// What the servers said in an earlier run, perhaps to another player.
static std::optional<CompetitionReply> Earlier() {
    if (kept.Get().empty()) return std::nullopt;
    std::optional<CompetitionReply> reply = FromJson<CompetitionReply>(kept.Get());
    if (reply) reply->Rank = reply->Score = 0;
    return reply;
}

void CompetitionManager::OnEnable() { StartRoutine(Poll()); }

Routine CompetitionManager::Poll() {
    if (!lastSuccees) lastSuccees = Earlier();
    co_await Until([] {
        const bool isGuest = !Account::IsSignedIn() && GVariable::reply.Variables; // and the servers are there
        return (InboxManager::authenticated() || isGuest) && NetworkChecker::CheckInternetConnection();
    });
    while (true) {
        const Questions::GetCompetition question{.list = 1};
        const auto reply = co_await Ask(question);
        if (reply) {
            lastSuccees = reply;
            serverTimeDiffrent = TimeIn(reply.Now) - Calendar::Milliseconds();
            kept = ToJson<CompetitionReply>(reply);
        } else Debug::LogError("get_competition_2: ", reply.failure);
        co_await RealSeconds(60);
    }
}

void CompetitionManager::OnFrame() {
    infoLabel->text = updateCompetitionTime();
    rankLabel->text = lastSuccees && lastSuccees->Rank > 0 ? '#' + Translations::Number(lastSuccees->Rank) : "";
}

void CompetitionManager::OnClick() {
    if (lastSuccees) CompetitionBoard::Open(*lastSuccees);
    else Dialogs::ShowConnectThenTryAgain();
}
