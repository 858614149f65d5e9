#include "platform/ui/UITexture.h"

static const Register<UITexture> registerTexture;
static const Register<UISlicedTexture> registerSlicedTexture;

void UITexture::Describe(Description<UITexture>& texture) {
    texture.Base<UIWidget>();
    texture.Fields<&UITexture::picture, &UITexture::corner, &UITexture::repeats, &UITexture::covers>();
}

void UISlicedTexture::Describe(Description<UISlicedTexture>& texture) { texture.Base<UITexture>(); }

const Sprite& UITexture::GetSprite() const { return Sprite::Find(picture); }

Vector2 UITexture::NaturalSize() const {
    if (!texture) return GetSprite().size;
    return texture->Size();
}

bool UITexture::IsMirrored() const { return !texture && GetSprite().turns; }

bool UITexture::Refresh() {
    const auto now = std::tie(picture, texture, part, corner, repeats, covers);
    if (shown == now) return false;
    shown = now;
    return true;
}

/// What is left of a picture when it covers a box of other proportions.
static Rect Cut(const Rect& part, const Vector2& picture, const Vector2& box) {
    const Vector2 size = Scale(part.Size(), picture);
    const float scale = std::max(box.x / size.x, box.y / size.y);
    const Vector2 half = Scale(part.Size(), {box.x / (size.x * scale), box.y / (size.y * scale)}) / 2;
    return {part.Middle() - half, part.Middle() + half};
}

void UITexture::OnFill(Canvas& canvas) const {
    const Vector2 size = Flat(object.LocalScale());
    if (size.x <= 0 || size.y <= 0) return;
    const Sprite* const sprite = texture ? nullptr : &GetSprite();
    const Rect shown = covers ? Cut(part, NaturalSize(), size) : part;
    const float width = 1 / float(std::max(repeats, 1));
    for (int i = 0; i < repeats; ++i)
        canvas.Add(sprite ? *sprite : Sprite::Of(texture), {{float(i) * width, -1}, {float(i + 1) * width, 0}}, shown,
                   {corner / size.x, corner / size.y});
}

void UISlicedTexture::OnFill(Canvas& canvas) const {
    const Vector3& size = object.LocalScale();
    if (size.x > 0 && size.y > 0) canvas.AddSliced(GetSprite(), {{0, -1}, {1, 0}}, {1 / size.x, 1 / size.y});
}
