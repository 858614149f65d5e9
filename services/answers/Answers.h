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

/// A field that must be there; throws Refusal.
const std::string& Needed(const Form& form, std::string_view name, std::size_t mostBytes = 200);

/// What others read in one line of a list; at most so many UTF-16 units.
std::string LineIn(const Form& form, std::string_view name, std::size_t units = 50);

/// Two capital letters, or nothing.
std::string CountryIn(const Form& form);

// ---- All answers, by the file in which they are ----

using AnswerFunction = std::string(const Form& form, Services& services);

AnswerFunction GetConfig, GetAdvert, GetTime, GetCountry, GetDeviceInfo;   // StartUp: before the game shows its garage
AnswerFunction VerifyId, GetPass, UpdateName, GetPlayerInfo;               // Players: who somebody is
AnswerFunction PostGameData;                                               // Driving: what he has done
AnswerFunction GetProfile, GetReviews, AddReview;                          // Profiles: what others see of him
AnswerFunction GetBadges, PinBadge;                                        // Badges
AnswerFunction PostAvatar, GetPicture;                                     // Pictures: those that players send
AnswerFunction GetScore5, GetDuneScores, GetRaceScores;                    // Boards: who is best
AnswerFunction GetCompetition, PostCompetition;                            // Competitions
AnswerFunction GetDailyXp, GetDailyRewards, GetRewards, ClaimReward;       // Rewards: what is won besides experience
AnswerFunction GetBundles, AcceptInvitation, ShowInvitation;               // CarsToWin
AnswerFunction GetInventory, SendGift, AnswerGift;                         // Gifts: cars that players give each other
AnswerFunction GetNews, PostNews;                                          // News
AnswerFunction PostSupport, GetUnreadSupport, AnswerSupport;               // Support
AnswerFunction InspectPlayer, BanPlayer;                                   // Moderation
AnswerFunction GetWordFilter, PostWordFilter;                              // ForbiddenWords
AnswerFunction IsItRamadan, GetSchedule;                                   // Seasons: what is celebrated
AnswerFunction GetBoardPicture, GetPictureFile;                            // RoadBoards: pictures beside the roads
AnswerFunction GetMoreGames, GetMoreGamesIcon;                             // MoreGames: what else its makers have made
AnswerFunction PostGameLogs, PostGameStats, PostMatchStats, GetStatistics; // Statistics: how the game is played
AnswerFunction PostCrash;                                                  // Crashes
AnswerFunction SearchPlayers;                                              // talks/Messaging
AnswerFunction GetGameList;                                                // rooms/WebRooms
