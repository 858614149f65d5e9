/*
 * Finds objects below a root, or among all objects by their path, and switches objects or
 * components by name. The searches call themselves for each child, so an object comes before what
 * lies below it, and a whole branch before the next sibling. A null root gives null or an empty
 * list.
 */
#include "game/core/scene/SceneSearch.h"

#include "platform/base/Words.h"

void EnableChildrenByName(Object& root, bool active, std::string_view name) {
    const std::vector<Object*> children = root.Children(); // switching calls components, which may change the list
    for (Object* child : children) {
        // The search doesn't go on below a match, so an object of the same name further down keeps
        // its state.
        if (child->name == name) child->SetActive(active);
        else EnableChildrenByName(*child, active, name);
    }
}

bool RXUtiles::IsNamed(const Object& object, std::string_view name, bool ignoreCase) {
    return ignoreCase ? Lower(object.name) == Lower(name) : object.name == name;
}

bool RXUtiles::NameContains(const Object& object, std::string_view part, bool ignoreCase) {
    if (ignoreCase) return Lower(object.name).find(Lower(part)) != std::string::npos;
    return object.name.find(part) != std::string::npos;
}

Object* RXUtiles::FindFirst(const Object* root, std::string_view name, bool ignoreCase, const Accepts& accepts) {
    if (!root) return nullptr;
    for (Object* child : root->Children()) {
        if (IsNamed(*child, name, ignoreCase) && accepts(*child)) return child;
        // Passes false whatever the caller chose, so only direct children are compared without
        // case. A branch is finished before the next child: with A/X and a later child X, the X
        // below A is found.
        if (Object* found = FindFirst(child, name, false, accepts)) return found;
    }
    return nullptr;
}

Object* RXUtiles::findChildByName(const Object* root, std::string_view name, bool ignoreCase) {
    return FindFirst(root, name, ignoreCase, [](Object&) { return true; });
}

std::vector<Object*> RXUtiles::findChildsContainsName(const Object* root, std::string_view part, bool ignoreCase) {
    std::vector<Object*> found;
    if (!root) return found;
    for (Object* child : root->Children()) {
        if (NameContains(*child, part, ignoreCase)) found.push_back(child);
        const std::vector<Object*> below = findChildsContainsName(child, part, ignoreCase);
        found.insert(found.end(), below.begin(), below.end());
    }
    return found;
}

Object* RXUtiles::Find(std::string_view fullPathName) {
    if (fullPathName.empty()) return nullptr;
    // "/Panel/Close" becomes "/_inst_Panel/Close", the name that CreateOnAwake gives at the top of
    // the scene. insert() at 1 would throw on an empty path, hence the check above.
    const std::string created = std::string(fullPathName).insert(1, "_inst_");
    if (Object* found = Object::FindAnywhere(created)) return found;
    return Object::FindAnywhere(fullPathName);
}

void RXUtiles::SetEnabled(const std::vector<Component*>& components, bool enabled, std::string_view execlude) {
    for (Component* component : components) {
        // Each name contains the empty text, so without this test an empty `execlude` would leave
        // out every component.
        const bool isExcluded = !execlude.empty() && component && NameContains(component->object, execlude, true);
        if (component && !isExcluded) component->SetEnabled(enabled);
    }
}
