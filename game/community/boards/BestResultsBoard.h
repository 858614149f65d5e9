#pragma once

#include "game/session/BestResults.h"
#include "game/ui/widgets/OptionCyclers.h"
#include "game/ui/widgets/RecycledList.h"
#include "platform/ui/UILabel.h"

/// What the player has reached, as far as the filters above the list let it through. Each of them tells which texts it
/// does: a qumel_selectFromList.
class qumel_leaderBoard final : public Component {
public:
    Ref<BetterList> list;
    Ref<Object> empty;                // says how to come onto it
    Ref<qumel_selectFromList> places; // the filter that gets its choices here

    // ---- Messages of the filters ----
    void onModeChanged(std::vector<std::string> wanted) { Filter(modes, std::move(wanted)); }
    void onArenaChanged(std::vector<std::string> wanted) { Filter(arenas, std::move(wanted)); }
    void onLevelChanged(std::vector<std::string> wanted) { Filter(levels, std::move(wanted)); }

    void UpdateItems(int firstSeen);

    static void Describe(Description<qumel_leaderBoard>& board);
    void OnCreate() override;
    void OnStart() override { Refresh(); }

private:
    void Filter(std::vector<std::string>& filter, std::vector<std::string> wanted);
    void Refresh();

    std::vector<std::string> modes, arenas, levels; // the keys of their names
    std::vector<BestResults::Result> shown;
};
