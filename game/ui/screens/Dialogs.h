#pragma once

#include "platform/render/Texture.h"
#include "platform/scene/Object.h"

#include <functional>
#include <optional>
#include <string>

struct DialogRow;
struct Outcome;

/// What code writes into a dialog. The rest comes from the table.
struct DialogWords {
    std::optional<std::string> text = {}, name = {}; // the sentence, and the line that stands out below it
    std::optional<std::string> input = {};

    static void Describe(Description<DialogWords>& words);
};

/// Everything that the game asks the player, tells him or makes him wait for in passing. How each of them looks, and
/// which message each button sends to the receiver, stands in content/tables/dialogs.json. A message carries what the
/// player has written, where he can write.
///
/// A dialog takes the place of the one before and ends waiting signs. A waiting sign or a short label replaces only
/// another one of its kind. A sentence that a driver only has to know is a label, too.
class Dialogs {
public:
    /// Opens one by its name in the table. `action` is sent by its first button instead of what the table says. Null when
    /// the player doesn't want to be asked again: his answer is sent at once.
    static Object* Show(const std::string& name, Object* receiver = nullptr, const DialogWords& words = {},
                        const std::string& action = {});

    /// For one that the player hasn't caused. Its buttons don't answer before he can have read it: whatever he presses just
    /// then was meant for something else.
    static Object* Interrupt(Object* dialog);

    static void DestroyLastMessage() { Close(lastMsg); }
    static void DestroyLastProgress() { Close(lastProgress); }
    static void DestroyLastLabel() { Close(lastLabel); }

    static inline Ref<Object> lastMsg, lastProgress, lastLabel, serverUnderMaintenance;

    /// Makes one that takes nobody's place; null when the table doesn't have it.
    static Object* Make(const std::string& name);
    static const DialogRow* FindRow(const std::string& name);

    // ---- The game and the player ----
    using Words = const std::string&;
    // clang-format off
    static Object* ShowApplicationQuitConfirmation(Object* sender); // also says whether his progress is saved
    static Object* ShowEnterNameMessage(Object* sender, Words defaultName); // the next dialog leaves it open
    static Object* ShowEditPlayerName(Object* sender, Words defaultName) { return Show("EditPlayerName", sender, {.input = defaultName}); }
    static Object* ShowEnterEmailMessage(Object* sender, Words defaultInput) { return Show("EnterEmail", sender, {.input = defaultInput}); }
    static Object* ShowEditEmail(Object* sender, Words defaultEmail) { return Show("EditEmail", sender, {.input = defaultEmail}); }
    static Object* ShowCaptchaMessage(Object* sender, Words code) { return Show("Captcha", sender, {.name = code}); }
    static Object* ShowEnterPasswordMessage(Object* sender) { return Show("EnterPassword", sender); }
    static Object* ShowEnterTextToProceed(Object* sender); // leaves the current dialog open, in which there is no text yet
    static Object* ShowUploadImageMessage(Object* sender, const TexturePtr& image);
    static Object* ShowYouMustSignIn(Object* sender) { return Show("YouMustSignIn", sender); }
    static Object* ShowSignOutConfirmation(Object* sender) { return Show("SignoutConfirmation", sender); }
    static Object* ShowProfileIsReloaded(Object* sender) { return Show("ProfileIsReloaded", sender); }
    static Object* ShowEmailNotSupported() { return Show("EmailNotSupported"); }
    static Object* ShowRateUs(Object* sender) { return Show("RateUs", sender); }
    static Object* SelectYourFootballTeam(Object* sender) { return Show("SelectYourFootballTeamMessage", sender); }
    static Object* ShowCustomMessage(Words message) { return Show("OKMessage", nullptr, {.text = message}); }

    // ---- Playing ----
    static Object* ShowOverrideReplayConfirmation(Object* sender) { return Show("OverrideReplayConfirmation", sender); }
    static Object* ShowDeleteReplayConfirmation(Object* sender) { return Show("DeleteReplayConfirmation", sender); }
    static Object* ShowCongratulationsYouUnlocked(Words carName) { return Show("CongratulationsYouUnlocked", nullptr, {.name = carName}); }
    static Object* ShowCongratulationsYouOwn(Object* sender, Words itemName) { return Show("CongratulationsYouOwn", sender, {.name = itemName}); }
    static Object* ShowDontSkipVideoAd() { return Show("DontSkipVideoAd"); }
    static Object* ShowNoAdAvailable() { return Show("NoAdAvailable"); }
    static Object* ShowYouGotNosFromVideoAd() { return Show("YouGotNosFromVideoAd"); }

    // ---- Other players ----
    static Object* ShowReportMessage(Object* sender) { return Show("ReportPlayer", sender); }
    static Object* ShowReportPlayerText(Object* sender) { return Show("ReportPlayerText", sender); }
    static Object* ShowMuteMessage(Object* sender, Words playerName) { return Show("MutePlayer", sender, {.name = playerName}); }
    static Object* ShowMuteFriendMessage(Object* sender, Words playerName) { return Show("MuteFriend", sender, {.name = playerName}); }
    static Object* ShowAddFriendMessage(Object* sender, Words playerName) { return Show("AddFriend", sender, {.name = playerName}); }
    static Object* ShowDeleteChatMessage(Object* sender, Words playerName) { return Show("DeleteChat", sender, {.name = playerName}); }
    static Object* ShowDeleteFriendMessage(Object* sender, Words playerName) { return Show("DeleteFriend", sender, {.name = playerName}); }
    static Object* ShowBlockFriendMessage(Object* sender, Words playerName) { return Show("BlockFriend", sender, {.name = playerName}); }
    static Object* ShowUserIsBlockedMessage(Object* sender, Words playerName) { return Show("UserIsBlocked", sender, {.name = playerName}); }
    static Object* ShowInviteMessage(Object* sender, Words playerName) { return Show("InvitePlayer", sender, {.name = playerName}); }
    static Object* ShowJoinMessage(Object* sender, Words playerName) { return Show("JoinPlayer", sender, {.name = playerName}); }
    static Object* ShowCreateGroup(Object* sender) { return Show("CreateGroup", sender); }
    static Object* ShowPrivateMessage(Object* sender, Words defaultInput, Words playerName) { return Show("PrivateMessage", sender, {.text = playerName, .input = defaultInput}); }
    static Object* ShowGiftSendConfirmation(Object* sender, Words playerName) { return Show("GiftSendConfirmation", sender, {.name = playerName}); }
    static Object* ShowItemClaimConfirmation(Object* sender, Words itemName) { return Show("ClaimItemConfirmation", sender, {.name = itemName}); }
    static Object* ShowClaimFailed(Object* sender) { return Show("ClaimFailed", sender); }
    static Object* ShowFailedToGetRewards() { return Show("FailedToGetRewards"); }
    static Object* ShowNoRatingSelected(Object* sender) { return Show("NoRatingSelected", sender); }
    static Object* ShowNoPlayerFound() { return Show("NoPlayerFound"); }
    static Object* ShowHowToUseInvite() { return Show("HowToUseInvite"); }
    static Object* ShowHowToUseMute() { return Show("HowToUseMute"); }
    static Object* ShowGiftBan() { return Show("BanMessageGift"); }
    static Object* ShowReviewBan() { return Show("BanMessageReview"); }

    /// `banType` is 1 when the account is banned and 2 when the machine is.
    static Object* ShowBanMessage(Object* sender, Words message, Words time, int banType);

    // For moderators. What they wrote is handed over when they send it.
    static Object* ShowAdminBanMessage(std::function<void(std::string reason, int days)> onDone); // the next dialog leaves it open
    static Object* ShowSendWarningMessage(std::function<void(std::string text)> onDone);

    // ---- Clubs ----
    static Object* ShowNoMemberSelected() { return Show("NoMemberSelected"); }
    static Object* ShowYouAreNotInClubMessage() { return Show("YouAreNotInClub"); }
    static Object* ShowWrongPasswordMessage() { return Show("WrongPassMessage"); }
    static Object* ShowWrongPasswordLength() { return Show("WrongPassLength"); }
    static Object* ShowKickPlayerFromClubConfirmation(Object* sender, Words playerName) { return Show("KickPlayerFormClubConfirmation", sender, {.name = playerName}); }
    static Object* ShowLeaveClubConfirmation(Object* sender) { return Show("LeaveClubConfirmation", sender); }
    static Object* ShowReportClubConfirmation(Object* sender) { return Show("ReportClubConfirmation", sender); }
    static Object* ShowReportImageConfirmation(Object* sender, Words whose) { return Show("ReportImageConfirmation", sender, {.name = whose}); }
    static Object* ShowReportNameConfirmation(Object* sender, Words name) { return Show("ReportNameConfirmation", sender, {.name = name}); }
    static Object* ShowCreateClubMessage(Object* sender, Words message) { return Show("OKMessage", sender, {.text = message}, "OnCreateClubOK"); }
    static Object* ShowPicturePath(Object* sender) { return Show("PicturePath", sender); }
    static Object* ShowCreateEventMessage(Object* sender, Words eventTitle) { return Show("OKMessage", sender, {.text = eventTitle}, "OnCreateClubEventOK"); }

    // ---- The network ----
    static Object* ShowConnectThenTryAgain() { return Show("ConnectThenTryAgain"); }
    static Object* ShowServerNotRespondingTryLater() { return Show("ServerNotRespondingTryLater"); }
    static void ShowServerIsUnderMaintenance(); // once, beside whatever else is open
    static Object* ShowFailure(const Outcome& answer); // why a server didn't do what the player wanted

    // ---- Waiting signs; a WaitingSign ends them ----
    static Object* ShowPleaseWait() { return Show("PleaseWait"); }
    static Object* ShowLoadingTopPlayers() { return Show("LoadingTopPlayers"); }
    static Object* ShowNoStateToShow() { return Show("NoStateToShow"); }
    static Object* ShowCreatingEvent() { return Show("CreatingEvent"); }
    static Object* ShowUpgradingEvent() { return Show("UpgradingEvent"); }
    static Object* ShowJoiningClub() { return Show("JoiningClub"); }
    static Object* ShowLeavingClub() { return Show("LeavingClub"); }
    static Object* ShowKickingPlayer() { return Show("KickingPlayer"); }
    static Object* ShowReportingPlayer() { return Show("ReportingPlayer"); }
    static Object* ShowChangingClubState() { return Show("ChangingClubState"); }
    static Object* ShowLoadingImage() { return Show("LoadingImage"); }
    static Object* ShowConnectingToServer() { return Show("ConnectingToServer"); }
    static Object* ShowFetchingData() { return Show("FetchingData"); }
    static Object* ShowConnecting(float deleteAfter); // seconds

    // ---- Short labels, which go by themselves ----
    static Object* ShowLabelMesasge(Words label) { return Show(label); }
    static Object* ShowCustomLabelMessage(Words message, const Color& color, float period); // seconds
    static Object* ShowRizidClubIsNotAvailableInOffline() { return Show("RizidClubIsNotAvailableInOffline"); }
    static Object* ShowFriendsAreNotAvailableInOffline() { return Show("FriendsAreNotAvailableInOffline"); }
    static Object* ShowRizidOnlineIsNotAvailableForOffline() { return Show("RizidOnlineIsNotAvailableForOffline"); }
    static Object* ShowPMError() { return Show("PMError"); }
    static Object* ShowServerStarted() { return Show("ServerStarted"); }
    static Object* CannotFindRoom() { return Show("CannotFindRoom"); }
    static Object* ShowTimeLimitExceeded() { return Show("TimeLimitExceeded"); }
    static Object* ShowRoomIsFull() { return Show("RoomIsFull"); }
    static Object* ShowProblemInConnectingServer() { return Show("ProblemInConnectingServer"); }
    static Object* ShowFailedToJoinRoom() { return Show("FailedToJoinRoom"); }
    static Object* ShowWaitingOtherPlayers() { return Show("WaitingOtherPlayers"); }
    static Object* ShowHighDelay() { return Show("HighDelay"); }
    // clang-format on

private:
    static void Close(const Ref<Object>& opened) {
        if (opened) opened->Destroy();
    }
};

/// One of the waiting signs, for as long as this lives. It leaves alone what the player waits for since.
class WaitingSign {
public:
    explicit WaitingSign(const Ref<Object>& dialog) : dialog(dialog) {}
    ~WaitingSign() {
        if (dialog) dialog->Destroy();
    }

    WaitingSign(const WaitingSign&) = delete;
    void operator=(const WaitingSign&) = delete;

private:
    const Ref<Object> dialog;
};
