#pragma once

#include "platform/render/Visible.h"

#include <map>

/// Shows surfaces of some kinds below the ground while a level begins. Else the picture would halt for a moment when the
/// first thing of such a kind appears in the game.
class PreloadShaders : public Visible {
public:
    std::map<std::string, Material> shaders; // by what has such a surface

    static void Describe(Description<PreloadShaders>& preload) { preload.Fields<&PreloadShaders::shaders>(); }
    void OnStart() override;
    void AddTo(DrawList& list) override;

private:
    Mesh rectangle;
    double until = 0; // game time
};
