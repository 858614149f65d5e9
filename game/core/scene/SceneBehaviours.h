#pragma once

#include "game/core/Splines.h"
#include "platform/scene/Object.h"

// Small components that scenes are put together from.

/// Tells other objects that something touched this one: "OnGameObjectCollision", with this object.
class ForwardOnCollision final : public Component {
public:
    std::vector<Ref<Object>> to;

    static void Describe(Description<ForwardOnCollision>& component);

    void OnContactEnter(const Contact&) override;
};

/// Tells other objects that the player pressed on this one: "OnGameObjectMouseDown", with this object.
class ForwardOnMouseDown final : public Component {
public:
    std::vector<Ref<Object>> to;

    void OnPress(bool isPressed); // comes from the pointer

    static void Describe(Description<ForwardOnMouseDown>& component);
};

/// Holds its object in one place of the world, whatever else moves it.
class FixTranformation final : public Component {
public:
    Vector3 position;
    Quaternion rotation;
    bool fixPosition = false, fixRotation = false;

    static void Describe(Description<FixTranformation>& component);

    void OnFrame() override;
    void OnLateFrame() override;
};

/// Makes further objects from templates, each once.
class CreateOnAwake final : public Component {
public:
    struct prefabRef {
        std::string prefab;      // the template's name
        bool toMainRoot = false; // at the top of the scene, with "_inst_" before its name; else below this object
        Vector3 localPosition;
        Quaternion localRotation;
        Vector3 localScale = Vector3::One;

        Ref<Object> instance;

        static void Describe(Description<prefabRef>& reference);
    };
    std::vector<prefabRef> prefabs;

    /// For those who need the objects before this component is created.
    void Create();

    static void Describe(Description<CreateOnAwake>& component);

    void OnCreate() override;
};

/// Of all objects with this component the first of the run stays, and later ones go.
class DestroyForever final : public Component {
public:
    static inline bool createdBefore = false;

    static void Describe(Description<DestroyForever>&) {}

    void OnStart() override;
};

/// Switches on the first component of its object when the object starts, for one that its template has "enabled": false.
/// By then all that it may look for is there. Objects of other names leave it off.
class EnableComponent final : public Component {
public:
    std::string compName; // the object's

    static void Describe(Description<EnableComponent>& component);

    void OnStart() override;
};

class DestroyAfter final : public Component {
public:
    float sec = 0;

    static void Describe(Description<DestroyAfter>& component);

    void OnStart() override;
};

/// Switches objects on whenever its own is.
class ActivateGameObjects final : public Component {
public:
    std::vector<Ref<Object>> gameObjects;

    static void Describe(Description<ActivateGameObjects>& component);

    void OnEnable() override;
};

/// Switches objects off whenever its own is switched on.
class DeactivateGameObjects final : public Component {
public:
    std::vector<Ref<Object>> gameObjects;

    static void Describe(Description<DeactivateGameObjects>& component);

    void OnEnable() override;
};

class DeactivateByName final : public Component {
public:
    std::string searchName; // or a path

    static void Describe(Description<DeactivateByName>& component);

    void OnEnable() override;
};

/// Switches its object off on some kinds of machine. This one is a desktop.
class HideForPlatform final : public Component {
public:
    enum class Kind { Phone, Desktop };
    std::vector<Kind> platforms;

    static void Describe(Description<HideForPlatform>& component);

    void OnEnable() override;
};

class RotateObject final : public Component {
public:
    float speed = 0.01f; // degrees a second
    Vector3 axes = Vector3::Up;

    static void Describe(Description<RotateObject>& component);

    void OnFrame() override;
};

/// Trembles about its place, round and round on a path that chance has drawn.
class Shake final : public Component {
public:
    Vector3 shakeAmount; // metres to each side
    float shakeTime = 1; // seconds for one round, 0.1 at least

    static void Describe(Description<Shake>& component);

    void OnStart() override;
    void OnFrame() override;

private:
    CatmullRomSplines way;
    Vector3 rest;
    float elapsed = 0;
};
