/*
 * Four components that answer SwitchLanguage, each for another kind of content: text on a label,
 * whole objects, a UI picture and a material's picture. Three only apply what is set on them.
 * UITextLocalizer also compares its label in each late frame with what it showed last, to notice
 * text that other code has written.
 */
#include "game/core/text/Localizers.h"

#include "game/core/text/Localization.h"
#include "platform/render/MeshRenderer.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

static const Register<UITextLocalizer> registerText;
static const Register<ObjectLocalizer> registerObjects;
static const Register<UIImageLocalizer> registerImage;
static const Register<TextureLocalizer> registerTexture;

// ---- Texts ----

void UITextLocalizer::SetKey(std::string text) {
    // `key` keeps the original words, while `shown` has what the label got, so that a later
    // difference means somebody else wrote there.
    key = std::move(text);
    object.Get<UILabel>()->text = shown = Localization::GetString(key);
}

/// Somebody may have written something new while it wasn't seen.
void UITextLocalizer::SwitchLanguage() {
    const std::string& written = object.Get<UILabel>()->text;
    // An unchanged label holds a translation, which can't be looked up again, so the original in
    // `key` is used. At first both members are empty, and whatever stands on the label counts as
    // new.
    SetKey(written == shown ? key : written);
}

void UITextLocalizer::OnLateFrame() {
    if (const std::string& written = object.Get<UILabel>()->text; written != shown) SetKey(written);
}

// ---- Objects and pictures ----

void ObjectLocalizer::ObjectLocalization::Describe(Description<ObjectLocalization>& entry) {
    entry.Fields<&ObjectLocalization::obj, &ObjectLocalization::language>();
}

void ObjectLocalizer::Describe(Description<ObjectLocalizer>& localizer) {
    localizer.Base<Localizer>();
    localizer.Fields<&ObjectLocalizer::list>();
}

void ObjectLocalizer::SwitchLanguage() {
    // Sets each object either way; one that is listed twice ends up as its last entry says.
    for (const ObjectLocalization& entry : list)
        if (entry.obj) entry.obj->SetActive(entry.language == Translations::CurrentLanguage());
}

void UIImageLocalizer::Describe(Description<UIImageLocalizer>& localizer) {
    localizer.Base<Localizer>();
    localizer.Fields<&UIImageLocalizer::key>();
}

void UIImageLocalizer::SwitchLanguage() { object.GetOrAdd<UITexture>().picture = Translations::Get(key.key); }

void TextureLocalizer::Describe(Description<TextureLocalizer>& localizer) {
    localizer.Base<Localizer>();
    localizer.Fields<&TextureLocalizer::textureName, &TextureLocalizer::material>();
}

void TextureLocalizer::SwitchLanguage() {
    MeshRenderer* const renderer = object.Get<MeshRenderer>();
    Material* const worn = renderer ? renderer->OwnMaterial(material) : nullptr;
    // The folder has the language's name, not its code, so languages that share a name share their
    // pictures.
    const std::string_view folder = ToLanguageString(Translations::CurrentLanguage());
    if (worn) worn->colorMap = worn->glowMap = FindTexture(Text("textures/", folder, '/', textureName));
}
