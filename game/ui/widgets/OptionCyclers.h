#pragma once

#include "game/core/storage/Stored.h"
#include "platform/ui/UILabel.h"

// Buttons that hold a few choices: each click leads to the next one, and after the last to the first. What is chosen is
// remembered for the player.

/// Choices in words.
class qumel_selectFromList final : public Component {
public:
    std::vector<std::string> list; // keys of texts, or what is shown as it is
    Ref<UILabel> label;            // shows the chosen one
    std::string prefKey;

    /// Who hears what is chosen, as a list. When that is "all", it holds all others.
    Ref<Object> forwardTo;
    std::string function; // the message

    void OnClick();

    static void Describe(Description<qumel_selectFromList>& button);
    void OnEnable() override;

private:
    void Choose(const std::string& option);
};

inline constexpr Stored<int> matchTime{"gameTime", 300}, footballTime{"footballTime", 420}; // in seconds

/// How many minutes a match lasts.
class qumel_changeTimeButton final : public Component {
public:
    std::vector<int> times; // minutes
    Ref<UILabel> timeLabel;

    void Use(const Stored<int>& newTime); // another kind of match has its own
    int Seconds() const { return *time; }

    void OnClick();

    static void Describe(Description<qumel_changeTimeButton>& button);
    void OnEnable() override { Use(*time); }

private:
    void Show();

    const Stored<int>* time = &matchTime;
};
