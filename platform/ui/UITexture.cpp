#include "platform/ui/UITexture.h"

static const Register<UITexture> registerTexture;
static const Register<UISlicedTexture> registerSlicedTexture;

void UITexture::Describe(Description<UITexture>& texture) {
    texture.Base<UIWidget>();
    texture.Fields<&UITexture::picture>();
}

void UISlicedTexture::Describe(Description<UISlicedTexture>& texture) { texture.Base<UITexture>(); }

const Sprite& UITexture::GetSprite() const { return picture.empty() ? Sprite::Plain() : Sprite::Find(picture); }

Vector2 UITexture::NaturalSize() const {
    if (!texture) return GetSprite().size;
    return texture->Size();
}

bool UITexture::IsMirrored() const { return !texture && GetSprite().turns; }

bool UITexture::Refresh() {
    if (shownPicture == picture && shownTexture == texture && shownPart == part) return false;
    shownPicture = picture;
    shownTexture = texture;
    shownPart = part;
    return true;
}

void UITexture::OnFill(Canvas& canvas) const {
    if (texture) canvas.Add(texture, {{0, -1}, {1, 0}}, part);
    else canvas.Add(GetSprite(), {{0, -1}, {1, 0}});
}

void UISlicedTexture::OnFill(Canvas& canvas) const {
    const Vector3& size = object.LocalScale();
    if (size.x > 0 && size.y > 0) canvas.AddSliced(GetSprite(), {{0, -1}, {1, 0}}, {1 / size.x, 1 / size.y});
}
