#include "game/community/boards/HighScores.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/Boards.h"
#include "game/core/storage/PlayerPreferences.h"

static const Register<GetDuneHighscore> registerGetDuneHighscore;
static const Register<GetRaceHighscore> registerGetRaceHighscore;

/// What an answer says of one climb, by the name under which it is kept.
template <class Reply>
struct Climb {
    const char* name;
    std::vector<GetScorePlayerDouble> Reply::*best;
};

/// Nothing new about a climb leaves what is known of it.
template <class Wish, class Reply = typename Wish::Reply>
static Routine KeepBest(Object& asker, std::vector<Climb<Reply>> climbs) {
    asker.KeepAcrossScenes();
    const auto reply = co_await Ask(Wish());
    if (!reply) Debug::LogError(Wish::Path, ": ", reply.failure);
    for (const auto& [name, best] : climbs) {
        if (!reply || (reply.*best).empty()) continue;
        const GetScorePlayerDouble& fastest = (reply.*best)[0];
        PlayerPrefsWrapper::SetString(Text(name, "TopPlayer"), fastest.name);
        PlayerPrefsWrapper::SetString(Text(name, "TopScore"), Text(fastest.score));
        Debug::Log(name, " Score Updated");
    }
    asker.Destroy();
}

void GetDuneHighscore::OnStart() {
    using R = GetDuneResult;
    const std::vector<Climb<R>> climbs{{"Dune", &R::dune_scores}, {"Dune2", &R::dune2_scores}};
    StartRoutine(KeepBest<Questions::DuneScores>(object, climbs));
}

void GetRaceHighscore::OnStart() {
    using R = GetRaceResult;
    const std::vector<Climb<R>> climbs{
        {"Race", &R::race_scores}, {"Race2", &R::race2_scores}, {"Race3", &R::race3_scores}};
    StartRoutine(KeepBest<Questions::RaceScores>(object, climbs));
}
