#pragma once

#include "platform/render/MeshJoiner.h"
#include "platform/render/MeshRenderer.h"

#include <atomic>

/// Draws a car or a figure as few coarse meshes, where the quality asks for speed: one for all parts that don't move
/// against each other, and one for each part that has moved or was switched. The template key "model" makes it.
class JoinedModel : public Visible {
public:
    /// Takes over the drawing of all meshes below the object.
    void TakeAll();

    void AddTo(DrawList& list) override;

private:
    struct Part {
        Ref<MeshRenderer> renderer;
        Pose rest{}; // relative to the object
        std::vector<Color> colors{};
        std::vector<unsigned> shapes{};  // of the renderer's meshes
        std::vector<MeshPtr> meshes{};   // that show them
        bool isReshaped = false;         // since they were joined
        std::optional<MeshJoiner> own{}; // when it moves
    };
    static void Add(const Part& part, const Pose& pose, MeshJoiner& joiner);
    void Join();
    bool Update(Part& part);
    void FollowShapes();

    std::vector<Part> parts;
    std::optional<MeshJoiner> body;                                                           // of all parts that don't
    std::shared_ptr<std::atomic<bool>> areCoarse = std::make_shared<std::atomic<bool>>(true); // the parts' meshes
    double nextReshaping = 0;
};
