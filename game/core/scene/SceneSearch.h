#pragma once

#include "platform/scene/Object.h"

/// Switches every object of that name below a root on or off. What lies below such an object is left as it is.
void EnableChildrenByName(Object& root, bool active, std::string_view name);

/// Searches below an object, depth first. `ignoreCase` is for the capital letters of A to Z.
class RXUtiles {
public:
    /// Null when there is none. Only the root's own children may differ in case; further down names are exact.
    static Object* findChildByName(const Object* root, std::string_view name, bool ignoreCase = false);

    /// The same for a component: an object of that name without one is passed over.
    template <class T>
    static T* findChildByName(const Object* root, std::string_view name, bool ignoreCase = false);

    static std::vector<Object*> findChildsContainsName(const Object* root, std::string_view part,
                                                       bool ignoreCase = false);
    template <class T>
    static std::vector<T*> findChildsContainsName(const Object* root, std::string_view part, bool ignoreCase = false);
    template <class T>
    static std::vector<T*> findChildsByName(const Object* root, std::string_view name, bool ignoreCase = false);

    /// Among all objects, switched-off ones, too: "/Panel/Close". One that CreateOnAwake put at the top of the scene
    /// goes first.
    static Object* Find(std::string_view fullPathName);

    /// Switches components, except those on objects whose name contains `execlude` in any case.
    static void SetEnabled(const std::vector<Component*>& components, bool enabled, std::string_view execlude = "");

private:
    using Accepts = std::function<bool(Object&)>;
    static Object* FindFirst(const Object* root, std::string_view name, bool ignoreCase, const Accepts& accepts);
    static bool IsNamed(const Object& object, std::string_view name, bool ignoreCase);
    static bool NameContains(const Object& object, std::string_view part, bool ignoreCase);

    template <class T, class Test>
    static std::vector<T*> ComponentsBelow(const Object* root, const Test& test);
};

// ---- Templates ----

template <class T>
T* RXUtiles::findChildByName(const Object* root, std::string_view name, bool ignoreCase) {
    Object* found = FindFirst(root, name, ignoreCase, [](const Object& object) { return object.Get<T>() != nullptr; });
    return found ? found->Get<T>() : nullptr;
}

template <class T, class Test>
std::vector<T*> RXUtiles::ComponentsBelow(const Object* root, const Test& test) {
    std::vector<T*> found;
    for (const Object* object : findChildsContainsName(root, ""))
        if (T* component = test(*object) ? object->Get<T>() : nullptr) found.push_back(component);
    return found;
}

template <class T>
std::vector<T*> RXUtiles::findChildsContainsName(const Object* root, std::string_view part, bool ignoreCase) {
    return ComponentsBelow<T>(root, [&](const Object& object) { return NameContains(object, part, ignoreCase); });
}

template <class T>
std::vector<T*> RXUtiles::findChildsByName(const Object* root, std::string_view name, bool ignoreCase) {
    return ComponentsBelow<T>(root, [&](const Object& object) { return IsNamed(object, name, ignoreCase); });
}
