#pragma once

#include "game/session/replay/GameSessionData.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

class MessageInput;

/// The page with the player's thirty places for replays. In the garage he watches and deletes them; in a level he also
/// keeps the game that he is playing.
class ReplayHistory : public Component {
public:
    static inline Only<ReplayHistory> instance;

    std::array<std::optional<GameSessionData>, Replays::maxReplyCount> replaies;
    int loaded = 0;                      // so many places; the others come in the next frames
    std::optional<GameSessionData> game; // that can be kept here: the one in which the page was opened
    Ref<BetterList> betterList;
    Ref<Object> emptyObj; // says that there are none yet

    void Refresh();
    void UpdateItems(int firstSeen);

    // ---- Questions about a place; the list may move on meanwhile ----
    void AskToWatch(int place); // first, when it would end a drive
    void AskToDelete(int place);
    void AskToReplace(int place); // by that game

    // ---- Messages of their dialogs ----
    void Watch();
    void onDeleteYes();
    void onDeleteNo() {}
    void onOverrideYes();
    void onOverrideNo() {}
    void onNameChanged(MessageInput* input);
    void OnOK();

    static void Describe(Description<ReplayHistory>& page);
    void OnCreate() override;
    void OnStart() override;

private:
    Routine Load();
    void TakeGame();
    void LeaveGame() { isPlayed = false; }
    std::optional<GameSessionData>& Asked() { return replaies[std::size_t(asked)]; }

    bool isPlayed = true;        // that game still; else the next has begun
    int asked = 0;               // the place
    std::string name, usualName; // typed; offered
};

/// One of the places.
class ReplayHistoryItem : public Component {
public:
    Ref<UILabel> index, replayName, about, period;
    Ref<UITexture> thumb;
    Ref<Object> playButton, deleteButton, replaceButton;

    void SetItem(int place);

    // ---- Messages of the buttons ----
    void OnClick(); // on the row itself
    void OnView();
    void OnDelete();
    void Replace();

    static void Describe(Description<ReplayHistoryItem>& row);

private:
    std::optional<GameSessionData>& Item() const { return ReplayHistory::instance->replaies[std::size_t(place)]; }

    int place = 0;
};
