/*
 * Shows where a touch stick stands, in percent, and fills a long list with drivers. Both write
 * only into labels, found by name under the stick or the row.
 */
#include "game/ui/showcase/WidgetsPage.h"

#include "game/core/text/Translations.h"
#include "platform/ui/UIControls.h"

static const Register<WidgetsPage> registerPage;
static const Register<ManyDrivers> registerDrivers;

void ManyDrivers::Describe(Description<ManyDrivers>& drivers) {
    drivers.Fields<&ManyDrivers::list>();
    drivers.Messages<&ManyDrivers::UpdateItems>();
}

void ManyDrivers::UpdateItems(int) {
    // FillRows gives each row its entry, so the message's own number isn't needed.
    list->FillRows([](Object& row, int entry) {
        row.FindChild("Label")->Get<UILabel>()->text = Text("Driver ", entry + 1);
        row.FindChild("Value")->Get<UILabel>()->text = Translations::Count(1'000'000 - entry * 97, "{number} XP");
    });
}

void WidgetsPage::ShowStick(const Vector2& position) {
    // Rounds instead of cutting off: 0.456 becomes 46.
    const auto percent = [](float way) { return int(std::round(way * 100)); };
    // Needs a sender, so it must be reached by a control's message.
    const Object& stick = UIControl::Sender()->object;
    stick.FindChild("Value")->Get<UILabel>()->text = Text(percent(position.x), ", ", percent(position.y), " %");
}
