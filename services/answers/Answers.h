#pragma once

#include "services/Form.h"
#include "services/Services.h"

#include <stdexcept>

/// A request that can't be served, with the status that says so.
struct Refusal : std::runtime_error {
    Refusal(int status, const std::string& why) : std::runtime_error(why), status(status) {}

    int status;
};

/// The answer to a request; throws Refusal. Answers.cpp lists all paths.
std::string AnswerTo(std::string_view path, const Form& form, Services& services);

void FillIn(void* question, const ClassInfo& type, const Form& form);

/// The question that somebody has sent; throws Refusal for one that can't be read.
template <class Wish>
Wish QuestionIn(const Form& form) {
    Wish wish;
    FillIn(&wish, ClassOf<Wish>(), form);
    return wish;
}

/// What is said to who asks the same `once` again. Kept together with what was done, so that neither is there alone.
void KeepAnswer(const std::string& question, const std::string& answer, Services& services);

template <class Wish>
std::string OnceAsked(const std::string& account, const std::string& once) {
    return Text(Wish::Question::Path, ' ', account, ' ', once);
}

/// A field that must be there; throws Refusal.
const std::string& Needed(const Form& form, std::string_view name, std::size_t mostBytes = 200);

/// For who writes requests by hand: with a mistyped field he would empty what stands there, and read that all is well.
/// Throws Refusal.
void NeedOneOf(const Form& form, std::initializer_list<std::string_view> names);

/// What whoever runs the services has written for games. While that is damaged or isn't right, the text before holds, and
/// the log tells him so.
std::string TextForGames(const std::filesystem::path& file, const std::string& ifNone, Services& services,
                         bool (*isRight)(const std::string& text) = nullptr);

struct ConfigVariable;
std::vector<ConfigVariable> VariablesForGames(Services& services); // likewise, from config.json

// ---- Answers that are no records, by the file in which they are ----

using AnswerFunction = std::string(const Form& form, Services& services);

AnswerFunction GetAdvert, GetTime;                          // StartUp
AnswerFunction GetPicture;                                  // Pictures: those that players send
AnswerFunction ShowInvitation;                              // CarsToWin
AnswerFunction IsItRamadan;                                 // Seasons
AnswerFunction GetBoardPicture, GetPictureFile;             // RoadBoards: pictures beside the roads
AnswerFunction GetMoreGames, GetMoreGamesIcon;              // MoreGames: what else its makers have made
AnswerFunction GetGameList;                                 // rooms/WebRooms

// Statistics: how the game is played
AnswerFunction PostGameLogs, PostGameStats, PostMatchStats, PostPackageStats;

// To moderators
AnswerFunction PostCompetition, PostNews, AnswerSupport, PostWordFilter, GetReports, GetStatistics;
