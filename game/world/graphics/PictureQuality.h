#pragma once

#include "platform/scene/Component.h"

/// Decides how much may be spent on the picture of the world. Unless the player has chosen, it is the most that runs
/// smoothly here: this component watches how long frames take. It goes one step down when most are slow, and tries one
/// step up when all have been quick for a while, but not again where it had to come back from.
class PictureQuality : public Component {
public:
    static constexpr std::string_view Steps[] = {"lowest", "low", "medium", "high"}; // see Quality::Named

    static std::string Chosen(); // one of these, or "auto"
    static void Choose(std::string_view step);

    static std::string_view Present(); // the one that is used

    /// Given on the command line, over all that the player chose.
    static inline std::string fixed;

    static void Describe(Description<PictureQuality>&) {}
    void OnFrame() override;

private:
    static void Step(int by);

    int frames = 0, slowFrames = 0;
    int quickFrames = 0; // without a break
    static inline int tooMuch = int(std::size(Steps));
};
