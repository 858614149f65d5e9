/*
 * Runs a countdown as a routine, with a text and a sound for each step, and then destroys its own
 * object.
 */
#include "game/world/race/RaceTimer.h"

#include "game/core/text/Translations.h"
#include "platform/ui/WorldText.h"

static const Register<RaceTimer> registerRaceTimer;

void RaceTimer::Describe(Description<RaceTimer>& timer) {
    timer.Fields<&RaceTimer::label, &RaceTimer::beep, &RaceTimer::go>();
}

Routine RaceTimer::Count() {
    for (int left = 3; left >= 0; --left) {
        label->text = left > 0 ? std::to_string(left) : Translations::Get("Go!");
        Audio::PlayAt(left > 0 ? beep : go, object.Position(), 1, 1, 80, Audio::Group::Voice);
        // Three steps of one second and two for the last: five in all.
        co_await Seconds(left > 0 ? 1 : 2);
    }
    object.Destroy();
}
