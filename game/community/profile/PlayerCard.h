#pragma once

#include "game/backend/messages/Profile.h"
#include "game/social/players/Players.h"
#include "game/ui/widgets/UILabelAnimated.h"
#include "platform/render/Image.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

class MessageInput;

/// The card of a player: who he is, what he has reached, and what others think of him.
class UserInfo final : public Component {
public:
    /// Shows somebody's over whatever is open; the player himself gets his own page.
    static void Open(const std::string& player, const std::string& name);

    bool me = false; // it is the player's own

    // ---- Who he is ----
    Ref<PlayerFace> avatar;
    Ref<UILabel> PlayerName, joinDate, lastOnline;
    Ref<Object> isOnline;
    Ref<UITextureDynamic> flag;
    Ref<Object> badgesPanel, adminInspectButton; // on the cards of others

    // ---- What he has reached ----
    Ref<UILabelAnimated> overallRank, countryRank, currentXP, likesCount, conesCount;
    Ref<UILabel> carsCount, daysPlayed, friendsCount;
    Ref<UILabel> winloseRatio, ratedGames;
    Ref<UIBar> winlooseProgress;
    Ref<Object> favourites; // both
    Ref<UITextureDynamic> favCarIcon, favAreaIcon;
    Ref<UILabel> favouriteCar, favouriteArea; // their names

    // ---- His club ----
    Ref<Object> club, noClub;
    Ref<UITextureDynamic> clubImage;
    Ref<UILabel> clubName, clubRank, clubMembersCount;

    // ---- What others think of him ----
    Ref<UILabel> averageRatings, totalRatingCounts;
    Ref<UIBar> ratingsProgress;

    void LoadProfile(const std::string& userId);

    // ---- Messages of the buttons and dialogs ----
    void LoadReviews();
    void OnInspectPlayer(); // for moderators
    void DoReport();
    void OnReportText(MessageInput*) {}
    void OnReportTextOk(std::string text);
    void OnReportTextCancel();
    void OnEnterTextToProceedOk() {} // he goes on writing
    void OnUploadImage();
    void PickAnother();
    void OnPicturePath(std::string path);
    void _DoUploadOK();
    void _DoUploadCancel() { imageToBeUploaded = {}; }

    static void Describe(Description<UserInfo>& card);
    void OnEnable() override;
    void OnStart() override;

private:
    void LoadOwn();
    Routine Load(std::string userId);
    bool IsKnown() const { return !profileInfo.userId.empty(); } // the servers have told of him
    void Setup();
    void ShowFavourites();
    void ShowClub();
    void ShowRating(double rating, int count);
    void OnPostReviewDone(PostReviewReply reply, std::string about);
    void OnAvatarChanged();
    Routine Report(std::string to, std::string comment);

    std::string playerId;    // whose card it is
    ProfileInfo profileInfo; // of the last good answer
    Ref<Object> reportDialog;
    Image imageToBeUploaded; // until he has confirmed it
    bool wasFaceOffered = false;
};
