#include "game/ui/widgets/UITextureDynamic.h"

#include "game/core/text/Translations.h"
#include "platform/base/Content.h"

static const Register<UITextureDynamic> registerTexture;

void UITextureDynamic::Describe(Description<UITextureDynamic>& texture) {
    using T = UITextureDynamic;
    texture.Base<Localizer>();
    texture.Fields<&T::file, &T::defaultFile, &T::localize>();
}

UITexture& UITextureDynamic::Texture() const { return object.GetOrAdd<UITexture>(); }

std::string UITextureDynamic::FoundFile() const {
    const std::string name = localize ? ::Text(NameOf(Translations::CurrentLanguage()), '/', file) : file;
    for (const std::string& known : {name, defaultFile})
        if (Content::Has(Content::Kind::Picture, known)) return known;
    return {};
}

void UITextureDynamic::Set() {
    overrideFile = nullptr;
    UITexture& texture = Texture();
    texture.texture = nullptr;
    texture.picture = FoundFile();
    texture.SetEnabled(IsEnabled() && !texture.picture.empty());
}

void UITextureDynamic::SetFile(std::string name) {
    if (name == file && !overrideFile) return;
    file = std::move(name);
    Set();
}

void UITextureDynamic::SetTexture(const TexturePtr& made) {
    overrideFile = made;
    UITexture& texture = Texture();
    if (made) texture.texture = made;
    texture.SetEnabled(IsEnabled());
}

void UITextureDynamic::SetUV(int index, int columns, int rows) {
    const Vector2 tile(1 / float(columns), 1 / float(rows));
    const Vector2 corner(float(index % columns) * tile.x, float(index / columns) * tile.y);
    Texture().part = {corner, corner + tile};
}

void UITextureDynamic::SetVideoSize(int width, int height) {
    Vector3 size = object.LocalScale();
    if (width == 0) return;
    size.y = size.x * float(height) / float(width);
    object.SetLocalScale(size);
}

void UITextureDynamic::SwitchLanguage() {
    if (overrideFile) SetTexture(overrideFile);
    else Set();
}

void UITextureDynamic::OnDisable() {
    if (UITexture* texture = object.Get<UITexture>()) texture->SetEnabled(false);
}
