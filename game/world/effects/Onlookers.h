#pragma once

#include "platform/render/MeshRenderer.h"
#include "platform/scene/Time.h"

/// What a crowd does while there is something to cheer about: each group of objects is there from its level on.
class reactionManager : public Component {
public:
    struct Group {
        int level = 1; // 1 to 100
        std::vector<Ref<Object>> objects;

        static void Describe(Description<Group>& group) { group.Fields<&Group::level, &Group::objects>(); }
    };
    std::vector<Group> rectionObjects;

    /// The level's crowds do so for a while, if there are any: a sigh is worth 40, a goal 100.
    static void Cheer(int strength, float seconds);
    void CalmDown() { React(0); }

    static void Describe(Description<reactionManager>& crowd) { crowd.Fields<&reactionManager::rectionObjects>(); }
    void OnStart() override;
    void OnFrame() override;

private:
    void React(int strength);

    int controlValue = 0;
    double until = 0; // game time
};

/// Spectators who jump up and wave while this is on, and sit otherwise.
class Fans : public Component {
public:
    std::vector<Ref<MeshRenderer>> people; // each in a rhythm of its own
    TexturePtr cheering;                   // the same people with their arms up

    static void Describe(Description<Fans>& fans) { fans.Fields<&Fans::people, &Fans::cheering>(); }
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void Wear(const TexturePtr& picture);

    TexturePtr sitting;
};

/// A picture of cards that spectators hold up, one after the other, on the slope of a stand.
class SoccerProgressiveImage : public Visible {
public:
    TexturePtr picture;
    int columns = 38, rows = 12;
    Vector2 card{0.9f, 0.62f}; // metres from one to the next, along the stand and up it
    float pace = 500;          // cards a second

    static void Describe(Description<SoccerProgressiveImage>& image);
    void OnEnable() override { PixelIndex = 0; }
    void OnFrame() override { PixelIndex += pace * Time::Delta(); }
    void AddTo(DrawList& list) override;

private:
    float PixelIndex = 0; // of the next card
};

/// An eye that follows whoever looks at it, a little late.
class MummyEye : public Component {
public:
    float speed = 1.5f; // share of the way a second

    static void Describe(Description<MummyEye>& eye) { eye.Fields<&MummyEye::speed>(); }
    void OnStart() override { pos = object.Position() + object.Forward() * 10; }
    void OnFrame() override;

private:
    Vector3 pos; // that it looks at
};
