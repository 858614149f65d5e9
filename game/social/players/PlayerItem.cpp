#include "game/social/players/PlayerItem.h"

#include "game/core/text/Translations.h"
#include "game/ui/widgets/RowColors.h"

void PlayerItem::Describe(Description<PlayerItem>& row) {
    row.Fields<&PlayerItem::face, &PlayerItem::nameLabel, &PlayerItem::flag, &PlayerItem::ground>();
}

void PlayerItem::ShowPlayer(const std::string& id, const std::string& name, bool isWhite) {
    nameLabel->text = name;
    face->Show(id, name);
    OnFrame();
    const RowColors colors(isWhite);
    ground->color = colors.ground;
    nameLabel->color = colors.text;
}

/// Behind the name, which shrinks to the row's width as soon as that is known.
void PlayerItem::OnFrame() {
    constexpr float toFlag = 24, toBadge = 32; // to the middle of each
    flag->offset.x = EndOf(*nameLabel) + toFlag;
    if (face->badge) face->badge->object.Get<UIArea>()->offset.x = flag->offset.x + toBadge;
}

void RankedItem::Describe(Description<RankedItem>& row) {
    row.Base<PlayerItem>();
    row.Fields<&RankedItem::rank, &RankedItem::points>();
}

void RankedItem::ShowRanked(const std::string& id, const std::string& name, bool isWhite, int index, int count) {
    ShowPlayer(id, name, isWhite);
    rank->text = Translations::Number(index + 1);
    points->text = Translations::Number(count);
    const RowColors colors(isWhite);
    rank->color = colors.faint;
    points->color = colors.text;
}
