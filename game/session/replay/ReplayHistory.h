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
    int loaded = 0; // so many places; the others come in the next frames
    Ref<BetterList> betterList;
    Ref<Object> emptyObj; // says that there are none yet

    void Refresh();
    void UpdateItems(int firstSeen);

    // ---- Questions about a place; the list may move on meanwhile ----
    void AskToWatch(int place); // first, when it would end a drive
    void AskToDelete(int place);
    void AskToReplace(int place); // by the game that is being played

    // ---- Messages of their dialogs ----
    void Watch();
    void onDeleteYes();
    void onDeleteNo() {}
    void onOverrideYes();
    void onOverrideNo() {}
    void onNameChanged(MessageInput* input);
    void OnOK();

    static void Describe(Description<ReplayHistory>& page);
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    Routine Load();
    std::optional<GameSessionData>& Asked() { return replaies[std::size_t(asked)]; }

    int asked = 0;               // the place
    GameSessionData kept;        // for it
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
