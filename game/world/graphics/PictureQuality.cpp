#include "game/world/graphics/PictureQuality.h"

#include "game/world/graphics/GraphicsSettings.h"
#include "game/world/graphics/QualityManager.h"
#include "platform/device/Preferences.h"
#include "platform/render/Display.h"
#include "platform/scene/Time.h"

#include <thread>

static const Register<PictureQuality> registerPictureQuality;

// Both belong to the machine, whoever plays.
static constexpr const char *ChosenKey = "PictureQuality", *MeasuredKey = "MeasuredPictureQuality";

static constexpr int Highest = int(std::size(PictureQuality::Steps)) - 1;

/// Where nothing has been measured yet. A processor that draws by itself does better than the least with a few cores.
static int FirstStep() {
    const Display* const display = Display::Current();
    if (!display || display->HasGraphicsCard()) return Highest;
    return std::thread::hardware_concurrency() >= 4 ? 1 : 0;
}

/// The step that this machine can do, as far as it is known.
static int Measured() { return std::clamp(Preferences::Get(MeasuredKey, FirstStep()), 0, Highest); }

std::string PictureQuality::Chosen() { return Preferences::Get(ChosenKey, "auto"); }

void PictureQuality::Choose(std::string_view step) {
    Preferences::Set(ChosenKey, step);
    if (step == "auto") MobileSettings::hasChosen = 0;
    QualityManager::DefaultEffects();
    QualityManager::FollowMachine();
}

std::string_view PictureQuality::Present() {
    const std::string chosen = fixed.empty() ? Chosen() : fixed;
    const auto found = std::ranges::find(Steps, chosen);
    return found == std::end(Steps) ? Steps[Measured()] : *found;
}

/// In seconds. Cards that are a little too slow for their screen show every second frame late, which a slide doesn't
/// forgive. A processor that draws can't do more.
static float SlowFrame(const Display* display) {
    if (!display || !display->HasGraphicsCard()) return 1 / 27.0f;
    return 1.25f / float(std::min(display->FramesPerSecond(), 60));
}

void PictureQuality::OnFrame() {
    constexpr float quick = 1 / 55.0f; // seconds
    constexpr int watched = 72; // frames; single long ones, as when a level appears, don't count
    constexpr int patience = 900;
    const Display* const display = Display::Current();
    if (Chosen() != "auto" || (display && !display->IsInFront())) return;
    quickFrames = Time::RealDelta() < quick ? quickFrames + 1 : 0;
    if (quickFrames >= patience && Measured() + 1 < tooMuch) {
        quickFrames = 0;
        return Step(1);
    }
    slowFrames += Time::RealDelta() > SlowFrame(display);
    if (++frames < watched) return;
    const bool isTooSlow = slowFrames > watched * 2 / 3;
    frames = slowFrames = 0;
    if (!isTooSlow || Measured() == 0) return;
    tooMuch = Measured();
    Step(-1);
}

void PictureQuality::Step(int by) {
    Preferences::Set(MeasuredKey, Measured() + by);
    QualityManager::FollowMachine();
}
