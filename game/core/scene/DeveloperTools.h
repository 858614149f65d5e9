#pragma once

#include "platform/scene/Component.h"

// For developers who want to see what happens to an object of a scene.

/// Logs each step in the life of its object.
class Debugger final : public Component {
public:
    static void Describe(Description<Debugger>&) {}

    void OnCreate() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void OnLevelWasLoaded(const std::string& scene);
    void Log(std::string_view moment) const;
};

/// A button that fails, to try out the reports of errors.
class CrashApp final : public Component {
public:
    void OnClick();

    static void Describe(Description<CrashApp>& component);
};
