#pragma once

#include "game/ui/widgets/RecycledList.h"
#include "platform/net/rooms/RoomValues.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// The page with the rooms that are open now. It stays in the lobby, which tells of each change.
class RoomsPage final : public Component {
public:
    Ref<BetterList> list;
    Ref<UILabel> empty; // says why there are none

    void UpdateItems(int firstSeen);

    static void Describe(Description<RoomsPage>& page);
    void OnStart() override;

private:
    Routine StayInLobby();
    void Refresh();

    std::vector<RoomListing> rooms;
};

/// One of the rooms. A press joins it, or says why that can't be.
class RoomRow final : public Component {
public:
    Ref<UILabel> host, about, players;
    Ref<UITexture> place, flag, join;
    Ref<Object> lock, joinButton;

    void Show(const RoomListing& newRoom);
    void OnClick() { Join(); }
    void Join();

    static void Describe(Description<RoomRow>& row);

private:
    RoomListing room;
};
