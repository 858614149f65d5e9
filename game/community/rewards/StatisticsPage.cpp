#include "game/community/rewards/StatisticsPage.h"

#include "game/backend/gamedata/GameData.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UILabel.h"

static const Register<StatsView> registerPage;

void StatsView::Stat::Describe(Description<Stat>& stat) {
    stat.Fields<&Stat::key, &Stat::name, &Stat::type, &Stat::roundToDecimal>();
}

void StatsView::Describe(Description<StatsView>& page) {
    page.Fields<&StatsView::allStats, &StatsView::rows, &StatsView::row>();
}

std::string StatsView::getValue(const std::string& key, DataType type, bool roundToDecimal) {
    const std::string value = GameData::Current().GetFieldValue(key);
    if (type == DataType::StringType) return value;
    const double number = ReadNumber<double>(value).value_or(0);
    if (type == DataType::FloatType || roundToDecimal) return Fixed(number, 2);
    return Translations::Number(std::int64_t(number));
}

void StatsView::OnStart() {
    if (allStats.empty()) return void(Dialogs::ShowNoStateToShow());
    for (const Stat& stat : allStats) {
        Object* const line = Object::Spawn(row, rows.Get());
        if (!line) return;
        line->FindChild("Label")->Get<UILabel>()->text = Translations::Get(stat.name.key);
        line->FindChild("Value")->Get<UILabel>()->text = getValue(stat.key, stat.type, stat.roundToDecimal);
    }
}
