#pragma once

#include "game/social/players/Players.h"
#include "platform/base/Colors.h"
#include "platform/ui/UILabel.h"

/// What rows with players have in common: the face, the name, and the flag and the badge behind it. A white row is that of the player
/// himself or of whom he has chosen.
template <class Row>
void ShowPlayer(Row& row, const std::string& id, const std::string& name, bool isWhite) {
    row.nameLabel->text = name;
    row.face->Show(id, name);
    constexpr float gap = 24; // to the middle of the flag
    row.flag->offset.x = row.nameLabel->object.template Get<UIArea>()->offset.x + row.nameLabel->TextSize().x + gap;
    constexpr float toBadge = 32;
    if (row.face->badge) row.face->badge->object.template Get<UIArea>()->offset.x = row.flag->offset.x + toBadge;
    row.ground->color = ColorNamed(isWhite ? "plate" : "row");
    row.nameLabel->color = ColorNamed(isWhite ? "ink" : "plate");
}
