/*
 * Holds small components that work by themselves from frame to frame: a key that clicks, a
 * launcher, a spinner, a pointer trail and a countdown. The larger part is a row that is filled
 * from the right. In each late frame it collects its children's wishes for room, shares out the
 * width in LayOutFromRight() and writes the places into their areas. A group within a row reports
 * its own sums, so groups can be nested.
 */
#include "game/framework/ui/SmallWidgets.h"

#include "platform/input/Input.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UITexture.h"

namespace framework {

static const Register<KeyButton> registerKey;
static const Register<LauncherLaunch> registerLaunch;
static const Register<Spinner> registerSpinner;
static const Register<TimerGUI> registerTimer;
static const Register<LayoutElement> registerElement;
static const Register<RightHorizontalLayoutGroup> registerRow;
static const Register<MouseTrail> registerTrail;

void KeyButton::OnFrame() {
    // Sent as a message, so components on this object answer as they would to a real click.
    if (Input::WentDown(key)) object.Send("OnClick");
}

void LauncherLaunch::OnClick() {
    const double before = std::exchange(lastClickTime, Time::Now());
    // A negative time means that there was no click before. Only a second click less than a second
    // after the first goes on.
    if (before < 0 || Time::Now() - before >= 1) return;
    Scene::Load("launcher");
    Destroy();
}

// Multiplied by the frame's time, the turning speed doesn't depend on the frame rate.
void Spinner::OnFrame() { object.Turn(stepSize * Time::Delta(), Vector3::Forward); }

void MouseTrail::OnStart() {
    // This makes eleven copies, with sizes from 30 down to 10.
    for (float size = 30; size > 8; size -= 2) {
        UITexture& copy = Object::Create("Copy", &object).Add<UITexture>();
        copy.picture = texture2d;
        copy.object.SetLocalScale({size, size, 1});
    }
}

void MouseTrail::OnFrame() {
    const UICamera* const camera = UICamera::Of(object);
    if (!camera) return;
    // The share of the way that is covered in one frame, about 37 percent at 60 frames a second.
    // The exponential gives the same course at other frame rates, and the share never reaches 1,
    // so no copy overshoots.
    const float step = 1 - std::exp(-28 * Time::RealDelta());
    Vector3 ahead = object.ToLocal(camera->ToWorld(UICamera::Pointer()));
    for (Object* copy : object.Children()) {
        const Vector3 way = ahead - copy->LocalPosition();
        copy->SetLocalPosition(copy->LocalPosition() + way * step);
        // A copy that has caught up gets 0 and one 20 units or more behind gets 1, so the trail
        // disappears when the pointer rests.
        copy->Get<UITexture>()->alpha2 = Clamp01(way.Length() / 20);
        // The next copy follows this one's new place instead of the pointer, which draws the
        // copies out into a tail.
        ahead = copy->LocalPosition();
    }
}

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
    // A countdown that is still running goes on after the object was switched off and on. A
    // finished one starts over.
    if (!timerEnabled) ResumeTimer(0);
}

void TimerGUI::OnFrame() {
    if (!timerEnabled) return;
    time += Time::Delta();
    // Shown before the check, so that the last frame displays zero.
    Show();
    if (time < duration) return;
    // Cleared before the event, so that a listener can call ResumeTimer() and the new countdown
    // stays on.
    timerEnabled = false;
    OnTimeFinished.Raise();
}

static std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }

void TimerGUI::Show() {
    // Rounded before it is split, so 59.6 seconds show as 01 and 00 and never as 60 seconds. Time
    // past the end counts as 0.
    const int seconds = int(std::lround(std::max(0.0, duration - time)));
    // share stays 1 until a fifth of the time is left and then falls to 0, so the colours change
    // only near the end: with a tenth left they are halfway.
    const float left = Clamp01(float(1 - time / duration)), share = std::min(left * 5, 1.0f);
    const Color letters = Lerp(endColor, Color::White, share);
    if (minutesLabel) minutesLabel->text = TwoDigits(seconds / 60), minutesLabel->color = letters;
    if (secondsLabel) secondsLabel->text = TwoDigits(seconds % 60), secondsLabel->color = letters;
    if (progressImage) progressImage->value = left, progressImage->color = Lerp(endColor, startColor, share);
}

// ---- A row from the right ----

static RoomInRow SumOf(const std::vector<RoomInRow>& rooms, float spacing) {
    if (rooms.empty()) return {};
    // Each room adds one spacing, which is one too many, so the sums start below zero: three rooms
    // of 100 with a spacing of 10 make 320.
    RoomInRow all{-spacing, -spacing, 0};
    for (const RoomInRow& room : rooms) {
        all.least += room.least + spacing;
        all.preferred += room.preferred + spacing;
        all.flexible += room.flexible;
    }
    all.preferred = std::max(all.preferred, all.least);
    return all;
}

std::vector<PlaceInRow> LayOutFromRight(const std::vector<RoomInRow>& rooms, float width, float spacing,
                                        float alignment) {
    const RoomInRow all = SumOf(rooms, spacing);
    const float left = std::max(0.0f, width - all.preferred), range = all.preferred - all.least;
    // Between least and preferred all rooms grow by the same share. Two rooms of 50 to 100 with a
    // spacing of 10 need 110 to 210; a width of 160 gives a share of 0.5 and 75 for each.
    const float share = range > 0 ? Clamp01((width - all.least) / range) : 0;
    const float extra = all.flexible > 0 ? left / all.flexible : 0;
    // Flexible rooms use up what is left, so alignment matters only when there are none: 40 left
    // over at 0.5 starts the row at 20.
    float start = all.flexible > 0 ? 0 : left * alignment;

    std::vector<PlaceInRow> places(rooms.size());
    // Starts are counted from the left, so the last room is placed first and the first one ends up
    // rightmost. The results keep the order of the input.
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

std::vector<RightHorizontalLayoutGroup::Child> RightHorizontalLayoutGroup::Row() const {
    std::vector<Child> row;
    for (const Object* child : object.Children()) {
        UIArea* const area = child->IsActive() ? child->Get<UIArea>() : nullptr;
        if (!area) continue;
        const auto* inner = child->Get<RightHorizontalLayoutGroup>();
        // A LayoutElement goes before a nested group's own measurements and can thus replace them.
        if (LayoutElement* element = child->Get<LayoutElement>()) {
            row.push_back({*area, element->width, element->height});
        } else if (inner) {
            row.push_back({*area, inner->Width(), inner->Height()});
        } else { // its size is overwritten, so it is kept
            // This happens once for a child. From the next frame on its element is found above,
            // and later changes to the area's size no longer count. Least and preferred are equal,
            // so the child isn't squeezed.
            element = &area->object.Add<LayoutElement>();
            element->width = {area->size.x, area->size.x};
            element->height = {area->size.y, area->size.y};
            row.push_back({*area, element->width, element->height});
        }
        // A larger share that the child asked for is kept.
        if (childForceExpandWidth) row.back().width.flexible = std::max(row.back().width.flexible, 1.0f);
        if (childForceExpandHeight) row.back().height.flexible = std::max(row.back().height.flexible, 1.0f);
    }
    return row;
}

static std::vector<RoomInRow> WidthsOf(const auto& row) {
    std::vector<RoomInRow> widths;
    for (const auto& child : row) widths.push_back(child.width);
    return widths;
}

RoomInRow RightHorizontalLayoutGroup::Width() const {
    const RoomInRow all = SumOf(WidthsOf(Row()), spacing);
    const float padding = paddingLow.x + paddingHigh.x;
    return {all.least + padding, all.preferred + padding, all.flexible};
}

RoomInRow RightHorizontalLayoutGroup::Height() const {
    RoomInRow highest;
    for (const Child& child : Row()) {
        highest.least = std::max(highest.least, child.height.least);
        // Taking in the least height too keeps preferred from falling below it, even when the two
        // come from different children.
        highest.preferred = std::max({highest.preferred, highest.least, child.height.preferred});
        highest.flexible = std::max(highest.flexible, child.height.flexible);
    }
    const float padding = paddingLow.y + paddingHigh.y;
    return {highest.least + padding, highest.preferred + padding, highest.flexible};
}

void RightHorizontalLayoutGroup::OnLateFrame() {
    const std::vector<Child> row = Row();
    const Vector2 inner = UIBoxOf(object).Size() - paddingLow - paddingHigh;
    const std::vector<PlaceInRow> places = LayOutFromRight(WidthsOf(row), inner.x, spacing, childAlignment.x);
    for (std::size_t i = 0; i < row.size(); ++i) {
        const auto& [area, width, height] = row[i];
        // With both anchors on the same corner the size is exactly what is set below, and the
        // offset counts from that corner.
        area.from = area.to = {};
        const float wanted = height.flexible > 0 ? inner.y : std::min(inner.y, height.preferred);
        // The least height wins even over the room there is: with 80 inside, 100 preferred and 90
        // least, the child gets 90.
        area.size = {places[i].size, std::max(height.least, wanted)};
        const Vector2 corner(places[i].start, (inner.y - area.size.y) * childAlignment.y);
        // The offset places the pivot, not the low corner: a child 100 wide with its pivot at 0.5
        // is moved by another 50.
        area.offset = paddingLow + corner + Scale(area.pivot, area.size);
    }
}

} // namespace framework
