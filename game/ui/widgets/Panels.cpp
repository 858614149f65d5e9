/*
 * Moves panels in and out by one number, the share of their way, which HUDAnimController steps in
 * each frame and hands to the virtual Apply(). The kinds of panel turn it into transparency, an
 * offset or a time in a clip. Hiding an active panel takes several frames: SetVisible() marks it
 * as leaving, and OnFrame() switches the object off when the share has come down to 0. ActiveText
 * slides by the same Shift, but runs on its own countdown.
 */
#include "game/ui/widgets/Panels.h"

#include "platform/animation/Animation.h"
#include "platform/scene/Time.h"
#include "platform/ui/UICamera.h"
#include "platform/ui/UIControls.h"

static const Register<ActiveHUDController> registerActive;
static const Register<MetroPanelHUD> registerMetro;
static const Register<AnimatedPanelHUD> registerPanel;
static const Register<AnimatedActiveHUDController> registerAnimated;
static const Register<ActiveText> registerText;
static const Register<TweenAnchorMaxMin> registerAnchors;

// ---- All of them ----

void HUDAnimController::Describe(Description<HUDAnimController>& panel) {
    panel.Fields<&HUDAnimController::fadeSpeed>();
}

void HUDAnimController::Show(Object& panel, bool show) {
    if (HUDAnimController* const soft = panel.Get<HUDAnimController>()) soft->SetVisible(show);
    else panel.SetActive(show);
}

void HUDAnimController::SetVisible(bool show) {
    // An inactive object gets no frames in which it could leave. Showing a panel that is leaving
    // just clears the mark, so it turns back from where it is.
    Leave(!show && object.IsActive());
    if (!isLeaving) object.SetActive(show); // nobody sees it go
}

/// Who clicks twice on what closes it means the first time. Returns whether it was leaving.
bool HUDAnimController::Leave(bool begins) {
    if (isLeaving != begins)
        for (UIControl* const control : object.GetAllInChildren<UIControl>()) control->SetEnabled(!begins);
    // The earlier state tells OnFrame() and OnDisable() whether there is a leave to finish.
    return std::exchange(isLeaving, begins);
}

void HUDAnimController::OnEnable() { Apply(share = 0); }

void HUDAnimController::OnFrame() {
    if (share == 1 && !isLeaving) return;
    // At a fadeSpeed of 5 the whole way takes 0.2 seconds.
    Apply(share = MoveTowards(share, isLeaving ? 0 : 1, Time::RealDelta() * fadeSpeed));
    // The mark is cleared before the object goes off, so OnDisable() finds nothing left to do. A
    // panel that is still at 0 because no time has passed isn't leaving, and stays on.
    if (share > 0 || !Leave(false)) return;
    object.SetActive(false);
    Apply(1); // all is as it was
}

/// Who hides its page or the object itself meanwhile ends its way.
void HUDAnimController::OnDisable() {
    // Otherwise the object would still be active itself and come back with its page.
    if (Leave(false)) object.SetActive(false);
}

void HUDAnimController::Apply(float newShare) { object.GetOrAdd<UIPanel>().alpha = newShare; }

// ---- Sliding ----

void Shift::Set(const Object& object, EntryPosition from, const Vector2& distance) {
    // In the order of EntryPosition, whose value is the index.
    constexpr Vector2 ways[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
    const Vector2 before = std::exchange(now, Scale(ways[int(from)], distance));
    // Adds just the difference: from 100 to 60 the area moves by -40, and what others have added
    // stays.
    if (UIArea* const area = object.Get<UIArea>()) area->offset += now - before;
}

/// While this share of its way lies behind it.
static Vector2 ToEdge(const Object& object, float share) {
    const UICamera* const camera = UICamera::Of(object);
    // The whole view at share 0, nothing at 1. The way is eased, so at 0.5 only an eighth of it is
    // left.
    return (camera ? camera->ViewSize() : UICamera::screenSize) * (1 - Eased(Ease::CubicOut, share));
}

void MetroPanelHUD::Describe(Description<MetroPanelHUD>& panel) {
    panel.Base<HUDAnimController>();
    panel.Fields<&MetroPanelHUD::entryPosition>();
}

// The base isn't called, so this one slides without fading.
void MetroPanelHUD::Apply(float share) { shift.Set(object, entryPosition, ToEdge(object, share)); }

void AnimatedPanelHUD::Describe(Description<AnimatedPanelHUD>& panel) {
    panel.Base<HUDAnimController>();
    panel.Fields<&AnimatedPanelHUD::children, &AnimatedPanelHUD::entryPosition>();
}

void AnimatedPanelHUD::Apply(float share) {
    HUDAnimController::Apply(share);
    // Each Shift belongs to the child with the same index and remembers its offset between frames,
    // so the order of the children has to stay.
    shifts.resize(children.size());
    constexpr float lag = 0.1f; // each begins a little later than the one before
    // With 3 children this is 1.3: the last one sets out at share 0.15 and arrives at 0.92, so all
    // are in place at 1.
    const float whole = 1 + lag * float(children.size());
    for (std::size_t i = 0; i < children.size(); ++i)
        if (children[i])
            shifts[i].Set(*children[i], entryPosition, ToEdge(object, Clamp01(share * whole - lag * float(i))));
}

// ---- By a clip ----

void AnimatedActiveHUDController::Describe(Description<AnimatedActiveHUDController>& panel) {
    panel.Base<HUDAnimController>();
    panel.Fields<&AnimatedActiveHUDController::showAnimation>();
}

void AnimatedActiveHUDController::Apply(float share) {
    // Needs an Animation with this clip on the object. At share 0.25 a clip of 2 seconds shows its
    // picture at 0.5.
    Animation::State& clip = (*object.Get<Animation>())[showAnimation];
    clip.isOn = true;
    clip.weight = 1;
    clip.speed = 0; // moved by hand
    clip.time = share * clip.length;
}

// ---- A text at an edge ----

void ActiveText::Describe(Description<ActiveText>& tab) {
    using T = ActiveText;
    tab.Fields<&T::text, &T::arrow, &T::visibleDuration, &T::outPercent, &T::entryPosition>();
    tab.Messages<&T::OnClick>();
}

void ActiveText::SetText(const std::string& newText) {
    text->text = newText;
    left = visibleDuration;
    object.SetActive(!newText.empty());
}

void ActiveText::OnFrame() {
    constexpr float seconds = 0.2f;
    left -= Time::RealDelta();
    // isOut is what the arrow was last turned for, so its tween begins once for each change and
    // not in every frame.
    if (isOut != IsVisible()) {
        isOut = IsVisible();
        if (arrow) UITween::Begin<UITweenRotation>(*arrow, isOut ? 180.0f : 0.0f, seconds);
    }
    share = MoveTowards(share, isOut ? 1 : 0, Time::RealDelta() / seconds);
    Place();
}

void ActiveText::Place() {
    // At 0.6 and share 0, 60% of the size is pushed towards the edge and 40% still looks out.
    shift.Set(object, entryPosition, UIBoxOf(object).Size() * outPercent * (1 - Eased(Ease::CubicOut, share)));
}

// ---- Growing ----

void Anchors::Describe(Description<Anchors>& anchors) { anchors.Fields<&Anchors::min, &Anchors::max>(); }

void TweenAnchorMaxMin::Describe(Description<TweenAnchorMaxMin>& tween) {
    tween.Base<UITween>();
    tween.Fields<&TweenAnchorMaxMin::from, &TweenAnchorMaxMin::to>();
}

void TweenAnchorMaxMin::Apply(float part) {
    UIArea& area = *object.Get<UIArea>();
    // The tween's from and to are its start and end; those of the area are its two corners.
    area.from = Lerp(from.min, to.min, part);
    area.to = Lerp(from.max, to.max, part);
}
