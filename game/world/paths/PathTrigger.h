#pragma once

#include "platform/scene/Object.h"

/// A way with a name, for everybody who goes there.
class PathTrigger : public Component {
public:
    std::string pathName;       // whether letters are large or small doesn't matter
    std::vector<Vector3> nodes; // in the world

    /// Null when no way is called so.
    static const std::vector<Vector3>* GetPath(std::string_view name);

    static void Describe(Description<PathTrigger>& path);
    void OnEnable() override;
    void OnDisable() override { std::erase(paths, this); }

private:
    static inline std::vector<const PathTrigger*> paths;
};
