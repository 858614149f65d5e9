#pragma once

#include "platform/render/MeshJoiner.h"
#include "platform/render/Visible.h"

/// Shows all that stands still in a level. Parts of one material that stand near each other become one mesh, which is
/// what makes a city cheap to draw. The template key "model" makes it.
class StillModel : public Visible {
public:
    struct Part {
        std::string name; // of its node in the model
        Model::Part shown;
        Pose pose; // relative to the object, like `scale`
        Vector3 scale = Vector3::One;
    };
    std::vector<Part> parts;

    void Changed() { joined.reset(); } // who changes parts that were drawn calls this; they are joined anew

    void AddTo(DrawList& list) override;

private:
    MeshJoiner Join(bool isSimple) const;

    std::optional<MeshJoiner> joined;
    bool isSimple = false;
};
