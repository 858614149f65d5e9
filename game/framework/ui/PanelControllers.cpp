/*
 * Shows and hides panels by fading, by a clip or by sliding. SetVisible() records the wanted state
 * and calls VisibilityChanged(), which switches the object on where needed and starts the
 * movement; OnFrame() or a routine carries it on, and the object is switched off only once it has
 * left. A group drives several panels through the same SetVisible(). The tab and the two effects
 * at the end stand apart and keep their own state.
 */
#include "game/framework/ui/PanelControllers.h"

#include "game/framework/ui/Tweeners.h"
#include "platform/animation/Animation.h"
#include "platform/ui/UICamera.h"

namespace framework {

static const Register<HUDAnimController> registerController;
static const Register<ActiveHUDController> registerActive;
static const Register<AnimatedActiveHUDController> registerAnimated;
static const Register<AnimatedPanelHUD> registerPanel;
static const Register<MetroPanelHUD> registerMetro;
static const Register<HUDControllerGroup> registerGroup;
static const Register<ActiveText> registerText;
static const Register<PanelFadeEffect> registerFade;
static const Register<PanelAlphaEffect> registerAlpha;

// ---- All of them ----

void HUDAnimController::Describe(Description<HUDAnimController>& controller) {
    using C = HUDAnimController;
    controller.Fields<&C::fadeSpeed, &C::hideHandler, &C::isModal>();
}

void HUDAnimController::SetVisible(bool show) {
    // Asking again for what is already so does nothing, except that a panel counted as visible
    // whose object was switched off elsewhere is shown again.
    if (visible == show && (!show || object.IsActiveItself())) return;
    if (!show && hideHandler && hideHandler->visible) {
        // Only the panel in front is hidden by this call, and this one stays visible. The
        // reference is emptied first, so the next call hides this panel itself.
        std::exchange(hideHandler, {})->SetVisible(false);
        return;
    }
    visible = show;
    VisibilityChanged();
    // A modal panel is entered once and stays listed while hidden; ModalOnScreen() asks for its
    // state.
    if (isModal && std::ranges::find(currentModals, this, &Ref<HUDAnimController>::Get) == currentModals.end())
        currentModals.emplace_back(this);
}

bool HUDAnimController::ModalOnScreen() {
    // References to destroyed panels go first, because the next line follows them without a check.
    std::erase_if(currentModals, [](const auto& modal) { return !modal; });
    return std::ranges::any_of(currentModals, [](const auto& modal) { return modal->visible; });
}

// The pointer leads into the component, so writing through it changes the alpha directly. A
// UIPanel goes before a widget, and null means that there is neither.
static float* AlphaOf(const Object& object) {
    if (UIPanel* panel = object.Get<UIPanel>()) return &panel->alpha;
    UIWidget* const widget = object.Get<UIWidget>();
    return widget ? &widget->color.a : nullptr;
}

float HUDAnimController::Alpha() const {
    const float* const alpha = AlphaOf(object);
    return alpha ? *alpha : 0;
}

void HUDAnimController::SetAlpha(float alpha) {
    if (float* const known = AlphaOf(object)) *known = Clamp01(alpha);
}

float HUDAnimController::RealStep() {
    const double now = Time::RealNow(), before = std::exchange(lastRealTime, now);
    // 0 stands for no earlier step. Without this case the first step would be as long as the
    // clock's whole reading, and a fade would be over at once.
    return before == 0 ? 0 : float(now - before);
}

void HUDAnimController::OnFrame() {
    const float change = RealStep() * fadeSpeed;
    // At a fadeSpeed of 2 a full fade takes half a second. SetAlpha() holds the result between 0
    // and 1, so this can run on after the end.
    SetAlpha(Alpha() + (visible ? change : -change));
}

// ---- Fading ----

void ActiveHUDController::VisibilityChanged() {
    // The base restarts the clock. Otherwise the first step would include the time that the object
    // spent switched off.
    HUDAnimController::VisibilityChanged();
    // Switching on leads to OnEnable(), which sets the alpha to 0, so the panel fades in from
    // nothing.
    if (IsVisible()) object.SetActive(true);
}

void ActiveHUDController::OnFrame() {
    HUDAnimController::OnFrame();
    // An object with neither panel nor widget reports 0 and is switched off in the first frame
    // after hiding.
    if (!IsVisible() && Alpha() <= 0) object.SetActive(false);
}

// ---- By a clip ----

void AnimatedActiveHUDController::Describe(Description<AnimatedActiveHUDController>& controller) {
    controller.Base<HUDAnimController>();
    controller.Fields<&AnimatedActiveHUDController::showAnimation>();
}

void AnimatedActiveHUDController::OnEnable() {
    // SetVisible() sets its flag before the object is switched on, so this only concerns objects
    // enabled by other means while hidden.
    if (!IsVisible()) SetAlpha(0);
}

void AnimatedActiveHUDController::VisibilityChanged() {
    HUDAnimController::VisibilityChanged();
    if (IsVisible()) object.SetActive(true);
    Animation* const animation = object.Get<Animation>();
    if (!animation) return;
    animation->Stop();
    Animation::State& clip = (*animation)[showAnimation];
    clip.isOn = true;
    clip.weight = 1;
    clip.speed = 0; // moved by hand
    // Showing starts at the beginning of the clip and hiding at its end, even when the other
    // movement was broken off halfway.
    clip.time = IsVisible() ? 0 : clip.length;
    isMoving = true;
}

void AnimatedActiveHUDController::OnFrame() {
    if (!isMoving) return;
    // isMoving is set only after an Animation was found, which is why it is used unchecked here.
    // The component must not be removed during the movement.
    Animation::State& clip = (*object.Get<Animation>())[showAnimation];
    const float change = RealStep() * fadeSpeed;
    clip.time = std::clamp(clip.time + (IsVisible() ? change : -change), 0.0f, clip.length);
    if (IsVisible()) isMoving = clip.time < clip.length;
    else if (clip.time <= 0) object.SetActive(false);
}

// ---- Sliding ----

void Slide::Describe(Description<Slide>& slide) {
    using S = Slide;
    slide.Fields<&S::entryPosition, &S::animStepDuration, &S::entryMethod, &S::exitMethod>();
}

// For a size of 800 by 600, Up gives (0, 600) and Left gives (-800, 0).
Vector2 Slide::Outside(const Vector2& size) const {
    switch (entryPosition) {
    case Edge::Up: return {0, size.y};
    case Edge::Right: return {size.x, 0};
    case Edge::Down: return {0, -size.y};
    default: return {-size.x, 0};
    }
}

static UITween& Move(Object& object, const Vector2& to, float seconds) {
    return UITween::Begin<UITweenPosition>(object, Vector3(to.x, to.y, 0), seconds);
}

void Slide::Enter(Object& object, const Vector2& outside) const {
    // A movement of 0 seconds puts the object outside first, so that the second one starts from
    // there.
    Move(object, outside, 0);
    Move(object, {}, animStepDuration).ease = entryMethod;
}

void Slide::Leave(Object& object, const Vector2& outside) const {
    Move(object, outside, animStepDuration).ease = exitMethod;
}

void SlidingHUD::Describe(Description<SlidingHUD>& panel) {
    panel.Base<HUDAnimController>();
    panel.Fields<&SlidingHUD::slide>();
}

Vector2 SlidingHUD::Outside() const {
    const UICamera* const camera = UICamera::Of(object);
    return slide.Outside(camera ? camera->ViewSize() : UICamera::screenSize);
}

void SlidingHUD::VisibilityChanged() {
    // A Hide() still waiting would otherwise switch the object off after it was shown again.
    StopAllRoutines();
    if (IsVisible()) object.SetActive(true);
    // Below an inactive parent no routine is started: a shown panel is just switched on, and a
    // hidden one is switched off directly.
    if (object.IsActive()) StartRoutine(IsVisible() ? Show() : Hide());
    else if (!IsVisible()) object.SetActive(false); // nobody sees it leave
}

void AnimatedPanelHUD::Describe(Description<AnimatedPanelHUD>& panel) {
    panel.Base<SlidingHUD>();
    panel.Fields<&AnimatedPanelHUD::children>();
}

void AnimatedPanelHUD::OnCreate() {
    if (children.empty()) children.assign(object.Children().begin(), object.Children().end());
}

void AnimatedPanelHUD::AddChild(Object& child) {
    slide.Enter(child, Outside());
    children.emplace_back(&child);
}

void AnimatedPanelHUD::HideChildren() {
    for (const Ref<Object>& child : children)
        if (child) Move(*child, Outside(), 0);
}

Routine AnimatedPanelHUD::Show() {
    BeforeShow.Raise();
    // Without this, children would stand in their places until their turn came to slide in.
    HideChildren();
    // The size is read anew in each round and no iterator is held, since AddChild() can move the
    // vector's storage during the wait.
    for (std::size_t i = 0; i < children.size(); ++i) { // some may be added meanwhile
        if (children[i]) slide.Enter(*children[i], Outside());
        co_await RealSeconds(slide.animStepDuration * 0.1f);
    }
    // With 0.2 seconds and three children the waits are 3 * 0.02 + 0.16 = 0.22 seconds. Destroyed
    // children are passed over but still take their share.
    co_await RealSeconds(slide.animStepDuration * 0.8f);
    AfterShow.Raise();
}

Routine AnimatedPanelHUD::Hide() {
    for (std::size_t i = 0; i < children.size(); ++i) {
        if (children[i]) slide.Leave(*children[i], Outside());
        co_await RealSeconds(slide.animStepDuration * 0.1f);
    }
    co_await RealSeconds(slide.animStepDuration * 0.8f);
    object.SetActive(false);
}

void MetroPanelHUD::Describe(Description<MetroPanelHUD>& panel) {
    panel.Base<SlidingHUD>();
    panel.Fields<&MetroPanelHUD::reverseExit>();
}

Routine MetroPanelHUD::Show() {
    // The object itself moves here, so its children keep their places within it.
    slide.Enter(object, Beyond());
    co_return;
}

Routine MetroPanelHUD::Hide() {
    slide.Leave(object, Beyond());
    co_await RealSeconds(slide.animStepDuration);
    object.SetActive(false);
}

// ---- One at a time ----

void HUDControllerGroup::IndexChanged() {
    const auto panels = Choices();
    // An index of -1, or one past the last panel, hides them all.
    for (std::size_t i = 0; i < panels.size(); ++i) panels[i]->SetVisible(int(i) == index);
}

void HUDControllerGroup::OnFrame() {
    if (object.Children().size() != childCount) StretchChildren();
}

void HUDControllerGroup::StretchChildren() {
    childCount = object.Children().size();
    for (const HUDAnimController* panel : Choices())
        if (UIArea* area = panel->object.Get<UIArea>()) {
            // Together with the next line this spans the whole parent: the edges lie at 0 and 1,
            // and nothing is added to them.
            area->from = area->size = area->offset = {};
            area->to = {1, 1};
        }
}

// ---- A tab with a text ----

void ActiveText::Describe(Description<ActiveText>& tab) {
    using T = ActiveText;
    tab.Fields<&T::text, &T::arrowTrans, &T::visibleDuration, &T::outPercent, &T::slide>();
    tab.Messages<&T::OnClick>();
}

void ActiveText::SetVisible(bool show) {
    // This comes before the early return, so showing a tab that is already out gives it its full
    // time again.
    if (show) visibleTimer = 0;
    if (visible == show) return;
    visible = show;
    // With the edge Up, a tab 200 high and 0.6 to hide, it moves by 120, and 80 still look out.
    const Vector2 outside = slide.Outside(UIBoxOf(object).Size()) * outPercent;
    if (visible) slide.Enter(object, outside);
    else slide.Leave(object, outside);
    if (arrowTrans)
        TweenPlace(*arrowTrans, {.rotation = Quaternion::Euler({0, 0, visible ? 180.0f : 0.0f})},
                   slide.animStepDuration);
}

void ActiveText::SetText(const std::string& newText) {
    if (text->text == newText) return;
    text->text = newText;
    SetVisible(true);
    ShowUnlessEmpty();
}

// Only the alpha changes. The object stays active, so its OnFrame() goes on.
void ActiveText::ShowUnlessEmpty() { object.GetOrAdd<UIPanel>().alpha = text && !text->text.empty() ? 1 : 0; }

void ActiveText::OnEnable() { ShowUnlessEmpty(); }

void ActiveText::OnFrame() {
    if (visible && (visibleTimer += Time::RealDelta()) > visibleDuration) SetVisible(false);
}

// ---- Effects for panels of all kinds ----

void PanelFadeEffect::SetShown(bool show) {
    const bool isThere = object.IsActiveItself();
    // Showing again during a fade-out gets through, and the fade then starts from 0. Hiding twice
    // doesn't restart anything.
    if (show ? isThere && isShown : !isThere || !isShown) return;
    isShown = show;
    // The alpha is set before the object is switched on, so that it doesn't flash up at full
    // strength.
    if (show) object.GetOrAdd<UIPanel>().alpha = 0;
    object.SetActive(true); // also to fade out
}

void PanelFadeEffect::OnFrame() {
    float& alpha = object.GetOrAdd<UIPanel>().alpha;
    // At a Duration of 0.5 the alpha changes by 2 a second. This uses game time, so the fade
    // stands still during a pause.
    alpha = Clamp01(alpha + (isShown ? 1 : -1) * Time::Delta() / Duration);
    if (!isShown && alpha <= 0) object.SetActive(false);
}

void PanelAlphaEffect::SetShown(bool show) {
    if (isShown == show) return;
    isShown = show;
    // Hiding is only noted here; fading out and switching off are left to the caller.
    if (!show) return;
    SetAlpha(0);
    object.SetActive(true);
}

} // namespace framework
