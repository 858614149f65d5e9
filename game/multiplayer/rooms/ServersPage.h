#pragma once

#include "game/multiplayer/NetworkLobby.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UILabel.h"

/// The page with the numbered servers, and how far each of them is. Friends who choose the one between them drive with
/// less delay.
class ServersPage final : public Component {
public:
    Ref<BetterList> list;
    Ref<UILabel> empty; // says why there are none

    void UpdateItems(int firstSeen);

    static void Describe(Description<ServersPage>& page);
    void OnStart() override { StartRoutine(Search()); }

private:
    Routine Search();
    void Refresh();
};

/// One of them. A press leads to the rooms, and those that the player opens will be there.
class ServerRow final : public Component {
public:
    Ref<UILabel> name, ping;
    Ref<UIWidget> ground;

    void Show(const NetworkLobby::Region& newServer);
    void OnClick();

    static void Describe(Description<ServerRow>& row);

private:
    NetworkLobby::Region server;
};
