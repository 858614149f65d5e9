#pragma once

#include "game/backend/messages/Messaging.h"
#include "game/ui/widgets/RecycledList.h"
#include "game/ui/widgets/UITextureDynamic.h"
#include "platform/scene/Only.h"
#include "platform/ui/UIDraggableCamera.h"
#include "platform/ui/UILabel.h"

/// What the game's makers have to say, the latest first.
class NewsPage final : public Component {
public:
    Ref<BetterList> betterList;
    Ref<Object> empty;   // says that there is none
    Ref<Object> loading; // or that they are on their way

    void UpdateItems(int firstSeen);
    void Update();

    static void Describe(Description<NewsPage>& page);
    void OnEnable() override;
};

class NewsItem final : public Component {
public:
    Ref<UITextureDynamic> icon;
    Ref<Object> unreadBg;
    Ref<UILabel> subject, time;
    Ref<UIWidget> ground;

    void Setup(const IMNews& news);
    void OnPress(bool down);
    void OnClick();

    static void Describe(Description<NewsItem>& row);

private:
    std::string shown, pressed;       // by their times, which are their ids
    std::string iconAddress = "none"; // of what `icon` shows
};

/// One of them, whole. A long text scrolls by itself.
class NewsDetails final : public Component {
public:
    static inline Only<NewsDetails> Instance;

    Ref<UITextureDynamic> image;
    Ref<UILabel> subject, details, time, linkLabel;
    Ref<Object> button;
    Ref<UIDraggableCamera> viewCamera;
    std::size_t scrollTextLength = 600; // 16-bit units; longer ones do

    void Setup(const std::string& createTime);
    bool IsShown(const std::string& createTime) const { return object.IsActive() && news.createTime == createTime; }
    void OnView(); // the page that it leads to

    static void Describe(Description<NewsDetails>& page);
    void OnCreate() override { Instance = this; }
    void OnFrame() override;

private:
    IMNews news;
    bool scrollsByItself = false;
    double opened = 0; // real time
};
