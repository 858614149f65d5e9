#include "game/community/boards/BestResultsBoard.h"

#include "game/core/text/Translations.h"
#include "game/world/level/TrackList.h"

static const Register<qumel_leaderBoard> registerBoard;

void qumel_leaderBoard::Describe(Description<qumel_leaderBoard>& board) {
    using B = qumel_leaderBoard;
    board.Fields<&B::list, &B::empty, &B::places>();
    board.Messages<&B::onModeChanged, &B::onArenaChanged, &B::onLevelChanged, &B::UpdateItems>();
}

void qumel_leaderBoard::OnCreate() {
    for (const TrackData& track : TrackListData::All()) places->list.push_back(track.readableName);
}

void qumel_leaderBoard::Filter(std::vector<std::string>& filter, std::vector<std::string> wanted) {
    filter = std::move(wanted);
    Refresh();
}

void qumel_leaderBoard::Refresh() {
    const auto lets = [](const std::vector<std::string>& filter, const std::string& name) {
        return std::ranges::count(filter, name) > 0;
    };
    shown = BestResults::All();
    std::erase_if(shown, [&](const BestResults::Result& result) {
        return !lets(modes, result.mode->readableName) || !lets(arenas, result.track->readableName) ||
               !lets(levels, result.difficulty);
    });
    empty->SetActive(shown.empty());
    list->DoFilling(int(shown.size()));
}

void qumel_leaderBoard::UpdateItems(int) {
    list->FillRows([this](Object& row, int entry) {
        const BestResults::Result& result = shown[std::size_t(entry)];
        const bool countsCones = result.mode->logicType == "time";
        const auto show = [&row](const char* name, std::string text) {
            row.FindChild(name)->Get<UILabel>()->text = std::move(text);
        };
        show("Rank", std::to_string(entry + 1));
        show("Label", Translations::Get(result.track->readableName));
        show("Mode", Translations::Get(result.mode->readableName));
        show("Level", Translations::Get(result.difficulty));
        show("Value", Translations::Count(result.score, countsCones ? "{number} cones" : "{number} points"));
    });
}
