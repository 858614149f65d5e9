/*
 * Applies the language of Localization to labels, objects, pictures, textures and directions. Each
 * Localizer does so once when enabled and again on OnPreLanguageChanged, through Follow, which
 * sets the reading direction and then calls the Localize of its class. That event comes before the
 * current language changes, so Localize has to work with its argument. LanguageSelector closes the
 * circle: its tabs set the language, and it moves them when the language changes elsewhere.
 */
#include "game/framework/text/Localizers.h"

#include "game/core/text/TextTools.h"
#include "game/core/text/Translations.h"
#include "platform/render/MeshRenderer.h"

namespace framework {

static const Register<UITextLocalizer> registerText;
static const Register<ObjectLocalizer> registerObjects;
static const Register<UIImageLocalizer> registerImage;
static const Register<TextureLocalizer> registerTexture;
static const Register<UIAlignLocalizer> registerAlign;
static const Register<LanguageSelector> registerSelector;

void Localizer::OnEnable() {
    ++enabledCount;
    Localization::OnPreLanguageChanged.Listen(*this, &Localizer::Follow);
    Follow(Localization::CurrentLanguage());
}

// When the last one is disabled, the direction goes back to that of Translations, the game's own
// language.
void Localizer::OnDisable() {
    Localization::OnPreLanguageChanged.StopListening(*this);
    if (--enabledCount == 0) UIArea::rightToLeft = Translations::CurrentLanguage() == LanguageCode::AR;
}

void Localizer::Follow(LanguageCode language) {
    UIArea::rightToLeft = IsRightToLeft(language);
    Localize(language);
}

// ---- Texts ----

void UITextLocalizer::OnEnable() {
    const UILabel* const label = object.Get<UILabel>();
    if (key.empty() && label && UTILES::IsLocalizable(label->text)) key = label->text;
    Localizer::OnEnable();
}

void UITextLocalizer::Localize(LanguageCode language) {
    UILabel* const label = object.Get<UILabel>();
    if (!label || key.empty()) return;
    // Remembering what was written lets OnFrame tell this text from one that other code puts into
    // the label.
    localizedStr = Localization::GetString(key, object.Path(), language);
    label->text = localizedStr;
}

void UITextLocalizer::SetKey(const std::string& newKey) {
    if (newKey == key || !UTILES::IsLocalizable(newKey)) return;
    key = newKey;
    Localize(Localization::CurrentLanguage());
}

// A text that differs from the last translation was written by other code and is taken as the new
// key. If it equals the present key, SetKey would ignore it, so it is translated directly. A text
// that isn't localizable stays as it was written.
void UITextLocalizer::OnFrame() {
    const UILabel* const label = object.Get<UILabel>();
    if (!label || label->text == localizedStr) return;
    if (label->text == key) Localize(Localization::CurrentLanguage());
    else SetKey(std::string(label->text));
}

// ---- Objects and pictures ----

void ObjectLocalizer::ObjectLocalization::Describe(Description<ObjectLocalization>& entry) {
    entry.Fields<&ObjectLocalization::obj, &ObjectLocalization::language>();
}

// If an object is listed twice, its last entry decides.
void ObjectLocalizer::Localize(LanguageCode language) {
    for (const ObjectLocalization& entry : list)
        if (entry.obj) entry.obj->SetActive(entry.language == language);
}

// A key that isn't in the table yet comes back unchanged and so serves as the picture's name
// itself.
void UIImageLocalizer::Localize(LanguageCode language) {
    if (UITexture* image = object.Get<UITexture>())
        image->picture = Localization::GetString(key, object.Path(), language);
}

void TextureLocalizer::Describe(Description<TextureLocalizer>& localizer) {
    localizer.Fields<&TextureLocalizer::textureName, &TextureLocalizer::material>();
}

void TextureLocalizer::Localize(LanguageCode language) {
    MeshRenderer* const renderer = object.Get<MeshRenderer>();
    Material* const worn = renderer ? renderer->OwnMaterial(material) : nullptr;
    if (worn)
        worn->colorMap = worn->glowMap = FindTexture(Text("textures/", ToLanguageString(language), '/', textureName));
}

void UIAlignLocalizer::RotateLocalizer::Describe(Description<RotateLocalizer>& entry) {
    entry.Fields<&RotateLocalizer::rect, &RotateLocalizer::leftToRight, &RotateLocalizer::rightToRight>();
}

void UIAlignLocalizer::Describe(Description<UIAlignLocalizer>& localizer) {
    localizer.Fields<&UIAlignLocalizer::images, &UIAlignLocalizer::rotateLocalizers>();
}

void UIAlignLocalizer::Localize(LanguageCode language) {
    if (std::exchange(isTurned, IsRightToLeft(language)) == isTurned) return;
    // Swapping the x edges mirrors whatever was there before, and a second swap restores it. The
    // rotations below are absolute values instead.
    for (const Ref<UITexture>& image : images)
        if (image) std::swap(image->part.low.x, image->part.high.x);
    for (const RotateLocalizer& entry : rotateLocalizers)
        if (entry.rect) entry.rect->SetLocalRotation(isTurned ? entry.rightToRight : entry.leftToRight);
}

// ---- Choosing ----

void LanguageSelector::Describe(Description<LanguageSelector>& selector) {
    selector.Fields<&LanguageSelector::languageSelector>();
}

// The tabs are set to the current language before Choose listens, so this first selection isn't
// taken for a choice by the player. The group has to be assigned by then.
void LanguageSelector::OnEnable() {
    Localization::OnPreLanguageChanged.Listen(*this, &LanguageSelector::Follow);
    languageSelector->StartIndex = Localization::CurrentLanguageIndex();
    languageSelector->SetIndex(languageSelector->StartIndex);
    languageSelector->onIndexChanged.Listen(*this, &LanguageSelector::Choose);
}

void LanguageSelector::OnDisable() {
    Localization::OnPreLanguageChanged.StopListening(*this);
    // The group may already be gone at this point, so it is checked first.
    if (languageSelector) languageSelector->onIndexChanged.StopListening(*this);
}

void LanguageSelector::Follow(LanguageCode language) {
    const auto& languages = Localization::Languages();
    languageSelector->SetIndex(int(std::ranges::find(languages, language) - languages.begin()));
}

} // namespace framework
