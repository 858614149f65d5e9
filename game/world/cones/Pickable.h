#pragma once

#include "game/world/breaking/Restock.h"

class Animation;
class ShatterScreen;

/// Something that a car takes by driving into it: the cone of a trial, a snowman.
class pickableObject : public Breakable {
public:
    std::string itemName;             // a kind of the level's ItemsDesc; empty for one at random
    Vector3 rotateSpeed;              // degrees per second about its own axes
    Ref<ShatterScreen> shatterEffect; // a shell around it, which breaks first

    /// Who can't see it can't take it.
    bool IsVisible() const { return visible; }
    void SetVisible(bool visible);

    /// Whether it is taken with a feast of its own: not when the shell around it breaks.
    bool IsBare() const;

    static void Describe(Description<pickableObject>& item);
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnContactEnter(const Contact& contact) override;
    void Break() override; // a snowman
    void Vanish() override { object.Parent()->DestroyNow(); } // with his hat

private:
    std::vector<Ref<Animation>> anims; // go as fast as a replay
    bool visible = true;
    double takenAt = -1; // game time
};
