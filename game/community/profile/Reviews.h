#pragma once

#include "game/backend/messages/Profile.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

#include <string>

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
