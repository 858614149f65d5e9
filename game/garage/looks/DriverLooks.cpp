/*
 * Puts helmets and suits on a figure by name, after the replacement list has had its say. A helmet
 * must come from the one template file, while a suit only needs a picture that can be found.
 */
#include "game/garage/looks/DriverLooks.h"

#include "game/garage/looks/TexturesReplacerList.h"
#include "platform/render/MeshRenderer.h"
#include "platform/scene/TemplateSource.h"

/// Names come from other players, too: they mean nothing but what stands in that file.
bool IsHelmet(std::string_view name) { return FindTemplate(name).file.ends_with("looks/Helmets.json"); }

void PutHelmet(Object& place, const std::string& name) {
    // Cleared before the name is tested, which is why an unknown one leaves the head bare.
    place.DestroyChildren();
    const std::string helmet = TexturesReplacerListData::GetAlternativeTextureName(name);
    if (!IsHelmet(helmet)) return Debug::LogError("there is no helmet \"", helmet, '"');
    Object::Spawn(helmet, &place)->name = helmet;
}

void WearSuit(const Object& figure, const std::string& suit) {
    const TexturePtr picture = FindTexture(TexturesReplacerListData::GetAlternativeTextureName(suit));
    if (!picture) return;
    for (MeshRenderer* body : figure.GetAllInChildren<MeshRenderer>()) {
        Material* const cloth = body->OwnMaterial("suit");
        // Meshes without a "suit" material keep their look.
        if (!cloth) continue;
        cloth->colorMap = picture;
        cloth->color = Color::White;
    }
}
