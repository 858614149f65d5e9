#include "game/community/boards/HighScores.h"

#include "game/backend/messages/Boards.h"
#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/PlayerPreferences.h"

static const Register<GetDuneHighscore> registerGetDuneHighscore;
static const Register<GetRaceHighscore> registerGetRaceHighscore;

/// Nothing new about a climb leaves what is known of it.
static void Keep(const std::vector<GetScorePlayerDouble>& times, const std::string& climb) {
    if (times.empty()) return;
    PlayerPrefsWrapper::SetString(climb + "TopPlayer", times[0].name);
    PlayerPrefsWrapper::SetString(climb + "TopScore", Text(times[0].score));
    Debug::Log(climb, " Score Updated");
}

static Routine AskForDunes(Object& asker) {
    const WebForm form{{"version", "2"}};
    const auto best = co_await Ask<GetDuneResult>(ConfigFile::SERVER_URL() + "get_score_dune.jsp", form);
    if (best) {
        Keep(best.dune_scores, "Dune");
        Keep(best.dune2_scores, "Dune2");
    } else Debug::LogError("get_score_dune: ", best.failure);
    asker.Destroy();
}

static Routine AskForRaces(Object& asker) {
    const WebForm form{{"version", "3"}};
    const auto best = co_await Ask<GetRaceResult>(ConfigFile::SERVER_URL() + "get_score_race.jsp", form);
    if (best) {
        Keep(best.race_scores, "Race");
        Keep(best.race2_scores, "Race2");
        Keep(best.race3_scores, "Race3");
    } else Debug::LogError("get_score_race: ", best.failure);
    asker.Destroy();
}

void GetDuneHighscore::OnStart() {
    object.KeepAcrossScenes();
    StartRoutine(AskForDunes(object));
}

void GetRaceHighscore::OnStart() {
    object.KeepAcrossScenes();
    StartRoutine(AskForRaces(object));
}
