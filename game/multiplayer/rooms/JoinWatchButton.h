#pragma once

#include "platform/net/rooms/RoomValues.h"
#include "platform/ui/UILabel.h"

/// The room in which a player drives now, as the lobby tells; null when there is none.
const RoomListing* RoomOf(const std::string& player);

/// Leads to a player who is driving with others: into a free seat, or to look on when there is none. It is there only
/// while that is possible.
class JoinWatchButton final : public Component {
public:
    Ref<UILabel> label; // says which

    void SetRoom(const RoomListing* listing); // his; null: he is in none

    void OnPress(bool down);
    void OnClick();

    static void Describe(Description<JoinWatchButton>& button);

private:
    RoomListing room, pressed; // it may change under the finger
};
