#pragma once

#include "game/multiplayer/NetworkLobby.h"
#include "game/ui/widgets/OptionCyclers.h"
#include "game/ui/widgets/Tabs.h"
#include "platform/ui/UIInput.h"

struct TrackData;

/// The page on which a player opens a room of his own: what is played, where, and who gets in.
class CreateRoomPage final : public Component {
public:
    Ref<TabButtonsGroup> kinds;          // has a button for each of OnlineGames
    Ref<Object> steps;                   // lead to other places
    Ref<qumel_changeTimeButton> minutes; // that a match lasts
    Ref<UITexture> world;
    Ref<UILabel> place;
    Ref<UICheckbox> privateGame, cycleMaps, proMode;
    Ref<UIInput> password, serverName; // the second is kept

    // ---- Messages of the controls ----
    void NextPlace() { Step(1); }
    void EarlierPlace() { Step(-1); }
    void OnPrivateGame(bool isPrivate);
    void OnApply();

    static void Describe(Description<CreateRoomPage>& page);
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    void Show(int newKind);
    void Step(int by);
    Routine Create(NetworkLobby::NewRoom room);
    void GiveUp() { StopRoutine(creating); }

    static inline int kind = 0;           // stays until the game ends
    std::vector<const TrackData*> places; // where that kind can be played
    std::size_t chosen = 0;               // of them
    RoutineHandle creating;
    bool isMaking = false; // a room, of which this page hasn't heard yet
};
