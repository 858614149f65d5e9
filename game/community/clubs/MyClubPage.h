#pragma once

#include "game/backend/messages/Reports.h"
#include "game/community/clubs/ClubEventCard.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIControls.h"

#include <set>

struct RoomListing;

/// The club that the player is in, with its event. Beside them stand its members, or what they have reached in the
/// event. Its owner opens and locks it here, and sends members away.
class MyClub final : public Component {
public:
    static inline Only<MyClub> instance;

    // ---- The club ----
    Ref<UILabel> clubName, clubRank, clubPoints, onlineMemberCount;
    Ref<UITextureDynamic> clubImage; // its owner's
    Ref<Object> membersPage;
    Ref<BetterList> membersList; // there

    // ---- Its event ----
    Ref<ClubEventCard> event;
    Ref<UIButton> playeventButton;
    Ref<UILabel> eventMessage;     // on it
    Ref<Object> createEventButton; // in its place

    // ---- What is done about it ----
    Ref<Object> reportButton, settingsButton, upgradeEventButton;

    // ---- Its settings, in place of the event ----
    Ref<Object> normalPage, settingsPage;
    Ref<UILabel> clubPin;
    Ref<Object> lockButton, openButton; // in one place
    Ref<UITextureDynamic> lockImage;

    // ---- Results, in place of the members ----
    Ref<Object> eventPage, resultsButton, rewardButton;
    Ref<EventPrizes> rewardGUI;
    Ref<UILabel> noResults;
    Ref<Object> resultsPage;
    Ref<BetterList> resultsList; // there

    // ---- For its rows ----
    bool IsInSettings() const { return view == View::Settings; }
    bool IsSelected(const std::string& member) const { return selected.contains(member); }
    void Select(const std::string& member);                         // or no longer
    const RoomListing* OpenRoomOf(const std::string& member) const; // where others can join him now; or null
    void CountsForEvent();                                          // the game that he has just chosen

    // ---- Messages of the buttons and lists ----
    void ShowClubHome() { Show(View::Members); }
    void ShowClubSettings() { Show(View::Settings); }
    void ShowEvent(); // or hides it again
    void ShowReward();
    void ShowEventLeaderboard();
    void CreateEvent();
    void UpgradeEvent();
    void PlayEvent();
    void DoLeave();
    void _DoLeaveOK();
    void DoReport();
    void _DoReportOK() { Report(ReportType::REPORT_OTHERS); }
    void OnReportImage();
    void OnReportImageOk();
    void OnReportName();
    void OnReportNameOk();
    void ToggleLock();
    void OnMembersKick();
    void DoKick();
    void UpdateItems(int firstSeen);

    bool StepBack(); // to the members; false when they are shown

    static void Describe(Description<MyClub>& page);
    void OnCreate() override { instance = this; }
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    enum class View { Members, Settings, Event };

    void Show(View newView);
    void Report(ReportType what);
    std::string ReportedName() const;
    void ShowRewardOrResults(bool isReward);
    void Refresh();
    void ShowMembers(const std::vector<std::string>& members);
    void ReloadLeaderboard();
    void UpdateMemberStatus();
    void OnMemberStatus(std::string) { hasNews = true; }
    void OnFound(std::string player);

    View view = View::Members;
    std::set<std::string> selected; // members, to be sent away
    std::vector<std::string> watched;
    bool hasNews = false; // of what some of them are doing
};
