#include "game/community/rewards/RewardClaim.h"

#include "game/backend/DownloadManager.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/garage/ToggleUnlockButton.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/audio/Audio.h"
#include "platform/base/Colors.h"

#include <nlohmann/json.hpp>

static const Register<RewardClaimGui> registerScreen;

void RewardClaimGui::Describe(Description<RewardClaimGui>& screen) {
    using S = RewardClaimGui;
    screen.Fields<&S::CompetitionImage, &S::CompetitionMessage, &S::hint, &S::cars>();
    screen.Messages<&S::OnClick, &S::OnYes, &S::OnNo>();
}

void RewardClaimGui::OnStart() {
    if (!RewardsChecker::instance || RewardsChecker::instance->Rewards.empty()) return GuiManager::Pop();
    currentReward = RewardsChecker::instance->Rewards.front();
    const Reward& reward = currentReward.Merged.front();
    ShowPicture(reward);
    CompetitionMessage->text = Translations::Get(reward.Message);
    hint->object.SetActive(reward.Rewards.size() > 1);
    cars->Show(reward.Rewards, currentReward.count);
    Audio::PlayOnce(Audio::Find("interface/reward"));
}

void RewardClaimGui::OnDestroy() {
    if (!claimSucceed && RewardsChecker::instance) RewardsChecker::instance->OnOK();
}

void RewardClaimGui::ShowPicture(const Reward& reward) {
    static const std::map<std::string, const char*> icons{
        {"Daily", "calendar-check"},
        {"Weekly", "fire"},
        {"AdWatch", "video"},
        {"Score", "medal"},
        {"ClubOwn", "users-three"},
        {"ClubEvent", "trophy"},
        {"ClubMemberXP", "users-three"},
        {"ClubMemberDaily", "users-three"},
        {"Competition", "trophy"},
    };
    const auto icon = icons.find(reward.Type);
    CompetitionImage->SetFile(Text("icons/", icon == icons.end() ? "gift" : icon->second));
    if (reward.ImageURL.empty() || !DownloadManager::instance) return;
    DownloadManager::instance->Download(ConfigFile::AddressOf(reward.ImageURL), *this,
                                        [this](const TexturePtr& picture) {
                                            if (picture) CompetitionImage->SetTexture(picture);
                                        });
}

// ---- Choosing ----

void RewardClaimGui::OnClick(CarButton* button) {
    if (std::exchange(OnClick_clicked, true)) return;
    chosen = button->CarId;
    GuiManager::ShowItemClaimConfirmation(&object, PrizeCards::NameOf(chosen, currentReward.count));
}

void RewardClaimGui::OnYes() { StartRoutine(Claim()); }

Routine RewardClaimGui::Claim() {
    const bool isGroup = currentReward.Merged.size() > 1;
    const std::vector<std::string> products = isGroup ? currentReward.GetProducts() : std::vector{chosen};
    const WebForm form = WithPlayer({{"competitionIDs", Json(currentReward.GetIdsArray()).dump()},
                                     {"products", Json(products).dump()},
                                     {"version", "2"}});
    const std::string address = ConfigFile::InAppVerificationServer() + "claim_reward.jsp";
    const auto reply = co_await Ask<CompetitionClaimReplay>(address, form);
    OnClick_clicked = false;
    if (reply) co_return Take(chosen);
    Debug::LogError("claim_reward: ", reply.failure);
    GuiManager::ShowClaimFailed(&RewardsChecker::instance->object);
    if (!reply.wasHeard) GuiManager::Pop();
}

/// It is his. A car that comes last of all waits before him in the garage.
void RewardClaimGui::Take(const std::string& product) {
    RewardsChecker& checker = *RewardsChecker::instance;
    claimSucceed = true;
    checker.Rewards.erase(checker.Rewards.begin());
    Audio::PlayOnce(Audio::Find("interface/level_up"));
    const std::string name = PrizeCards::NameOf(product, currentReward.count), car = WithoutEdition(product);
    const auto portion = PortionOf(product);
    if (portion) Consumables::Earn(*portion->what, currentReward.count > 0 ? currentReward.count : portion->count);
    else if (checker.Rewards.empty()) return ToggleUnlockButton::Instance->UnlockCar(car);
    else ToggleUnlockButton::Instance->OwnCar(car);
    GuiManager::Pop();
    checker.ShowClaim();
    GuiManager::ShowCustomLabelMessage("+ " + name, ColorNamed("signal"), 3);
}
