#include "game/backend/messages/Boards.h"
#include "game/backend/messages/Profile.h"
#include "platform/base/Calendar.h"
#include "services/answers/Answers.h"
#include "services/answers/Badges.h"
#include "services/answers/Clubs.h"
#include "services/answers/Moderation.h"
#include "services/talks/Messaging.h"

using namespace Questions;

namespace {

// ---- Reviews ----

struct StoredReview {
    std::string id;
    Review review;

    static void Describe(Description<StoredReview>& stored) { stored.Fields<&StoredReview::review>(); }
    std::vector<Listed> Lists() const { return {{"about", review.to, Calendar::ReadStamp(review.time)}}; }
};

/// Without those by players who may write none.
std::vector<Review> ReviewsOf(const std::string& player, Services& services) {
    std::vector<Review> reviews;
    const Wanted latest{.list = "about", .within = player, .most = 1000, .lastFirst = true};
    for (StoredReview& stored : services.store.List<StoredReview>(latest))
        if (!BansOf(stored.review.userID, services).review) reviews.push_back(std::move(stored.review));
    return reviews;
}

double AverageOf(const std::vector<Review>& reviews) {
    double sum = 0;
    for (const Review& review : reviews) sum += review.rating;
    return reviews.empty() ? 0 : sum / double(reviews.size());
}

std::string MostOf(const std::map<std::string, int>& counts) {
    const auto byCount = [](const auto& one, const auto& other) { return one.second < other.second; };
    const auto most = std::ranges::max_element(counts, byCount);
    return most == counts.end() ? "" : most->first;
}

} // namespace

ProfileInfo Answer(const GetProfile& wish, Services& services) {
    const auto player = services.store.Find<StoredPlayer>(AccountOf(wish.userID));
    ProfileInfo profile{.userId = player.id, .name = player.name};
    profile.favourite_area = MostOf(player.areas);
    profile.favourite_car = MostOf(player.cars);
    profile.overall_rank = RankOf(player, services);
    profile.country_rank = RankOf(player, services, "country");
    profile.current_xp = player.totals.MYXP;
    profile.badges = BadgesOf(player, services);
    profile.join_date = player.joined;
    profile.last_online = player.lastSeen;
    profile.is_online = services.online.IsConnected(player.id) && !IsInvisible(player.id, services);
    profile.avatar_url = ShownPicture(player, services);
    profile.country = player.country;
    if (const auto club = ClubOf(player.id, services)) {
        profile.no_club = false;
        profile.club_name = club->name;
        profile.club_rank = club->rank;
        profile.club_members_count = club->members;
        profile.club_image_url = ShownPicture(services.store.Find<StoredPlayer>(club->owner), services);
    }
    profile.like_count = player.likes;
    profile.multi_cones = player.totals.ConeMultiCount;
    profile.cars_owned = std::max(player.carsOwned, int(player.cars.size()));
    profile.days_played = player.daysPlayed;
    profile.friends_count = CountFriends(player.id, services);
    profile.game_result = {0, player.totals.gold_medals, player.lostMatches, 0, 0};
    const std::vector<Review> reviews = ReviewsOf(player.id, services);
    profile.rating_count = int(reviews.size());
    profile.rating = AverageOf(reviews);
    if (player.token.empty()) profile.error = "there is no such player";
    return profile;
}

/// Their authors may have other names, faces and badges by now.
ReviewReply Answer(const GetReviews& wish, Services& services) {
    std::vector<Review> reviews = ReviewsOf(AccountOf(wish.userID), services);
    for (Review& review : reviews) {
        const auto author = services.store.Find<StoredPlayer>(review.userID);
        review.name = ShownName(author);
        review.avatarURL = ShownPicture(author, services);
        review.badge = ShownBadge(author, services);
    }
    return {std::move(reviews), ""};
}

/// One by each player about each other; a new one takes the old one's place.
PostReviewReply Answer(const AddReview& wish, const std::string& account, Services& services) {
    const std::string to = AccountOf(wish.to);
    const Bans bans = BansOf(account, services);
    if (bans.review || bans.AreMessagesForbidden()) return {"", "banned"};
    if (account == to || wish.rating < 1 || wish.rating > 5) throw Refusal(400, "this is no review");
    if (!IsPlayer(to, services) || HasBlocked(to, account, services))
        return {"", "This isn't possible with this player"};
    services.store.Change<StoredReview>(to + '\n' + account, [&](StoredReview& stored) {
        stored.review = {.userID = account, .to = to, .time = Calendar::Stamp()};
        stored.review.review = wish.review;
        stored.review.rating = wish.rating;
    });
    const std::vector<Review> reviews = ReviewsOf(to, services);
    return {"", "", AverageOf(reviews), int(reviews.size())};
}
