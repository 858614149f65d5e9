#include "game/framework/ToolkitPage.h"

#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/SpeechClips.h"
#include "game/framework/services/TextMarking.h"
#include "game/framework/services/TimerUtil.h"
#include "game/framework/text/CsvLoader.h"
#include "game/framework/text/StringVault.h"
#include "game/framework/ui/ScreenshotFader.h"
#include "game/framework/ui/Themes.h"
#include "platform/ui/UIPlate.h"

namespace framework {

static const Register<ToolkitPage> registerPage;

void ToolkitPage::Describe(Description<ToolkitPage>& page) {
    using P = ToolkitPage;
    page.Fields<&P::tabs, &P::numbers, &P::panels, &P::pages>();
    page.Messages<&P::TogglePause, &P::ChangeTheme, &P::Speak, &P::AddVowels>();
}

void ToolkitPage::OnCreate() {
    tabs->onIndexChanged.Listen(*panels, &HUDControllerGroup::SetIndex);
    numbers->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
}

UILabel& ToolkitPage::ValueOf(std::string_view row) const {
    return *object.FindChild(row)->FindChild("Value")->Get<UILabel>();
}

void ToolkitPage::OnStart() {
    CSVLoader table; // as a spreadsheet would have written it
    table.Load("First,1:02.4\nSecond,1:03.1\nThird,1:05.9\n", true);
    for (int i = 0; i < table.rowsCount(); ++i) ValueOf(table.GetRow(i)[0]).text = table.GetRow(i)[1];

    secondsTimer = TimerUtil::IntervalCall(1, [this] { ValueOf("Stay").text = std::to_string(++seconds); });
}

void ToolkitPage::OnDestroy() { TimerUtil::Cancel(secondsTimer); }

void ToolkitPage::OnFrame() { object.FindChild("Edge")->SetActive(ApplicationConfig::Instance().ShowInGameHelp()); }

void ToolkitPage::TogglePause() {
    if (pause) pause.reset();
    else pause.emplace().Set(0);
    UIPlate::ShowChosen(*object.FindChild("Pause"), pause.has_value());
    if (pause) object.FindChild("Tip")->Get<ActiveText>()->SetText(StringVault::GetString("Pause", "", 1));
}

void ToolkitPage::ChangeTheme() {
    ScreenShotFader::Create(0.4f, false)->OnScreenShotTaken.Listen(*this, &ToolkitPage::ShowNextTheme);
}

void ToolkitPage::Speak() {
    TextToSpeech::GetAudioClip("Read this aloud", [page = Ref(this)](const SoundPtr& clip) {
        if (clip) Audio::PlayOnce(clip, 1, Audio::Group::Voice);
        else if (page) page->ValueOf("Speech").text = "Not recorded yet";
    });
}

void ToolkitPage::AddVowels() {
    MarkingManager::GetArabicMarking(ValueOf("Vowels").text, [page = Ref(this)](const std::string& marked) {
        if (page) page->ValueOf("Vowels").text = marked;
    });
}

void ToolkitPage::ShowNextTheme() {
    const auto& themes = GraphicTheme::AvailableThemes();
    const auto now = std::ranges::find(themes, GraphicTheme::Current());
    const bool isLast = now == themes.end() || now + 1 == themes.end();
    ThemeController::Instance().changeTheme(isLast ? themes[0] : now[1]);
}

} // namespace framework
