/*
 * Keeps a list, shared by the class, of the paths that are enabled, and finds their nodes by name.
 * What GetPath returns points into the component itself, so it must not be kept beyond the life of
 * that path.
 */
#include "game/world/paths/PathTrigger.h"

#include "platform/base/Debug.h"

static const Register<PathTrigger> registerPathTrigger;

void PathTrigger::Describe(Description<PathTrigger>& path) {
    path.Fields<&PathTrigger::pathName, &PathTrigger::nodes>();
}

static bool AreSame(std::string_view one, std::string_view other) {
    // Unsigned, because tolower is undefined for negative characters.
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    return std::ranges::equal(one, other, {}, lower, lower);
}

void PathTrigger::OnEnable() {
    const auto isSame = [&](const PathTrigger* other) { return AreSame(other->pathName, pathName); };
    // Asked before it is added, or it would find itself. The path that came first keeps the name.
    if (std::ranges::any_of(paths, isSame)) return Debug::LogError("two paths are called ", pathName);
    paths.push_back(this);
}

const std::vector<Vector3>* PathTrigger::GetPath(std::string_view name) {
    for (const PathTrigger* const path : paths)
        if (AreSame(path->pathName, name)) return &path->nodes;
    Debug::Log("No path with that name exists! Are you sure you wrote it correctly?");
    return nullptr;
}
