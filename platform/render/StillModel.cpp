#include "platform/render/StillModel.h"

static const Register<StillModel> registerStillModel;

MeshJoiner StillModel::Join(bool simple) const {
    const float square = simple ? 90 : 60; // metres
    MeshJoiner joiner(simple ? MeshJoiner::Detail::Level : MeshJoiner::Detail::Full);
    for (const Part& part : parts) {
        const Vector3 middle =
            part.pose.position + part.pose.rotation * Scale(part.shown.mesh->bounds.Middle(), part.scale);
        joiner.Add(part.shown, Color::White, part.pose, part.scale,
                   {int(std::floor(middle.x / square)), int(std::floor(middle.z / square))});
    }
    joiner.Finish();
    for (const Part& part : parts) part.shown.mesh->coarse.clear(); // nobody else draws them
    return joiner;
}

void StillModel::AddTo(DrawList& list) {
    if (!joined || isSimple != list.isSimple) {
        isSimple = list.isSimple;
        joined = Join(isSimple);
    }
    joined->AddTo(list,
                  {.pose = object.WorldPose(), .scale = object.WorldScale(), .layer = object.layer, .isStill = true});
}
