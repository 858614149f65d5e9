#include "platform/ui/UIGauges.h"

#include "platform/base/Colors.h"

static const Register<UIBar> registerBar;
static const Register<UIDial> registerDial;

void UIBar::Describe(Description<UIBar>& bar) {
    bar.Base<UIWidget>();
    bar.Fields<&UIBar::value, &UIBar::segments, &UIBar::empty>();
}

// What has begun counts: only an empty bar looks empty.
int UIBar::Filled() const { return int(std::ceil(Clamp01(value) * float(segments) - 0.001f)); }

bool UIBar::Refresh() {
    const bool isNew = shownFilled != Filled() || shownSegments != segments;
    shownFilled = Filled();
    shownSegments = segments;
    return isNew;
}

void UIBar::OnFill(Canvas& canvas) const {
    const Sprite& tread = Sprite::Find("controls/tread");
    const Color tint = canvas.tint;
    const float width = 1 / float(std::max(segments, 1)), gap = width / 15;
    const auto full = [&](int segment) {
        return colors.empty() ? tint : ColorAt(colors, (float(segment) + 0.5f) * width).WithAlpha(tint.a);
    };
    for (int i = 0; i < segments; ++i) {
        canvas.tint = i < shownFilled ? full(i) : empty.WithAlpha(empty.a * tint.a);
        canvas.Add(tread, {{float(i) * width, -1}, {float(i + 1) * width - gap, 0}});
    }
    canvas.tint = tint;
}

void UIDial::Describe(Description<UIDial>& dial) {
    dial.Base<UIWidget>();
    dial.Fields<&UIDial::value, &UIDial::teeth, &UIDial::redTeeth, &UIDial::red, &UIDial::needle>();
}

bool UIDial::Refresh() {
    const bool isNew = std::abs(shownValue - value) > 0.002f; // less can't be seen
    if (isNew) shownValue = value;
    return isNew;
}

void UIDial::OnFill(Canvas& canvas) const {
    // The arc opens downwards and is run through by the clock; the teeth point along it.
    constexpr float arc = 220, radius = 0.455f;
    const Placement middle = canvas.place * Placement{{1, 0}, {0, 1}, {0.5f, -0.5f}};
    const Color tint = canvas.tint;
    const auto turnTo = [&](float share) {
        const float angle = (arc / 2 - share * arc) * DegreesToRadians, x = std::sin(angle), y = std::cos(angle);
        canvas.place = middle * Placement{{y, x}, {-x, y}, {}}; // up is outwards now
    };
    for (int i = 0; i < teeth; ++i) {
        const float share = float(i) / float(teeth - 1);
        turnTo(share);
        const bool isRed = i >= teeth - redTeeth, isPassed = share <= shownValue;
        canvas.tint = tint * (isRed ? red : Color::White) * Color(1, 1, 1, isPassed ? 1 : isRed ? 0.5f : 0.35f);
        canvas.Add(Sprite::Find("gauges/tooth"), {{-0.032f, radius - 0.052f}, {0.032f, radius + 0.052f}});
    }
    turnTo(shownValue);
    canvas.tint = tint * needle;
    const Vector2 tip[] = {{0, radius - 0.065f}, {-0.04f, radius - 0.14f}, {0.04f, radius - 0.14f}};
    canvas.AddShape(tip);
    canvas.tint = tint;
}
