#pragma once

#include "platform/ui/UILabel.h"

/// Short lines that those who run the servers publish. They are asked for as long as a ticker shows them, and stay when
/// the scene changes.
struct NewsFeed {
    static NewsFeed inGarages, inLevels;

    bool isInLevels = false;
    std::vector<std::string> lines{};
    float interval = 5; // seconds from one question to the next, until the servers say another
    int shown = 0;      // the number of the latest line; the next ticker goes on behind it

    /// The line with that number, counted round in both directions; empty when there are none.
    const std::string& Line(int number) const;

    std::string text = "", language = ""; // the servers' latest answer
    double answered = -1e9;               // real time
};

/// Shows them one after another. Each comes in where reading ends, and leaves where it begins.
class NewsTicker : public Component {
public:
    Ref<UILabel> label;
    Ref<UIArea> window; // that it runs through
    float ScrollSpeed = 80;
    float timeToRestart = 1; // seconds from one line to the next

    void OnEnable() override;
    void OnFrame() override;

    static void Describe(Description<NewsTicker>& ticker);

protected:
    explicit NewsTicker(NewsFeed& feed) : feed(feed) {}

    void Show(int line, bool atItsEnd = false);
    void Place() const;   // the line, as far as it has come
    float Length() const; // of a line's whole way
    bool RunsRight() const;

    float way = 0;   // that the line has come
    float speed = 0; // that the player's finger has added

private:
    Routine Download();

    NewsFeed& feed;
    float waited = 0;
};

/// In the garage. The player may hold it, push it on, and push it back to the lines before.
class UILabelNews final : public NewsTicker {
public:
    UILabelNews();

    void OnPress(bool down);
    void OnDrag(Vector2 moved);

    void OnFrame() override;
    void OnDisable() override { isHeld = false; }

    static void Describe(Description<UILabelNews>& ticker);

private:
    bool isHeld = false;
    float dragged = 0; // in this frame
};

/// In levels, where it leaves the player alone.
class UILabelInGameNews final : public NewsTicker {
public:
    UILabelInGameNews();

    static void Describe(Description<UILabelInGameNews>& ticker) { ticker.Base<NewsTicker>(); }
};
