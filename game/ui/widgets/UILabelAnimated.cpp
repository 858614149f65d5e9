/*
 * Works out in every frame, from timeSinceStart alone, how much of the text the label shows.
 * Setting that clock back is therefore all it takes to write the text anew.
 */
#include "game/ui/widgets/UILabelAnimated.h"

#include "platform/base/Unicode.h"
#include "platform/ui/UILabel.h"

static const Register<UILabelAnimated> registerLabel;

void UILabelAnimated::Describe(Description<UILabelAnimated>& label) {
    using L = UILabelAnimated;
    label.Base<Localizer>();
    label.Fields<&L::text, &L::CPS, &L::timeToStart, &L::timeToRestart>();
}

void UILabelAnimated::SetText(std::string newText) {
    if (newText == text) return;
    text = std::move(newText);
    timeSinceStart = 0;
}

void UILabelAnimated::SwitchLanguage() {
    if (const LocalizeContainer* words = object.Get<LocalizeContainer>()) text = words->DefaultValue();
}

void UILabelAnimated::OnEnable() {
    Localizer::OnEnable();
    // Below zero the count is clamped to no letters, which makes the delay.
    timeSinceStart = -timeToStart;
}

void UILabelAnimated::OnFrame() {
    UILabel* const label = object.Get<UILabel>();
    if (!label) return;
    timeSinceStart += Time::RealDelta(); // in pauses, too
    const auto length = float(ToUtf16(text).size()), written = std::nearbyint(timeSinceStart * float(CPS));
    label->text = Shortened(text, std::size_t(std::clamp(written, 0.0f, length)));
    // 20 characters at 10 CPS with timeToRestart 3 begin again after 5 seconds, without the delay
    // of timeToStart.
    if (timeToRestart > 0 && timeSinceStart > timeToRestart + length / float(CPS)) timeSinceStart = 0;
}
