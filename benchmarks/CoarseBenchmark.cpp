#include "benchmarks/Benchmark.h"
#include "platform/base/Content.h"
#include "platform/render/Model.h"
#include "platform/render/Simplify.h"
#include "tests/support/Folders.h"

// Where the processor draws, that is a part of a level's first picture.
static const Benchmark coarse("making the city coarse for simple pictures", [] {
    Content::Open(CONTENT);
    const ModelPtr city = FindModel("levels/city");
    return BestMilliseconds(3, [&] {
        for (const Model::Node& node : city->nodes)
            for (const Model::Part& part : node.parts) Simplify(*part.mesh, 0.05f, part.material->colorMap != nullptr);
    });
});
