#pragma once

#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <string>

struct PostReviewReply {
    std::string message, error;
    double rating = 0;
    int rating_count = 0;
};

/// What players think of each other.
class ReviewSystem : public Component {
public:
    static inline Only<ReviewSystem> Instance;
    static inline Event<PostReviewReply> OnPostReview;

    Ref<Object> gui; // active while it is shown

    void Load(const std::string& /*profileId*/) {}
    void Hide() {}
};

class ReviewPage : public Component {
public:
    static inline Only<ReviewPage> instance;
};
