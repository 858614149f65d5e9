#include "game/community/boards/HighScores.h"

#include "game/backend/messages/Boards.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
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
template <class Reply>
static Routine KeepBest(Object& asker, const char* path, const char* version, std::vector<Climb<Reply>> climbs) {
    asker.KeepAcrossScenes();
    const WebForm form{{"version", version}};
    const auto reply = co_await Ask<Reply>(ConfigFile::SERVER_URL() + path, form);
    if (!reply) Debug::LogError(path, ": ", reply.failure);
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
    StartRoutine(KeepBest(object, "get_score_dune.jsp", "2", climbs));
}

void GetRaceHighscore::OnStart() {
    using R = GetRaceResult;
    const std::vector<Climb<R>> climbs{
        {"Race", &R::race_scores}, {"Race2", &R::race2_scores}, {"Race3", &R::race3_scores}};
    StartRoutine(KeepBest(object, "get_score_race.jsp", "3", climbs));
}
