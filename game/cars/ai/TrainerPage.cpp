#include "game/cars/ai/TrainerPage.h"

#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UIInput.h"

static const Register<TrainerPage> registerTrainerPage;

namespace {

struct Value {
    const char* row;
    float& value;
    float least, most;
};

std::vector<Value> ValuesOf(MachineLearning& trainer) {
    return {{"Speed", trainer.simulationSpeedMultiplier, 1, 99.99999f},
            {"Step", trainer.stepValue, 0, 100},
            {"Distance", trainer.constraints.maxDistance, 1, 100},
            {"Time", trainer.constraints.maxTime, 1, 100}};
}

std::vector<std::pair<const char*, bool&>> SwitchesOf(MachineLearningConstraints& constraints) {
    return {{"LimitsDistance", constraints.maxRacingLineDistance},
            {"LimitsTime", constraints.maxDriftingTime},
            {"AllowsRespawn", constraints.allowRespawn},
            {"AllowsOutOfTrack", constraints.allowOutOfTrack}};
}

} // namespace

void TrainerPage::Describe(Description<TrainerPage>& page) {
    page.Fields<&TrainerPage::trainer, &TrainerPage::line, &TrainerPage::choices, &TrainerPage::progress>();
    page.Messages<&TrainerPage::StartTrial>();
}

std::string& TrainerPage::TextIn(const char* row) const {
    return choices->Find(std::string("Values/") + row)->GetInChildren<UIInput>()->text;
}

bool& TrainerPage::SwitchIn(const char* row) const {
    return choices->Find(std::string("Switches/") + row)->GetInChildren<UICheckbox>()->isChecked;
}

void TrainerPage::OnStart() {
    for (const Value& value : ValuesOf(*trainer)) TextIn(value.row) = Text(value.value);
    for (const auto& [row, isOn] : SwitchesOf(trainer->constraints)) SwitchIn(row) = isOn;
    TextIn("Laps") = Text(CheckpointManager::Instance().laps);
    TextIn("OpenFile") = "course.json";
    TextIn("SaveFile") = "course-tuned.json";
}

void TrainerPage::StartTrial() {
    for (const Value& value : ValuesOf(*trainer))
        value.value = std::clamp(ReadNumber<float>(TextIn(value.row)).value_or(value.value), value.least, value.most);
    for (const auto& [row, isOn] : SwitchesOf(trainer->constraints)) isOn = SwitchIn(row);
    int& laps = CheckpointManager::Instance().laps;
    laps = std::max(ReadNumber<int>(TextIn("Laps")).value_or(laps), 1);
    trainer->openFile = TextIn("OpenFile");
    trainer->saveFile = TextIn("SaveFile");
    if (trainer->openFile.empty() || trainer->saveFile.empty()) return;
    const auto file = Files::Data() / trainer->openFile;
    if (!std::filesystem::exists(file)) {
        line->GenerateSectors();
        Files::Replace(file, line->ToJson());
    }
    trainer->StartTrial();
}

void TrainerPage::OnFrame() {
    const bool works = static_cast<bool>(trainer->racingLine);
    choices->SetActive(!works);
    if (!works) return;
    const auto seconds = [](double time) { return time == MachineLearning::Never ? "-" : Text(float(time)); };
    std::string text = "Reference Lap";
    if (trainer->currentSector >= 0) {
        const auto& sectors = trainer->racingLine->sectors;
        const TrackSector& sector = sectors[std::size_t(trainer->currentSector)];
        text = Text("Iterations: ", trainer->iterationCounter, "\nCurrent Sector: ", trainer->currentSector + 1, " / ",
                    sectors.size(), "\nSector Grip: ", sector.gripModifier,
                    "\nSector Deceleration: ", sector.decelerationModifier,
                    "\nSector Look Ahead: ", sector.lookAheadDistance);
    }
    progress->text = text + "\nBest Time (seconds): " + seconds(trainer->previousTime) +
                     "\nCurrent Time: " + seconds(trainer->currentTime);
}
