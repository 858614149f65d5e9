#pragma once

#include "game/ui/widgets/TimerGUI.h"
#include "platform/net/RoomClient.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// Tells the others in the room that this player is ready. The match begins when all are, or at the end of a count; its
/// pause menu leads back.
struct LoadRoomLevelCommand {
    static void Load();
};

/// The page of a room whose match hasn't begun: who is there, and who is ready. Whoever closes it leaves the room.
class WaitingRoom final : public Component {
public:
    Ref<Object> players, go; // the rows, and the button
    Ref<UILabel> goLabel, about;
    Ref<TimerGUI> counter; // until the match begins
    Ref<UILabel> count;    // the same in seconds, as the master counts them
    Ref<UITexture> world;
    Ref<UICheckbox> proMode;     // only the master can change it
    Ref<UILabel> updatesASecond; // likewise: how often cars say where they are
    Ref<UIPlate> team;           // of football, which he can change

    void GetReady(); // or take it back
    void OnProMode(bool isOn);
    void NextSendRate();
    void ChooseTeam(); // asks which
    void OnFootballRed();
    void OnFootballBlue();
    void AskToKick(int player, const std::string& name);
    void DoKick();

    static void Describe(Description<WaitingRoom>& page);
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void ShowCounter();
    void OnLeft(); // the master has sent him away
    void OnDisconnected(RoomFarewell);

    std::string master; // his name
    std::string told;   // what this player does here, for the others
    int counted = -1;   // seconds that the counter has been told
    int asked = 0;      // the number of the player whom he may send away
};

/// One of the players. The master can send the others away.
class PlayerRow final : public Component {
public:
    Ref<Object> master, kick;
    Ref<UILabel> name, state, ping;
    Ref<UIWidget> ground, team; // the second is a flag in his team's colour

    void Show(const RoomPlayer& player);
    void Kick(); // asks first

    static void Describe(Description<PlayerRow>& row);

private:
    int number = 0; // the player's
};
