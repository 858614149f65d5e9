#include "game/framework/ui/SmallWidgets.h"

#include "platform/input/Input.h"
#include "platform/scene/Scene.h"

namespace framework {

static const Register<KeyButton> registerKey;
static const Register<LauncherLaunch> registerLaunch;
static const Register<Spinner> registerSpinner;
static const Register<TimerGUI> registerTimer;
static const Register<LayoutElement> registerElement;
static const Register<RightHorizontalLayoutGroup> registerRow;

void KeyButton::OnFrame() {
    if (Input::WentDown(key)) object.Send("OnClick");
}

void LauncherLaunch::OnClick() {
    const double before = std::exchange(lastClickTime, Time::Now());
    if (before < 0 || Time::Now() - before >= 1) return;
    Scene::Load("launcher");
    Destroy();
}

void Spinner::OnFrame() { object.Turn(stepSize * Time::Delta(), Vector3::Forward); }

// ---- Countdown ----

void TimerGUI::Describe(Description<TimerGUI>& timer) {
    using T = TimerGUI;
    timer.Fields<&T::duration, &T::minutesLabel, &T::secondsLabel, &T::progressImage, &T::startColor, &T::endColor>();
}

void TimerGUI::ResumeTimer(double passed) {
    time = passed;
    timerEnabled = true;
}

void TimerGUI::OnEnable() {
    if (!timerEnabled) ResumeTimer(0);
}

void TimerGUI::OnFrame() {
    if (!timerEnabled) return;
    time += Time::Delta();
    Show();
    if (time < duration) return;
    timerEnabled = false;
    OnTimeFinished.Raise();
}

static std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

void TimerGUI::Show() {
    const int seconds = int(std::lround(std::max(0.0, duration - time)));
    const float left = Clamp01(float(1 - time / duration)), share = std::min(left * 5, 1.0f);
    const Color letters = Lerp(endColor, Color::White, share);
    if (minutesLabel) minutesLabel->text = TwoDigits(seconds / 60), minutesLabel->color = letters;
    if (secondsLabel) secondsLabel->text = TwoDigits(seconds % 60), secondsLabel->color = letters;
    if (progressImage) progressImage->value = left, progressImage->color = Lerp(endColor, startColor, share);
}

// ---- A row from the right ----

std::vector<PlaceInRow> LayOutFromRight(const std::vector<RoomInRow>& rooms, float width, float spacing,
                                        float alignment) {
    if (rooms.empty()) return {};
    RoomInRow all{-spacing, -spacing, 0};
    for (const RoomInRow& room : rooms) {
        all.least += room.least + spacing;
        all.preferred += room.preferred + spacing;
        all.flexible += room.flexible;
    }
    all.preferred = std::max(all.preferred, all.least);

    const float left = std::max(0.0f, width - all.preferred), range = all.preferred - all.least;
    const float share = range > 0 ? Clamp01((width - all.least) / range) : 0;
    const float extra = all.flexible > 0 ? left / all.flexible : 0;
    float start = all.flexible > 0 ? 0 : left * alignment;

    std::vector<PlaceInRow> places(rooms.size());
    for (std::size_t i = rooms.size(); i-- > 0;) {
        const RoomInRow& room = rooms[i];
        places[i] = {start, Lerp(room.least, room.preferred, share) + room.flexible * extra};
        start += places[i].size + spacing;
    }
    return places;
}

void RoomInRow::Describe(Description<RoomInRow>& room) {
    room.Fields<&RoomInRow::least, &RoomInRow::preferred, &RoomInRow::flexible>();
}

void LayoutElement::Describe(Description<LayoutElement>& element) {
    element.Fields<&LayoutElement::width, &LayoutElement::height>();
}

void RightHorizontalLayoutGroup::Describe(Description<RightHorizontalLayoutGroup>& group) {
    using G = RightHorizontalLayoutGroup;
    group.Fields<&G::paddingLow, &G::paddingHigh, &G::spacing, &G::childAlignment, &G::childForceExpandWidth,
                 &G::childForceExpandHeight>();
}

static const LayoutElement& ElementOf(const UIArea& area) {
    if (const LayoutElement* element = area.object.Get<LayoutElement>()) return *element;
    LayoutElement& element = area.object.Add<LayoutElement>();
    element.width = {area.size.x, area.size.x};
    element.height = {area.size.y, area.size.y};
    return element;
}

void RightHorizontalLayoutGroup::OnLateFrame() {
    std::vector<UIArea*> areas;
    std::vector<RoomInRow> widths;
    for (const Object* child : object.Children()) {
        UIArea* const area = child->IsActive() ? child->Get<UIArea>() : nullptr;
        if (!area) continue;
        areas.push_back(area);
        widths.push_back(ElementOf(*area).width);
        if (childForceExpandWidth) widths.back().flexible = std::max(widths.back().flexible, 1.0f);
    }
    const Vector2 inner = UIBoxOf(object).Size() - paddingLow - paddingHigh;
    const std::vector<PlaceInRow> places = LayOutFromRight(widths, inner.x, spacing, childAlignment.x);
    for (std::size_t i = 0; i < areas.size(); ++i) {
        UIArea& area = *areas[i];
        const RoomInRow& height = ElementOf(area).height;
        const bool fills = childForceExpandHeight || height.flexible > 0;
        area.from = area.to = {};
        area.size = {places[i].size, std::max(height.least, fills ? inner.y : std::min(inner.y, height.preferred))};
        const Vector2 corner(places[i].start, (inner.y - area.size.y) * childAlignment.y);
        area.offset = paddingLow + corner + Scale(area.pivot, area.size);
    }
}

} // namespace framework
