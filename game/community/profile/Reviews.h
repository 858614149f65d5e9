#pragma once

#include "game/backend/messages/Profile.h"
#include "game/social/players/Players.h"
#include "game/ui/screens/InFront.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/scene/Event.h"
#include "platform/ui/UIInput.h"

template <class Reply>
struct ReadyQuestion;

/// What players think of each other, as the servers know it.
class ReviewSystem final : public Component {
public:
    static inline Only<ReviewSystem> Instance;
    static inline Event<PostReviewReply, std::string> OnPostReview; // about whom; also when it failed

    Ref<Object> gui; // the page, once it was opened

    void Load(const std::string& profileId); // and shows the page
    void Hide();
    void PostReview(const Review& review);

    static void Describe(Description<ReviewSystem>&) {}
    void OnCreate() override { Instance = this; }

private:
    Routine Download(std::string profileId);
    Routine Post(std::string to, ReadyQuestion<PostReviewReply> review);
};

/// Stars in a row. Where the player can choose, each of them is a button.
class StarsHandler final : public Component {
public:
    int starsCount = 0;

    void SetStars(int count);
    void Choose(); // the button of one was pressed

    static void Describe(Description<StarsHandler>& stars) { stars.Messages<&StarsHandler::Choose>(); }
};

/// What others think of a player. He himself only reads it.
class ReviewPage final : public InFront {
public:
    static inline Only<ReviewPage> instance;

    Ref<UIArea> list; // stretches where there is nothing to write
    Ref<BetterList> betterList;
    Ref<Object> WriteAReview, noReview;
    Ref<StarsHandler> writeReviewStars;
    Ref<UIInput> writeReviewInput;
    std::string player; // whom they are about; empty while the page is closed

    void Open(const std::string& profileId); // empty until Load() brings the reviews
    void Load(std::vector<Review> found, const std::string& profileId);

    // ---- Messages of the list, the buttons and the dialogs ----
    void UpdateItems(int firstSeen);
    void OnReviewSubmit();
    void OnEnterTextToProceedOk() {}

    bool IsScreen() const override { return true; }

    static void Describe(Description<ReviewPage>& page);
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnSubmitDone(PostReviewReply reply, std::string about);

    std::vector<Review> reviews; // the latest first
};

class ReviewItem final : public Component {
public:
    Ref<PlayerFace> icon;
    Ref<UILabel> name, reviewText, time;
    Ref<StarsHandler> stars;
    Ref<UITextureDynamic> badge;

    void Show(const Review& review);

    static void Describe(Description<ReviewItem>& row);
    void OnFrame() override;
};
