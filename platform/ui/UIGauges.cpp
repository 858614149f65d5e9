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
    const Color tint = canvas.tint, edge(0.08f, 0.09f, 0.106f, 0.8f); // ink, so that one sees it before snow
    const auto turnTo = [&](float share) {
        const float angle = (arc / 2 - share * arc) * DegreesToRadians, x = std::sin(angle), y = std::cos(angle);
        canvas.place = middle * Placement{{y, x}, {-x, y}, {}}; // up is outwards now
    };
    const Sprite& tooth = Sprite::Find("gauges/tooth");
    for (int i = 0; i < teeth; ++i) {
        const float share = float(i) / float(teeth - 1);
        turnTo(share);
        const bool isRed = i >= teeth - redTeeth, isPassed = share <= shownValue;
        const float strength = isPassed ? 1 : isRed ? 0.5f : 0.35f;
        for (const auto& [color, margin] : {std::pair(edge, 0.013f), {isRed ? red : Color::White, 0.0f}}) {
            const Vector2 half(0.032f + margin, 0.052f + margin), center(0, radius);
            canvas.tint = tint * color * Color(1, 1, 1, strength);
            canvas.Add(tooth, {center - half, center + half});
        }
    }
    turnTo(shownValue);
    for (const auto& [color, margin] : {std::pair(edge, 0.012f), {needle, 0.0f}}) {
        const Vector2 tip[] = {{0, radius - 0.065f + margin * 1.5f},
                               {-0.04f - margin * 1.5f, radius - 0.14f - margin},
                               {0.04f + margin * 1.5f, radius - 0.14f - margin}};
        canvas.tint = tint * color;
        canvas.AddShape(tip);
    }
    canvas.tint = tint;
}
