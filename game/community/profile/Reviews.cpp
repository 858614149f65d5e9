/*
 * Fetches the reviews of a player, shows them newest first and posts the one that the user writes.
 * ReviewSystem talks to the servers and keeps a single page object, which it shows and hides; the
 * page remembers whose reviews it shows, and answers about others are dropped by comparing that
 * id. After a successful post the list is loaded again and OnPostReview is raised, which empties
 * the form; the new list then fills it with his own review.
 */
#include "game/community/profile/Reviews.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/SharedValues.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Translations.h"
#include "game/social/messaging/Friend.h"
#include "game/startup/NetworkChecker.h"
#include "game/ui/screens/Dialogs.h"
#include "game/ui/screens/Manager.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/base/Calendar.h"
#include "platform/base/Colors.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/ui/UICamera.h"

static const Register<ReviewSystem> registerSystem;
static const Register<StarsHandler> registerStars;
static const Register<ReviewPage> registerPage;
static const Register<ReviewItem> registerItem;

// ---- The servers ----

void ReviewSystem::Load(const std::string& profileId) {
    if (!NetworkChecker::CheckInternetConnection()) return void(Dialogs::ShowConnectThenTryAgain());
    // Made at the first call and used again afterwards; Hide only switches it off.
    if (!gui) gui = Object::Spawn("profile/Reviews");
    if (!gui) return;
    gui->SetActive(true);
    UICamera::Select(nullptr);
    ReviewPage& page = *gui->Get<ReviewPage>();
    // Must come before the download, since the page accepts a list only for the player that Open
    // has set.
    page.Open(InThisEdition(profileId));
    page.RestartRoutine(Download(InThisEdition(profileId))); // which ends when he leaves the page
}

void ReviewSystem::Hide() {
    if (gui) gui->SetActive(false);
}

Routine ReviewSystem::Download(std::string profileId) {
    const LoadingSign sign("PleaseWait", false);
    const Questions::GetReviews question{profileId};
    const auto reply = co_await Ask(question);
    if (reply) co_return gui->Get<ReviewPage>()->Load(reply.reviews, profileId);
    Dialogs::ShowFailure(reply);
    Hide(); // there is nothing to read
}

void ReviewSystem::PostReview(const Review& review) {
    // Runs on this component and not on the page, so that leaving the page doesn't stop the post.
    StartRoutine(Post(review.to, Questions::AddReview{.token = ConfigFile::UserToken(),
                                                      .name = playerName.Get(),
                                                      .to = review.to,
                                                      .review = review.review,
                                                      .rating = review.rating}));
}

Routine ReviewSystem::Post(std::string to, ReadyQuestion<PostReviewReply> review) {
    const WaitingSign sign(Dialogs::ShowPleaseWait());
    auto reply = co_await Ask(review);
    if (reply) {
        // This id already has the form for this edition and goes through InThisEdition again,
        // which must leave it as it is; otherwise Open would take it for another player and clear
        // the page.
        if (ReviewPage::instance && ReviewPage::instance->player == to) Load(to); // he may have gone on since
    } else {
        Debug::LogWarning("add_review: ", reply.failure);
        // Listeners look only at the error to tell success from failure, so the failure has to be
        // copied into it before the event is raised.
        reply.error = reply.failure;
        Dialogs::ShowFailure(reply);
    }
    OnPostReview.Raise(reply, to);
}

// ---- Stars ----

void StarsHandler::SetStars(int count) {
    starsCount = count;
    int number = 0;
    // With a count of 3 the stars numbered 0, 1 and 2 are lit and the rest empty; 0 empties them
    // all. The children must be in the order in which they are read.
    for (UITexture* star : object.GetAllInChildren<UITexture>())
        star->color = ColorNamed(number++ < starsCount ? "signal" : "empty");
}

// The index starts at 0, so the third star has 2 and gives a rating of 3.
void StarsHandler::Choose() { SetStars(PressedAmong(object) + 1); }

// ---- The page ----

void ReviewPage::Describe(Description<ReviewPage>& page) {
    using P = ReviewPage;
    page.Fields<&P::list, &P::betterList, &P::WriteAReview, &P::noReview, &P::writeReviewStars, &P::writeReviewInput>();
    page.Messages<&P::UpdateItems, &P::OnReviewSubmit, &P::OnEnterTextToProceedOk>();
}

void ReviewPage::OnCreate() { instance = this; }

void ReviewPage::OnEnable() {
    InFront::OnEnable();
    ReviewSystem::OnPostReview.ListenWhileRunning(*this, &ReviewPage::OnSubmitDone);
}

void ReviewPage::OnDisable() {
    InFront::OnDisable();
    // With no player set, a late answer finds no match, and the next Open starts with an empty
    // page even for the same player.
    player.clear();
}

void ReviewPage::Open(const std::string& profileId) {
    // The same player again, as after a post: the list and the form stay until the new list
    // arrives.
    if (std::exchange(player, profileId) == profileId) return;
    reviews.clear();
    betterList->DoFilling(0);
    noReview->SetActive(false);
    WriteAReview->SetActive(false);
    writeReviewInput->SetText("");
    writeReviewStars->SetStars(0);
}

static std::int64_t TimeOf(const Review& review) { return Calendar::ReadStamp(review.time); }

void ReviewPage::Load(std::vector<Review> found, const std::string& profileId) {
    if (profileId != player) return; // somebody else's are wanted by now
    reviews = std::move(found);
    // Newest first; reviews of the same time keep the order in which the servers sent them.
    std::ranges::stable_sort(reviews, std::greater(), [](const Review& review) { return TimeOf(review); });
    // The rows are filled from reviews by index, so the list must be stored and sorted before its
    // length is given.
    betterList->DoFilling(int(reviews.size()));
    noReview->SetActive(reviews.empty());

    const std::string myId = InThisEdition(ConfigFile::UserId());
    const bool canWrite = player != myId;
    WriteAReview->SetActive(canWrite);
    constexpr float edge = 32, besideForm = 432;
    list->offset.x = canWrite ? besideForm : edge;
    // Beside the form the offset is 432 and the size -464; on his own page, without the form, they
    // are 32 and -64. Both margins are thus taken off.
    list->size.x = -list->offset.x - edge;
    // The list is sorted by now, so this finds his latest review, which he can then change.
    const auto own = std::ranges::find_if(reviews, [&](const Review& r) { return SamePlayer(r.userID, myId); });
    if (own == reviews.end()) return;
    writeReviewInput->SetText(own->review);
    writeReviewStars->SetStars(own->rating);
}

void ReviewPage::UpdateItems(int) {
    betterList->FillRows([this](Object& row, int entry) { row.Get<ReviewItem>()->Show(reviews[std::size_t(entry)]); });
}

void ReviewPage::OnReviewSubmit() {
    if (writeReviewStars->starsCount == 0) return void(Dialogs::ShowNoRatingSelected(&object));
    if (Trimmed(writeReviewInput->text).empty()) {
        UICamera::Select(&writeReviewInput->object); // there he goes on
        return void(Dialogs::ShowEnterTextToProceed(&object));
    }
    // The form isn't emptied here but in OnSubmitDone, so that a failed post leaves him his text.
    ReviewSystem::Instance->PostReview({.userID = ConfigFile::UserId(),
                                        .to = player,
                                        .review = writeReviewInput->text,
                                        .rating = writeReviewStars->starsCount});
}

/// What he wrote comes back with the list.
void ReviewPage::OnSubmitDone(PostReviewReply reply, std::string about) {
    if (!reply.error.empty() || about != player) return;
    writeReviewInput->SetText("");
    writeReviewStars->SetStars(0);
}

// ---- A review ----

void ReviewItem::Describe(Description<ReviewItem>& row) {
    using R = ReviewItem;
    row.Fields<&R::icon, &R::name, &R::reviewText, &R::time, &R::stars, &R::badge>();
}

void ReviewItem::Show(const Review& review) {
    icon->Show(review.userID, review.name);
    name->text = review.name;
    reviewText->text = OneLine(review.review); // there is room for few lines
    time->text = DateText(TimeOf(review));
    stars->SetStars(review.rating);
    badge->SetFile(review.badge);
    // Set both ways, since the same row may have shown a review with a badge before.
    badge->object.SetActive(!review.badge.empty());
    // Puts the badge beside the new name at once, not only in the next frame.
    OnFrame();
}

/// A long name shrinks as soon as the row's width is known.
void ReviewItem::OnFrame() { badge->object.Get<UIArea>()->offset.x = EndOf(*name) + 16; }
