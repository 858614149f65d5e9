#include "game/community/boards/CompetitionBoard.h"

#include "game/backend/Ask.h"
#include "game/backend/DownloadManager.h"
#include "game/community/boards/Competitions.h"
#include "game/community/boards/LeaderboardRow.h"
#include "game/community/rewards/DailyRewards.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/ui/menus/Contact.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"

static const Register<CompetitionBoard> registerBoard;

void CompetitionBoard::Winner::Describe(Description<Winner>& winner) {
    winner.Fields<&Winner::image, &Winner::flag, &Winner::label, &Winner::medal>();
}

void CompetitionBoard::Describe(Description<CompetitionBoard>& board) {
    using B = CompetitionBoard;
    board.Fields<&B::list, &B::listPage, &B::competetionBigImage, &B::infoLabel, &B::rankLabel, &B::xpLabel, &B::empty,
                 &B::prizes, &B::cars, &B::competetionImage, &B::winnersPanel, &B::winners, &B::prevButton,
                 &B::nextButton>();
    board.Messages<&B::UpdateItems, &B::PrevButtonClicked, &B::NextButtonClicked, &B::onClickBigImage>();
}

static bool Exists(const CompetitionReply& reply) { return reply.Detail.Start != "-1"; }

void CompetitionBoard::Open(const CompetitionReply& running) {
    Current = running;
    firstSeen = 0;
    GuiManager::SetGui("CompetitionBoard");
}

void CompetitionBoard::OnStart() {
    const CompetitionReply running = CompetitionManager::lastSuccees.value_or(CompetitionReply());
    AllCompetitionID = running.list;
    const int id = running.Detail.ID;
    if (Exists(running) && !std::ranges::count(AllCompetitionID, id)) AllCompetitionID.push_back(id);
    list->index = firstSeen;
    Show();
    if (Exists(Current)) StartRoutine(Follow(Current.Detail.ID));
    else if (!AllCompetitionID.empty()) StartRoutine(Follow(AllCompetitionID.back()));
}

/// As long as it runs, for the others drive on.
Routine CompetitionBoard::Follow(int id) {
    do {
        const Questions::GetCompetition question{.id = Text(id)};
        const auto reply = co_await Ask(question);
        fetching.reset();
        if (reply) {
            Current = reply;
            Show();
        } else Debug::LogError("get_competition_2: ", reply.failure);
        co_await RealSeconds(5);
    } while (Current.Detail.ID != id || IsRunning());
}

void CompetitionBoard::Step(int by) {
    const auto now = std::ranges::find(AllCompetitionID, Current.Detail.ID) - AllCompetitionID.begin();
    const auto next = std::size_t(now + by);
    if (next >= AllCompetitionID.size()) return;
    fetching.emplace(Dialogs::ShowFetchingData());
    RestartRoutine(Follow(AllCompetitionID[next]));
}

bool CompetitionBoard::IsRunning() const {
    const auto now = ReadNumber<std::int64_t>(Current.Now), end = ReadNumber<std::int64_t>(Current.Detail.End);
    return now && end && *now <= *end;
}

/// The servers don't know who asks when he has signed out, but he may still stand in the list.
static void FindPlayer(CompetitionReply& reply) {
    const auto own = std::ranges::find(reply.Top, ConfigFile::UserId(), &ScoreRecord::guid);
    if (reply.Rank > 0 || own == reply.Top.end()) return;
    reply.Rank = PlaceOf(int(own - reply.Top.begin()), reply.Top);
    reply.Score = own->score;
}

void CompetitionBoard::Show() {
    const bool isRunning = IsRunning();
    FindPlayer(Current);
    rankLabel->text = RankText(Current.Rank);
    xpLabel->text = Translations::Count(Current.Score, "{number} XP");
    empty->SetActive(Current.Top.empty());
    prizes->SetActive(isRunning);
    winnersPanel->SetActive(!isRunning && !Current.Top.empty());
    if (isRunning) {
        cars->Show(RewardsChecker::StillToWin(Current.Detail.Rewards));
        ShowPicture(Current.Detail.ImageURL, picture, competetionImage);
    }
    ShowPicture(isRunning ? Current.Detail.ImageURL2 : "", bigPicture, competetionBigImage);
    ShowWinners();
    prevButton->SetActive(!AllCompetitionID.empty() && Current.Detail.ID != AllCompetitionID.front());
    nextButton->SetActive(!AllCompetitionID.empty() && Current.Detail.ID != AllCompetitionID.back());
    list->DoFilling(int(Current.Top.size()));
}

void CompetitionBoard::ShowWinners() const {
    for (std::size_t i = 0; i < winners.size(); ++i) {
        const Winner& winner = winners[i];
        winner.label->object.Parent()->SetActive(i < Current.Top.size());
        if (i >= Current.Top.size()) continue;
        const ScoreRecord& player = Current.Top[i];
        winner.image->Show(player.guid, player.name);
        winner.flag->SetFile(FlagOf(player.country_code));
        winner.label->text = player.name;
        winner.medal->color = ColorNamed(MedalOf(PlaceOf(int(i), Current.Top)));
    }
}

void CompetitionBoard::ShowPicture(const std::string& address, std::string& shown, const Ref<UITextureDynamic>& image) {
    if (std::exchange(shown, address) == address) return;
    image->object.SetActive(false);
    DownloadManager::Show(shown, *this, image);
}

void CompetitionBoard::onClickBigImage() { OpenOutside(Current.Detail.CompetitionURL); }

void CompetitionBoard::UpdateItems(int) {
    list->FillRows(
        [this](Object& row, int entry) {
            const ScoreRecord& player = Current.Top[std::size_t(entry)];
            row.Get<LeaderBoardItemIcon>()->Show({PlaceOf(entry, Current.Top), player.guid, player.name,
                                                  player.country_code,
                                                  Translations::Count(player.score, "{number} XP")});
        },
        [this](int entry) { return Current.Top[std::size_t(entry)].guid; });
}

void CompetitionBoard::OnFrame() {
    firstSeen = list->index;
    listPage->SetActive(!competetionBigImage->object.IsActiveItself());
    infoLabel->text = IsRunning() ? CompetitionManager::updateCompetitionTime() : Translations::Get("Finished");
}
