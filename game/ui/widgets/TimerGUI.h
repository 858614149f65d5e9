#pragma once

#include "platform/scene/Event.h"
#include "platform/ui/UIGauges.h"
#include "platform/ui/UILabel.h"

/// Counts game time down to nothing. The last fifth is coloured.
class TimerGUI final : public Component {
public:
    double duration = 30;                    // seconds
    Ref<UILabel> minutesLabel, secondsLabel; // two digits each; any part may be missing
    Ref<UIBar> progressImage;
    Color startColor, endColor{1, 0, 0};
    Event<> OnTimeFinished;

    void ResumeTimer(double passed); // goes on from there

    static void Describe(Description<TimerGUI>& timer);
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override { timerEnabled = false; }

private:
    void Show();

    double time = 0; // seconds that have passed
    bool timerEnabled = false;
};
