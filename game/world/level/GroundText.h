#pragma once

#include "platform/render/Visible.h"

/// Words painted on the ground round its object, whatever shape the ground has. They read along the object's x axis.
class DecalLabelDynamic : public Visible {
public:
    std::string text;
    std::string role = "head"; // the skin's name for its font
    float scale = 1.5f;        // metres, of the letters
    float width = 13;          // metres; longer texts are made smaller
    float stretch = 1;         // how much longer letters are than on paper, for who sees them from low above the ground
    float depth = 3;           // metres above and below the object where it looks for ground
    Color color{1, 1, 1, 0.8f};

    static void Describe(Description<DecalLabelDynamic>& label);
    void AddTo(DrawList& list) override;

private:
    void Paint();

    LooseBatch words;
    std::string painted;
    float paintedScale = 0;
    Pose paintedAt;
};

/// Writes the player's name before the place where he starts.
class NameBeforeStart : public Component {
public:
    Ref<DecalLabelDynamic> label;
    float distance = 20; // metres

    static void Describe(Description<NameBeforeStart>& name);
    void OnFrame() override;
};
