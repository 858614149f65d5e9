/*
 * Fills a player's card from one stored profile, the last good answer of the servers, and handles
 * the buttons on it. LoadProfile notes whose card it is and asks; Load stores the answer and calls
 * Setup, which redraws the whole card from the store and so can run at any time, also before the
 * first answer. On the player's own card Setup first puts his local totals over the stored ones.
 * Reviews, reports and the picture go through dialogs, which come back to the card by its
 * messages.
 */
#include "game/community/profile/PlayerCard.h"

#include "game/backend/Ask.h"
#include "game/backend/DownloadManager.h"
#include "game/backend/gamedata/GameData.h"
#include "game/backend/gamedata/GameDataUploader.h"
#include "game/backend/messages/Reports.h"
#include "game/community/boards/LeaderboardRow.h"
#include "game/community/profile/Badges.h"
#include "game/community/profile/Reviews.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/garage/CarInformations.h"
#include "game/garage/looks/BodyTexture.h"
#include "game/garage/looks/CarLooks.h"
#include "game/social/inbox/ModerationPanel.h"
#include "game/social/messaging/PlayerConfig.h"
#include "game/social/players/AvatarManager.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Captcha.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/screens/Message.h"
#include "game/ui/screens/PicturePicker.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Calendar.h"
#include "platform/base/Content.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"
#include "platform/device/Account.h"
#include "platform/device/Device.h"
#include "platform/ui/UICamera.h"

static const Register<UserInfo> registerCard;

void UserInfo::Describe(Description<UserInfo>& card) {
    using U = UserInfo;
    card.Fields<&U::me, &U::avatar, &U::PlayerName, &U::joinDate, &U::lastOnline, &U::isOnline, &U::flag,
                &U::badgesPanel, &U::adminInspectButton>();
    card.Fields<&U::overallRank, &U::countryRank, &U::currentXP, &U::likesCount, &U::conesCount, &U::carsCount,
                &U::daysPlayed, &U::friendsCount, &U::winloseRatio, &U::ratedGames, &U::winlooseProgress>();
    card.Fields<&U::favourites, &U::favCarIcon, &U::favAreaIcon, &U::favouriteCar, &U::favouriteArea, &U::club,
                &U::noClub, &U::clubImage, &U::clubName, &U::clubRank, &U::clubMembersCount, &U::averageRatings,
                &U::totalRatingCounts, &U::ratingsProgress>();
    card.Messages<&U::LoadReviews, &U::OnInspectPlayer, &U::DoReport, &U::OnReportText, &U::OnReportTextOk,
                  &U::OnReportTextCancel, &U::OnEnterTextToProceedOk, &U::OnUploadImage, &U::PickAnother,
                  &U::OnPicturePath, &U::_DoUploadOK, &U::_DoUploadCancel>();
}

void UserInfo::Open(const std::string& player, const std::string& name) {
    if (IsMe(player)) {
        // Opening the page doesn't count as a visit by itself, so each way to it has to report
        // one.
        GameData::ProfilePageVisited();
        return void(GuiManager::PushGui("ProfilePage"));
    }
    Object* const screen = GuiManager::PushGui("FriendsProfile");
    if (!screen) return;
    UICamera::Select(nullptr);
    UserInfo& card = *screen->Get<UserInfo>();
    // Must come before LoadProfile, which hands this label's text to the avatar. Setup replaces it
    // if the profile brings a name.
    card.PlayerName->text = name;
    card.LoadProfile(player);
}

void UserInfo::OnEnable() {
    ReviewSystem::OnPostReview.ListenWhileRunning(*this, &UserInfo::OnPostReviewDone);
    AvatarManager::OnAvatarChanged.ListenWhileRunning(*this, &UserInfo::OnAvatarChanged);
    NetworkChecker::SignInCallBack.ListenWhileRunning(*this, &UserInfo::Setup); // his own says whether he is online
    if (me) GameDataUploader::wereTaken.ListenWhileRunning(*this, &UserInfo::LoadOwn); // they may not have known him
}

void UserInfo::OnStart() {
    if (adminInspectButton) adminInspectButton->SetActive(BadgesSystem::isAdmin);
    // Fills the card with dashes, or with his own totals, until an answer comes.
    Setup();
    if (me) LoadOwn();
}

// ---- The profile ----

void UserInfo::LoadProfile(const std::string& userId) {
    playerId = userId;
    // Done without a connection too, so that even then the card belongs to the right player.
    avatar->Show(playerId, PlayerName->text);
    if (NetworkChecker::CheckInternetConnection()) RestartRoutine(Load(userId));
}

void UserInfo::LoadOwn() { LoadProfile(ConfigFile::UserId()); }

Routine UserInfo::Load(std::string userId) {
    const LoadingSign sign("PleaseWait", false);
    const Questions::GetProfile question{InThisEdition(userId)};
    const auto reply = co_await Ask(question);
    // The player was copied into this routine, while playerId may have changed during the wait.
    // Without the check a slow answer would overwrite the card of the next player.
    if (userId != playerId) co_return; // somebody else's card was opened meanwhile
    // The profile of the last good answer stays, and with it what the card shows.
    if (!reply) co_return Debug::LogWarning("getProfile info error for user ", userId, " : ", reply.failure);
    profileInfo = reply;
    // This makes IsKnown true, from which on Setup shows numbers in place of dashes. The id is
    // kept as the caller gave it, not in the form used for the question.
    profileInfo.userId = userId;
    // Setup reads the entries 1 and 2 by index. A shorter list is filled up with zeros, a longer
    // one cut.
    profileInfo.game_result.resize(5);
    Setup();
}

static std::string DateOf(const std::string& milliseconds) {
    const auto time = Calendar::ReadStamp(milliseconds);
    return time > 0 ? DateText(time) : "-";
}

// A dash means that the servers haven't told yet; a known zero is shown as a number.
static std::string CountText(int count, bool isKnown) { return isKnown ? Translations::Number(count) : "-"; }

/// What the player has reached himself is known without the servers, and before them.
static void TakeOwnTotals(ProfileInfo& profile) {
    const PlayerTotals& totals = GameData::Current();
    profile.current_xp = totals.MYXP;
    profile.multi_cones = totals.ConeMultiCount;
    // Setup takes this entry for the races won, so his own ratio follows his local gold medals.
    profile.game_result[1] = totals.gold_medals;
    profile.cars_owned = carsOwned;
    // The country that the servers gave goes first; the local one only fills a gap.
    if (profile.country.empty()) profile.country = homeCountry;
}

void UserInfo::Setup() {
    if (me) TakeOwnTotals(profileInfo);
    const ProfileInfo& p = profileInfo;
    // His own card doesn't use is_online: he is here once the servers have told of him and he is
    // signed in. That is why a sign-in calls Setup again.
    const bool isKnown = IsKnown(), isHere = me ? isKnown && Account::IsSignedIn() : p.is_online;
    if (!me && !p.name.empty()) PlayerName->text = p.name;
    joinDate->text = DateOf(p.join_date);
    lastOnline->text = DateOf(p.last_online);
    // The parent is hidden, so that the caption goes together with the date.
    lastOnline->object.Parent()->SetActive(!me && !isHere);
    isOnline->SetActive(isHere);
    flag->SetFile(FlagOf(p.country));

    overallRank->SetText(RankText(p.overall_rank));
    countryRank->SetText(RankText(p.country_rank));
    currentXP->SetText(CountText(p.current_xp, isKnown || me));
    likesCount->SetText(CountText(p.like_count, isKnown));
    conesCount->SetText(CountText(p.multi_cones, isKnown || me));
    carsCount->text = CountText(p.cars_owned, isKnown || me);
    daysPlayed->text = CountText(p.days_played, isKnown);
    friendsCount->text = CountText(p.friends_count, isKnown);

    const int won = p.game_result[1], games = won + p.game_result[2];
    // With 30 won and 10 in the next entry there are 40 games and a ratio of 75, shown as "75 %"
    // with the bar at 0.75. Without games the ratio is 0, which avoids a division by zero.
    const float ratio = games > 0 ? float(won) / float(games) * 100 : 0;
    winloseRatio->text = isKnown ? Fixed(ratio, 0) + " %" : "-";
    winlooseProgress->value = ratio / 100;
    ratedGames->text = CountText(games, isKnown);

    ShowFavourites();
    ShowClub();
    ShowRating(p.rating, p.rating_count);
    // Has to follow ShowRating, which has just written a number into both labels.
    if (!isKnown) averageRatings->text = totalRatingCounts->text = "-";
    if (!badgesPanel) return;
    // Badges that he hasn't won stay on the card, but faint.
    for (BadgeItem* badge : badgesPanel->GetAllInChildren<BadgeItem>())
        badge->Setup(std::ranges::count(p.badges, badge->id) > 0);
}

void UserInfo::ShowFavourites() {
    // An empty file stands for no favourite: the picture is hidden and the label shows a dash.
    const auto show = [](UITextureDynamic& picture, UILabel& label, const std::string& file, const std::string& name) {
        picture.SetFile(file);
        picture.object.SetActive(!file.empty());
        label.text = file.empty() ? "-" : Translations::Get(name);
    };
    const std::string& car = profileInfo.favourite_car;
    // Only his own car can be shown in its paint, as that is looked up among the looks stored for
    // the player here.
    const std::string picture = PictureOfCar(car, me ? CarLooks::OfPlayer(InWords(car)).paint : "");
    const bool isKnown = !car.empty() && Content::Has(Content::Kind::Picture, picture); // else another edition's
    show(*favCarIcon, *favouriteCar, isKnown ? picture : "", InWords(car));
    const TrackData* const track = TrackListData::GetDataOf(profileInfo.favourite_area);
    show(*favAreaIcon, *favouriteArea, track ? track->icon : "", track ? track->readableName : "");
    // One of the two is enough to show the panel; the other then has a dash.
    favourites->SetActive(isKnown || track); // a newcomer has none
}

void UserInfo::ShowClub() {
    const ProfileInfo& p = profileInfo;
    // Hidden until the servers have told of him, or a player would seem to have no club while the
    // answer is under way.
    club->Parent()->SetActive(IsKnown());
    club->SetActive(!p.no_club);
    noClub->SetActive(p.no_club);
    clubName->text = p.club_name;
    clubRank->text = RankText(p.club_rank);
    clubMembersCount->text = Text(p.club_members_count);
    if (p.club_image_url.empty() || !DownloadManager::instance) return;
    // The size is joined on with "&", so the address has to hold a query already.
    const std::string address = ConfigFile::AddressOf(p.club_image_url) + "&size=64";
    DownloadManager::instance->Download(address, *this, [this](const TexturePtr& picture) {
        // If the download fails, the picture stays as it was.
        if (picture) clubImage->SetTexture(picture);
    });
}

// ---- What others think of him ----

void UserInfo::ShowRating(double rating, int count) {
    averageRatings->text = Fixed(rating, 1);
    // The bar runs from 0 to 1 and ratings go up to 5: a rating of 4.5 fills it to 0.9.
    ratingsProgress->value = float(rating) / 5;
    totalRatingCounts->text = Translations::Number(count);
}

void UserInfo::OnPostReviewDone(PostReviewReply reply, std::string about) {
    // The event tells of reviews about anyone, and of failed ones. The id in it has the form that
    // ReviewSystem::Load gives to the page, so playerId must be brought into that form before they
    // are compared.
    if (reply.error.empty() && about == InThisEdition(playerId)) ShowRating(reply.rating, reply.rating_count);
}

void UserInfo::LoadReviews() {
    if (PlayerConfig::reviewBan) Dialogs::ShowReviewBan();
    else ReviewSystem::Instance->Load(playerId);
}

// ---- Moderation ----

void UserInfo::OnInspectPlayer() { AdminPanel::Open(playerId); }

void UserInfo::DoReport() {
    if (!NetworkChecker::CanAsk()) return NetworkChecker::Instance->AskSignIn();
    reportDialog = Dialogs::ShowReportPlayerText(&object);
}

void UserInfo::OnReportTextCancel() {
    if (reportDialog) reportDialog->Destroy();
}

void UserInfo::OnReportTextOk(std::string text) {
    // The report dialog is left open under this one, so his text isn't lost.
    if (Trimmed(text).empty()) return void(Dialogs::ShowEnterTextToProceed(&object));
    OnReportTextCancel();
    // The captcha takes time, in which the card may go or show somebody else. So the card is held
    // by a Ref that is checked, and the player and the text are copied.
    Captcha::Before([card = Ref(this), to = playerId, text] {
        if (card) card->StartRoutine(card->Report(to, text));
    });
}

Routine UserInfo::Report(std::string to, std::string comment) {
    // Asked only now, since the connection may have gone during the captcha.
    if (!NetworkChecker::CheckInternetConnection()) co_return void(Dialogs::ShowConnectThenTryAgain());
    const WaitingSign sign(Dialogs::ShowReportingPlayer());
    const Questions::ReportPlayer report{
        .token = ConfigFile::UserToken(), .name = playerName.Get(), .to = to, .comment = comment};
    const auto reply = co_await Ask(report);
    if (reply) Dialogs::ShowCustomMessage(Translations::Get(reply.message));
    else Dialogs::ShowFailure(reply);
}

// ---- The player's own picture ----

void UserInfo::OnAvatarChanged() {
    if (me) avatar->Show(playerId, playerName); // which the label may not show yet
}

/// Who has none yet is offered the one by which his desktop knows him, once.
void UserInfo::OnUploadImage() {
    if (!NetworkChecker::CanAsk()) return NetworkChecker::Instance->AskSignIn();
    // The flag is set only if he has no picture. On the first click the exchange gives false, so
    // the desktop's picture is offered; on the second it gives true and he picks one himself.
    const bool isNew = !AvatarManager::myAvatar && !std::exchange(wasFaceOffered, true);
    const std::string known = isNew ? Device::AccountPicture() : "";
    // The desktop may know no picture either; then he picks one at once.
    if (known.empty()) PickAnother();
    else OnPicturePath(known);
}

void UserInfo::PickAnother() { StartRoutine(PickPicture(&object)); }

void UserInfo::OnPicturePath(std::string path) {
    constexpr float width = 256; // pixels
    const std::optional<Image> whole = ReadPicture(path);
    if (!whole) return;
    // A picture 1024 wide gets the factor 0.25 and becomes 256 wide. For one of 200 the quotient
    // is 1.28, which the limit of 1 brings down, so small pictures are never enlarged.
    imageToBeUploaded = whole->Shrunk(std::min(width / float(whole->width), 1.0f));
    Dialogs::ShowUploadImageMessage(&object, std::make_shared<Texture>(imageToBeUploaded));
}

void UserInfo::_DoUploadOK() {
    // Shared with the callback, because the sign has to outlast this method and stay until the
    // answer is there. The callback doesn't touch the card, which may be closed by then.
    const auto sign = std::make_shared<WaitingSign>(Dialogs::ShowLoadingImage());
    AvatarManager::Instance->UploadImage(std::exchange(imageToBeUploaded, {}), [sign](const Outcome& answer) {
        if (!answer) Dialogs::ShowFailure(answer);
    });
}
