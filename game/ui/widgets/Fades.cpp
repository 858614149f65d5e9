/*
 * Runs small fades, turns and picture changes, each in a component of its own. FadeOutLabel and
 * FadeOutTexture share showHideGO, which puts an ActiveHUDController on the object and gives it a
 * speed and a direction. The others set colours, rotations or active states themselves, in OnFrame
 * or when a message arrives. FadeOutLabel also writes a preference, which its OnEnable reads to
 * keep a dismissed hint hidden.
 */
#include "game/ui/widgets/Fades.h"

#include "game/core/storage/CheckedPreferences.h"
#include "game/core/text/Translations.h"
#include "platform/render/Camera.h"
#include "platform/scene/Time.h"
#include "platform/ui/UILabel.h"

static const Register<FadeOutLabel> registerLabel;
static const Register<UILabelFade> registerLabelFade;
static const Register<NewsLoading> registerLoading;
static const Register<FadeOutTexture> registerTexture;
static const Register<CycleImages> registerImages;
static const Register<RotateOnSelect> registerRotate;
static const Register<UIGridChangeAlphaOnSelect> registerAlpha;
static const Register<LookAtCamera> registerLook;

void FadeInOutWidgets::showHideGO(Object* guiObject, bool show, float seconds) {
    if (!guiObject) return;
    // Asked before GetOrAdd, after which a controller is always found. Only an active object that
    // gets its controller now is told ComeAtOnce; one that has it already may be halfway through a
    // fade.
    const bool wasThere = guiObject->IsActive() && !guiObject->Get<ActiveHUDController>();
    ActiveHUDController& fade = guiObject->GetOrAdd<ActiveHUDController>();
    if (wasThere) fade.ComeAtOnce();
    // Turns seconds into a rate: 2 seconds give 0.5. The lower limit keeps a duration of 0 from
    // dividing by zero.
    fade.fadeSpeed = 1 / std::max(seconds, 0.001f);
    fade.SetVisible(show);
}

// ---- Hints and pictures ----

void FadeOutLabel::Describe(Description<FadeOutLabel>& label) {
    using L = FadeOutLabel;
    label.Fields<&L::prefKey, &L::target, &L::fadeTime, &L::fadeSpeed, &L::Repeat, &L::fadeOnPress>();
    label.Messages<&L::OnPress, &L::doFade>();
}

void FadeOutLabel::OnEnable() {
    // A stored 1 means that the hint was dismissed; with any other value it is shown.
    isShown = EncryptedPlayerPrefs::GetInt(prefKey) != 1;
    if (target) target->SetActive(isShown);
    if (isShown && Repeat) SendLater("doFade", fadeTime);
}

void FadeOutLabel::doFade() {
    // The press, its release and the delayed message can all lead here. The flag lets only the
    // first one through, so the preference is written and the fade started once for each showing.
    if (!std::exchange(isShown, false)) return;
    CancelLater("doFade");
    EncryptedPlayerPrefs::SetInt(prefKey, 1);
    FadeInOutWidgets::showHideGO(target.Get(), false, fadeSpeed);
}

void UILabelFade::Describe(Description<UILabelFade>& label) {
    label.Fields<&UILabelFade::fadeTime, &UILabelFade::fadeSpeed, &UILabelFade::fadeColor>();
    label.Messages<&UILabelFade::StartFade>();
}

void UILabelFade::StartFade() {
    // Set back before the tween begins, so that a label that has already faded is seen in full
    // again.
    object.Get<UILabel>()->color = Color::White;
    UITween::Begin<UITweenColor>(object, fadeColor, fadeSpeed).delay = fadeTime;
}

void NewsLoading::Describe(Description<NewsLoading>& row) {
    using N = NewsLoading;
    row.Fields<&N::progress, &N::animate, &N::children, &N::colorPreview>();
}

void NewsLoading::OnFrame() {
    // Runs between 0 and 200. The clamp below cuts off the upper half, so the row stays fully lit
    // for half of each round.
    if (animate) progress = std::round(100 * (std::sin(float(Time::RealNow())) + 1));
    progress = std::clamp(progress, 0.0f, 100.0f);
    // lastprogress begins at -1, outside the clamped range, so the first frame always refreshes.
    // Later ones do so only after a change.
    if (std::exchange(lastprogress, progress) != progress) refreshChildern();
}

void NewsLoading::refreshChildern() {
    const float share = 100 / float(children.size());
    for (std::size_t i = 0; i < children.size(); ++i) {
        Color& color = children[i]->color;
        // With four labels a share is 25. At 60 per cent the first two are full, the third gets
        // (60 - 50) / 25 = 0.4 and the fourth stays out.
        color.a = Clamp01((progress - share * float(i)) / share);
        // Later labels overwrite earlier ones, so the last lit one wins. The first counts even at
        // 0, which gives the preview a colour when none is lit.
        if (colorPreview && (color.a > 0 || i == 0)) colorPreview->color = {color.r, color.g, color.b, 1};
    }
}

void FadeOutTexture::Describe(Description<FadeOutTexture>& texture) {
    texture.Fields<&FadeOutTexture::target, &FadeOutTexture::fadeSpeed>();
    texture.Messages<&FadeOutTexture::StartFading>();
}

void FadeOutTexture::StartFading() { FadeInOutWidgets::showHideGO(target ? target.Get() : &object, false, fadeSpeed); }

void CycleImages::Describe(Description<CycleImages>& images) {
    images.Fields<&CycleImages::allImages, &CycleImages::loopImages, &CycleImages::cycleButton>();
    images.Messages<&CycleImages::NextImage>();
}

void CycleImages::NextImage() {
    const int count = int(allImages.size());
    if (count == 0) return;
    // The first step leads from -1 to 0, and the remainder leads from the last image back to the
    // first. loopImages has no part in this; it only decides about the label below.
    imageIndex = std::max(imageIndex + 1, 0) % count;
    for (int i = 0; i < count; ++i)
        if (Object* image = allImages[std::size_t(i)].Get()) image->SetActive(i == imageIndex);
    UILabel* const label = cycleButton ? cycleButton->GetInChildren<UILabel>() : nullptr;
    if (label && !loopImages && imageIndex == count - 1) label->text = Translations::Get("Continue");
}

// ---- Items of a grid ----

void RotateOnSelect::Describe(Description<RotateOnSelect>& item) {
    item.Fields<&RotateOnSelect::target, &RotateOnSelect::speed>();
    item.Messages<&RotateOnSelect::OnSelectItem, &RotateOnSelect::OnUnSelectItem>();
}

// Taken anew at each enabling, so that OnDisable returns to the pose from just before this turn.
void RotateOnSelect::OnEnable() { atRest = target->LocalRotation(); }
void RotateOnSelect::OnFrame() { target->Turn(speed * Time::Delta(), Vector3::Up); }

void RotateOnSelect::OnDisable() {
    if (target) target->SetLocalRotation(atRest);
}

void UIGridChangeAlphaOnSelect::Describe(Description<UIGridChangeAlphaOnSelect>& item) {
    using I = UIGridChangeAlphaOnSelect;
    item.Fields<&I::target, &I::selectedAlpha, &I::unselectedAlpha>();
    item.Messages<&I::OnSelectItem, &I::OnUnSelectItem>();
}

// Changes the alpha at once, without a transition, and leaves the rest of each widget's colour as
// it is.
void UIGridChangeAlphaOnSelect::Fade(float alpha) {
    const Object& faded = target ? *target : object;
    for (UIWidget* widget : faded.GetAllInChildren<UIWidget>()) widget->color.a = alpha;
}

// ---- In the world ----

void LookAtCamera::OnFrame() {
    const Camera* const camera = Camera::Main();
    if (!camera) return;
    const Vector3 way = camera->object.Position() - object.Position();
    // So short a way gives no usable direction to look in.
    if (way.Length() < 0.001f) return;
    // Taking the camera's own up makes the object tilt along with it.
    const Quaternion readable = Quaternion::Look(way, camera->object.Up());
    // At speed 8 and 60 frames a second, each frame covers 8 / 60, about 13 per cent of the
    // remaining turn. The clamp keeps a long frame from turning too far.
    object.SetRotation(Slerp(object.Rotation(), readable, Clamp01(speed * Time::Delta())));
}
