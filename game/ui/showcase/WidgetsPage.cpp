#include "game/ui/showcase/WidgetsPage.h"

#include "platform/ui/UIControls.h"

static const Register<WidgetsPage> registerPage;

void WidgetsPage::ShowStick(const Vector2& position) {
    const auto percent = [](float way) { return int(std::round(way * 100)); };
    const Object& stick = UIControl::Sender()->object;
    stick.FindChild("Value")->Get<UILabel>()->text = Text(percent(position.x), ", ", percent(position.y), " %");
}
