#pragma once

#include "game/cars/ai/MachineLearning.h"

class UILabel;

/// Where a developer chooses how the trainer works, and then sees how far it is.
class TrainerPage : public Component {
public:
    Ref<MachineLearning> trainer;
    Ref<RacingLine> line; // the level's own, for a track file that doesn't exist yet
    Ref<Object> choices;  // hidden once it works
    Ref<UILabel> progress;

    void StartTrial();

    static void Describe(Description<TrainerPage>& page);
    void OnStart() override;
    void OnFrame() override;

private:
    std::string& TextIn(const char* row) const;
    bool& SwitchIn(const char* row) const;
};
