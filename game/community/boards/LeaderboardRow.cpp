/*
 * Fills one row of a board from an Entry and opens the player's card when the row is clicked. Show
 * keeps a copy of the entry; OnPress copies it again as the finger goes down, and OnClick opens
 * the card from that second copy, so a refill between press and release can't switch players.
 */
#include "game/community/boards/LeaderboardRow.h"

#include "game/community/profile/PlayerCard.h"
#include "game/core/ConfigFile.h"
#include "game/core/text/Translations.h"
#include "game/ui/widgets/RowColors.h"
#include "platform/base/Unicode.h"

static const Register<LeaderBoardItemIcon> registerRow;

const char* MedalOf(int place) {
    // Places count from 1, so 1 finds gold at index 0 and 4 finds none; a place of 0 must not come
    // here.
    constexpr const char* medals[] = {"gold", "silver", "bronze"};
    return place <= int(std::size(medals)) ? medals[place - 1] : nullptr;
}

std::string RankText(int rank) { return rank > 0 ? '#' + Translations::Number(rank) : "-"; }

void LeaderBoardItemIcon::Describe(Description<LeaderBoardItemIcon>& row) {
    using R = LeaderBoardItemIcon;
    row.Fields<&R::face, &R::flag, &R::idLabel, &R::playerlabel, &R::scoreLabel, &R::ground, &R::joinWatchButton>();
    row.Messages<&R::OnPress, &R::OnClick>();
}

void LeaderBoardItemIcon::Show(const Entry& entry) {
    shown = entry;
    const bool isOwn = entry.id == ConfigFile::UserId();
    face->Show(entry.guid, entry.name);
    flag->SetFile(FlagOf(entry.country));
    idLabel->text = Translations::Number(entry.place);
    playerlabel->text = Shortened(entry.name, MaxNameLength);
    scoreLabel->text = entry.score;
    constexpr float gap = 18; // to the middle of the badge
    if (face->badge) face->badge->object.Get<UIArea>()->offset.x = EndOf(*playerlabel) + gap;

    const RowColors colors(isOwn);
    // The player's own row goes without a medal, even in second place.
    const char* const medal = isOwn ? nullptr : MedalOf(entry.place);
    ground->color = colors.ground;
    idLabel->color = medal ? ColorNamed(medal) : colors.text;
    playerlabel->color = scoreLabel->color = colors.text;
}

void LeaderBoardItemIcon::OnPress(bool down) {
    if (down) pressed = shown;
}

void LeaderBoardItemIcon::OnClick() { UserInfo::Open(pressed.id, pressed.name); }
