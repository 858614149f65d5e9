#pragma once

#include "game/backend/messages/Clubs.h"
#include "game/backend/messages/Reports.h"
#include "game/core/storage/Stored.h"
#include "platform/render/Image.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <memory>

template <class Reply>
struct ReadyQuestion;

/// The clubs: the one that the player is in, the one that is his, and what he does there. It is there from the game's
/// start to its end. The club's pages listen to its events, and say what they show, so that it is kept up to date.
class RizidClubManager final : public Component {
public:
    static inline Only<RizidClubManager> instance;

    // ---- The player's clubs ----
    std::shared_ptr<const RizidClubInfo> joinedClub, ownedClub; // none: he is in none; none is his
    bool IsOwner() const;                                       // of the club that he is in
    bool IsMember(const RizidClub& club) const { return joinedClub && joinedClub->club_info.ID == club.ID; }
    const RizidClubEvent* PresentEvent() const; // of that club; null: none, or it is over
    void GetClubInfo();                         // asks anew; OnClubInfo tells when it is there
    bool isCooking() const { return loading.IsRunning(); }
    void ShowsClub(bool isShown); // while a page does, changes by others are heard of
    std::string message;          // from the services, until the clubs' window has told it

    // ---- Others ----
    std::vector<RizidClub> availableRizidClubs; // the latest search
    void SearchClub(const std::string& text);   // and again every few seconds, until StopSearch()
    void StopSearch();

    // ---- What the player does. A dialog waits with him, and tells what went wrong ----
    void CreateClub(const RizidClub& club);
    void JoinClub(const std::string& name, const std::string& password = "");
    void LeaveClub();
    void ToggleLockClub();
    void ClubKick(const std::vector<std::string>& members);
    void Report(ReportType type, const std::string& player, const std::string& chat = "",
                const std::string& description = "");
    void ChangeName(const std::string& playerName); // he has another one now

    // ---- The club's event ----
    static inline RizidClubEventType chosenEventType = RizidClubEventType::None; // for the next one
    void CreateEvent(const std::string& title, const Image& picture = {}); // or makes the present one a better one
    std::vector<ScoreRecord> eventResults;                                 // the best first
    void GetEventResult();

    /// He has seen what the present event's winners get.
    static constexpr Stored<bool> eventRewardShown{"EventRewardShown"};

    /// The next match is played for the club's event. False again in the garage.
    static constexpr Stored<bool> playsForEvent{"ClubEvent"};
    static bool IsPlayingForEvent() { return playsForEvent && instance && instance->PresentEvent(); }

    static inline Event<> OnClubInfo, OnClubsFound, OnEventResults;
    static inline Event<> OnCreateClub, OnCreateEvent; // it's there

    static void Describe(Description<RizidClubManager>&) {}
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnFrame() override;

private:
    void OnSignIn();
    void OnSceneLoaded(const std::string& scene);
    Routine LoadClubInfo();
    Routine PollClub();
    Routine PollSearch(std::string text);
    Routine LoadEventResult();
    Routine Create(ReadyQuestion<CreateClubReply> wish);
    Routine Rename(std::string name);
    Routine SetEvent(Ref<Object> dialog, ReadyQuestion<EventReply> wish);

    /// For all that only changes something. The dialog waits with him; `tells` shows what the services say to it.
    Routine Change(Ref<Object> dialog, ReadyQuestion<ClubReply> wish, bool tells = false);

    RoutineHandle loading, searching, founding; // the last one a club or its event
    bool isShown = false;
    bool isEventRunning = false;
};
