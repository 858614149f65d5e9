#pragma once

#include "platform/render/Visible.h"

/// Shows all that stands still in a level. Parts of one material that stand near each other become one mesh, which is
/// what makes a city cheap to draw. The template key "model" makes it.
class StillModel : public Visible {
public:
    struct Part {
        Model::Part shown;
        Pose pose; // relative to the object, like `scale`
        Vector3 scale = Vector3::One;
    };
    void Show(std::vector<Part> newParts);

    void AddTo(DrawList& list) override;

private:
    void Join();

    std::vector<Part> parts; // until they are joined, at the first drawing
    struct Joined {
        std::shared_ptr<Mesh> mesh;
        MaterialPtr material;
    };
    std::vector<Joined> joined;
};
