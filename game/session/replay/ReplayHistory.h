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
    Ref<BetterList> betterList;
    Ref<Object> emptyObj; // says that there are none yet

    void Refresh();
    void UpdateItems(int firstSeen);

    static void Describe(Description<ReplayHistory>& page);
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    Routine Load();
};

/// One of the places.
class ReplayHistoryItem : public Component {
public:
    Ref<UILabel> index, replayName, about, period;
    Ref<UITexture> thumb;
    Ref<Object> playButton, deleteButton, replaceButton;

    void SetItem(int place);

    // ---- Messages of the buttons and of the dialogs that they open ----
    void OnClick(); // on the row itself
    void OnView();
    void OnDelete();
    void onDeleteYes();
    void onDeleteNo() {}
    void Replace();
    void onOverrideYes();
    void onOverrideNo() {}
    void onNameChanged(MessageInput* input);
    void OnOK();

    static void Describe(Description<ReplayHistoryItem>& row);

private:
    std::optional<GameSessionData>& Item() const { return ReplayHistory::instance->replaies[std::size_t(place)]; }

    int place = 0;
    std::string replayNameStr; // typed
};
