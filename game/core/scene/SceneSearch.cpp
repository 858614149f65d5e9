#include "game/core/scene/SceneSearch.h"

void EnableChildrenByName(Object& root, bool active, std::string_view name) {
    const std::vector<Object*> children = root.Children(); // switching calls components, which may change the list
    for (Object* child : children) {
        if (child->name == name) child->SetActive(active);
        else EnableChildrenByName(*child, active, name);
    }
}
