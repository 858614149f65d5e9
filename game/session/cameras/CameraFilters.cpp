#include "game/session/cameras/CameraFilters.h"

#include "game/core/text/Translations.h"
#include "platform/render/Camera.h"

static const Register<EffectsItem> registerEffectsItem;
static const Register<EffectsSwitch> registerEffectsSwitch;
static const Register<DepthSlider> registerDepthSlider;

void EffectsItem::Describe(Description<EffectsItem>& button) {
    button.Fields<&EffectsItem::id>();
    button.Messages<&EffectsItem::OnClick>();
}

void EffectsSwitch::Describe(Description<EffectsSwitch>& button) {
    button.Fields<&EffectsSwitch::id>();
    button.Messages<&EffectsSwitch::OnSwitch>();
}

void DepthSlider::Describe(Description<DepthSlider>& slider) {
    slider.Fields<&DepthSlider::slider, &DepthSlider::metres>();
    slider.Messages<&DepthSlider::DOFChange>();
}

static constexpr float farthestSharp = 30; // metres, at the slider's end

void DepthSlider::Show(float metresAway) {
    EffectsManager::SetFocalLength(metresAway);
    metres->text = Text(std::lround(metresAway), " ", Translations::Get("metres"));
}

void DepthSlider::DOFChange(float share) {
    isChosen = true;
    Show(share * farthestSharp);
}

void DepthSlider::KeepSharp(float metresAway) {
    slider->object.SetActive(EffectsManager::HasDepth());
    metres->object.SetActive(EffectsManager::HasDepth());
    if (isChosen) return;
    slider->value = Clamp01(metresAway / farthestSharp);
    Show(metresAway);
}

static void ShowChosen(const EffectsItem* chosen) {
    for (EffectsItem* const item : Object::FindAll<EffectsItem>()) UIPlate::ShowChosen(item->object, item == chosen);
}

void EffectsItem::OnClick() { ShowChosen(EffectsManager::EnableFilter(id) ? this : nullptr); }

// ---- The filters ----

/// What each of the list does to the picture, by its number.
static PictureLook LookOf(int filter) {
    switch (filter) {
    case EffectsManager::BlackAndWhite: return {.saturation = 0, .contrast = 1.15f};
    case EffectsManager::Sepia: return {.tint = {1.08f, 0.96f, 0.78f}, .saturation = 0.15f, .vignette = 0.3f};
    case EffectsManager::Vivid: return {.saturation = 1.5f, .contrast = 1.12f};
    case EffectsManager::Vignette: return {.vignette = 0.9f};
    case EffectsManager::OldFilm:
        return {.tint = {1.05f, 1, 0.88f}, .saturation = 0.45f, .contrast = 1.1f, .vignette = 0.7f, .grain = 0.4f};
    case EffectsManager::Cold: return {.tint = {0.86f, 0.98f, 1.14f}, .saturation = 0.9f};
    case EffectsManager::Warm: return {.tint = {1.12f, 1, 0.84f}, .saturation = 1.1f};
    default: return {};
    }
}

bool EffectsManager::EnableFilter(int id) {
    Reset();
    lastId = id == lastId || id < 0 || id >= Count ? -1 : id;
    selected = lastId;
    Show();
    return selected >= 0;
}

void EffectsManager::ToggleFilter(Filter filter, bool on) {
    (filter == Focus ? focus : filter == Blur ? blur : depth) = on;
    Show();
}

void EffectsManager::SetFocalLength(float metres) {
    focalLength = metres;
    Show();
}

void EffectsManager::Reset() {
    selected = -1;
    ShowChosen(nullptr);
    Show();
}

void EffectsManager::ResetAll() {
    focus = blur = depth = false;
    Reset();
}

void EffectsManager::Show() {
    Camera* const camera = Camera::Main();
    if (!camera) return;
    camera->look = LookOf(selected);
    camera->look.focus = focus ? 1 : 0;
    camera->look.blur = blur ? 0.5f : 0;
    camera->look.sharpAt = depth ? std::max(focalLength, 0.5f) : 0;
}
