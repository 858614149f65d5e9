#include "game/garage/looks/DriverLooks.h"

#include "platform/render/MeshRenderer.h"

void PutHelmet(Object& place, const std::string& helmet) {
    while (!place.Children().empty()) place.Children().back()->DestroyNow();
    if (Object* const made = Object::Spawn(helmet, &place)) made->name = helmet;
}

void WearSuit(const Object& figure, const std::string& suit) {
    const TexturePtr picture = FindTexture(suit);
    if (!picture) return;
    for (MeshRenderer* body : figure.GetAllInChildren<MeshRenderer>()) {
        Material* const cloth = body->OwnMaterial("suit");
        if (!cloth) continue;
        cloth->colorMap = picture;
        cloth->color = Color::White;
    }
}
