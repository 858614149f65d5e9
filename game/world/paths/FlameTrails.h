#pragma once

#include "platform/render/Visible.h"
#include "platform/scene/Only.h"

/// Free trails of fire: whoever drops points into it draws with flames, which sink as they burn down.
class PlayerPathMeshFlame : public Visible {
public:
    static inline Only<PlayerPathMeshFlame> Instance;

    float width = 0.25f, height = 0.9f; // of a fresh flame, from its line to each upper edge, metres
    float life = 1.2f;                  // seconds that a point burns

    struct FlamePart {
        Vector3 position;
        float life; // seconds left
    };
    using Flame = std::vector<FlamePart>; // a line, the oldest point first
    const std::vector<Flame>& Flames() const { return flames; }

    /// Leads that flame on to this place. The number of flames as index begins a new one.
    void FireItUp(int index, const Vector3& position);

    static void Describe(Description<PlayerPathMeshFlame>& trails);
    void OnCreate() override { Instance = this; }
    void OnStart() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    void AddSegment(LooseBatch& batch, const Flame& flame, std::size_t from) const;

    TexturePtr glow;
    std::vector<Flame> flames;
};
