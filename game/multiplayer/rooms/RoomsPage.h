#pragma once

#include "game/ui/widgets/RecycledList.h"
#include "platform/net/rooms/RoomValues.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

/// The page with the rooms that are open now. It stays in the lobby, which tells of each change.
class RoomsPage final : public Component {
public:
    Ref<BetterList> list;
    Ref<UILabel> empty;  // says why there are none
    Ref<UILabel> title;  // with their number
    Ref<Object> servers; // leads to ServersPage
    Ref<UIInput> filter;
    Ref<UICheckbox> welcome; // lets friends on the network in
    Ref<UILabel> address;    // where they find him then, or whom he visits

    void UpdateItems(int firstSeen);
    void OnInputChanged(std::string) { Refresh(); }
    void OnWelcome(bool isOn);

    static void Describe(Description<RoomsPage>& page);
    void OnStart() override;

private:
    void Refresh();
    void ShowWhoComesIn();
    void OnDisconnected(RoomFarewell) { Refresh(); }
    void Close();

    std::vector<RoomListing> rooms;
};

/// One of the rooms. A press joins it, or says why that can't be.
class RoomRow final : public Component {
public:
    Ref<UILabel> host, about, players;
    Ref<UITexture> place, flag, join;
    Ref<UIBar> signal; // how near its region is, among rooms of all regions
    Ref<Object> lock, club, pro, joinButton;

    void Show(const RoomListing& newRoom);
    void OnPress(bool down);
    void OnClick();

    static void Describe(Description<RoomRow>& row);

    RoomListing room;

private:
    RoomListing pressed; // the list may have changed since
};
