#pragma once

#include "game/backend/messages/Done.h"
#include "game/backend/messages/Question.h"

#include <vector>

// What players see of each other on cards: who somebody is, his badges, what others think of him. Times are
// milliseconds since 1970, as text.

struct ProfileInfo {
    std::string userId{}, name{};
    std::string favourite_area{}, favourite_car{}; // a track, and a car's model
    int overall_rank = 0, country_rank = 0, current_xp = 0;
    std::vector<std::string> badges{};
    std::string join_date = "0", last_online = "0";
    std::string avatar_url{}, country{};
    bool no_club = true, is_online = false;
    std::string club_name{};
    int club_rank = 0, club_members_count = 0;
    std::string club_image_url{};
    int like_count = 0, multi_cones = 0, cars_owned = 0, days_played = 0, friends_count = 0;
    std::vector<int> game_result = {0, 0, 0, 0, 0}; // the second counts won matches, the third lost ones
    int rating_count = 0;
    double rating = 0; // 0 to 5
    std::string error{};

    static void Describe(Description<ProfileInfo>& profile) {
        using P = ProfileInfo;
        profile.Fields<&P::userId, &P::name, &P::favourite_area, &P::favourite_car, &P::overall_rank, &P::country_rank,
                       &P::current_xp, &P::badges, &P::join_date, &P::last_online, &P::avatar_url, &P::country,
                       &P::no_club, &P::is_online, &P::club_name, &P::club_rank, &P::club_members_count,
                       &P::club_image_url, &P::like_count, &P::multi_cones, &P::cars_owned, &P::days_played,
                       &P::friends_count, &P::game_result, &P::rating_count, &P::rating, &P::error>();
    }
};

struct BadgesReply {
    std::vector<std::string> badges; // names of pictures; "admin" makes a moderator
    std::string selectedBadge, error;

    static void Describe(Description<BadgesReply>& reply) {
        reply.Fields<&BadgesReply::badges, &BadgesReply::selectedBadge, &BadgesReply::error>();
    }
};

struct Review {
    std::string userID{}, to{}, time{}; // by whom, and about whom
    std::string avatarURL{}, name{}, review{}, badge{};
    int rating = 0; // stars

    static void Describe(Description<Review>& review) {
        using R = Review;
        review.Fields<&R::userID, &R::to, &R::time, &R::avatarURL, &R::name, &R::review, &R::badge, &R::rating>();
    }
};

struct ReviewReply {
    std::vector<Review> reviews; // the latest first
    std::string error;

    static void Describe(Description<ReviewReply>& reply) {
        reply.Fields<&ReviewReply::reviews, &ReviewReply::error>();
    }
};

struct PostReviewReply {
    std::string message, error;
    double rating = 0; // the player's new average
    int rating_count = 0;

    static void Describe(Description<PostReviewReply>& reply) {
        using R = PostReviewReply;
        reply.Fields<&R::message, &R::error, &R::rating, &R::rating_count>();
    }
};

using UploadAvaterReturn = ToldInCapitals;

struct PlayerInfoReply {
    std::string name, avatar_url, country_code, badge;
    std::string edition; // of the game; empty: the first one
    std::string error;

    static void Describe(Description<PlayerInfoReply>& reply) {
        using R = PlayerInfoReply;
        reply.Fields<&R::name, &R::avatar_url, &R::country_code, &R::badge, &R::edition, &R::error>();
    }
};

// ---- Questions ----

namespace Questions {

using GetPlayerInfo = QuestionAbout<PlayerInfoReply, "Tolvane/get_player_info.jsp">;
using GetProfile = QuestionAbout<ProfileInfo, "Tolvane/profile_info.jsp">;
using GetBadges = QuestionAbout<BadgesReply, "Tolvane/get_badge.jsp">;
using GetReviews = QuestionAbout<ReviewReply, "TolvaneReview/get_review.jsp">;

struct UpdateName {
    using Question = PlayersQuestion<Done, "Tolvane/update_name.jsp">;
    ShownLine<50> name{};

    static void Describe(Description<UpdateName>& wish) { wish.Fields<&UpdateName::name>(); }
};

struct PostAvatar {
    using Question = PlayersQuestion<UploadAvaterReturn, "Tolvane/post_avatar.jsp">;
    SentFile image{};

    static void Describe(Description<PostAvatar>& wish) { wish.Fields<&PostAvatar::image>(); }
};

struct PinBadge {
    using Question = PlayersQuestion<Done, "Tolvane/post_badge.jsp">;
    std::string token{}, badge{};

    static void Describe(Description<PinBadge>& wish) { wish.Fields<&PinBadge::token, &PinBadge::badge>(); }
};

struct AddReview {
    using Question = PlayersQuestion<PostReviewReply, "TolvaneReview/add_review.jsp">;
    std::string token{};
    ShownLine<50> name{}; // of who writes it
    std::string to{};
    LongText<500> review{};
    int rating = 0;

    static void Describe(Description<AddReview>& wish) {
        wish.Fields<&AddReview::token, &AddReview::name, &AddReview::to, &AddReview::review, &AddReview::rating>();
    }
};

} // namespace Questions
