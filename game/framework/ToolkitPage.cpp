#include "game/framework/ToolkitPage.h"

#include "game/core/audio/VolumeControl.h"
#include "game/core/scene/SceneSearch.h"
#include "game/framework/services/ApplicationConfig.h"
#include "game/framework/services/SpeechClips.h"
#include "game/framework/services/TextMarking.h"
#include "game/framework/services/TimerUtil.h"
#include "game/framework/text/CsvLoader.h"
#include "game/framework/text/StringVault.h"
#include "game/framework/ui/CanvasTools.h"
#include "game/framework/ui/ScreenshotFader.h"
#include "game/framework/ui/Themes.h"
#include "game/framework/ui/Tweeners.h"
#include "platform/audio/Sound.h"
#include "platform/base/Colors.h"
#include "platform/ui/UIPlate.h"

namespace framework {

static const Register<ToolkitPage> registerPage;

void ToolkitPage::Describe(Description<ToolkitPage>& page) {
    using P = ToolkitPage;
    page.Fields<&P::tabs, &P::numbers, &P::panels, &P::pages>();
    page.Messages<&P::TogglePause, &P::ChangeTheme, &P::ShowNextVariant, &P::Speak, &P::AddVowels>();
}

Object& ToolkitPage::Find(std::string_view name) const { return *RXUtiles::findChildByName(&object, name); }

void ToolkitPage::SetValue(std::string_view row, const std::string& value) const {
    UIUtil::SetText(*Find(row).FindChild("Value"), value);
}

void ToolkitPage::OnCreate() {
    tabs->onIndexChanged.Listen(*panels, &HUDControllerGroup::SetIndex);
    numbers->onIndexChanged.Listen(*pages, &TabPagesGroup::SetIndex);
}

void ToolkitPage::OnStart() {
    CSVLoader table; // as a spreadsheet would have written it
    table.Load("First,1:02.4\nSecond,1:03.1\nThird,1:05.9\n", true);
    for (int i = 0; i < table.rowsCount(); ++i) SetValue(table.GetRow(i)[0], table.GetRow(i)[1]);
    SetValue("Sheet", Text(table.rowsCount(), " x ", table.maxWidth()));

    SetValue("Styled", UIUtil::Styling("bold", true, false) + ' ' + UIUtil::Styling("slanted", false, true) + ' ' +
                           UIUtil::Styling("yellow", ColorNamed("signal"), false, false));
    UIUtil::SetUVRectAscpectRatio(*Find("Part").FindChild("Picture")->Get<UITexture>(), 110.0f / 40);
    SetValue("Variant", StringVault::GetString("Best"));
    secondsTimer = TimerUtil::IntervalCall(1, [this] { SetValue("Stay", std::to_string(++seconds)); });
}

void ToolkitPage::OnDestroy() {
    TimerUtil::Cancel(secondsTimer);
    Audio::SetVolume(Audio::Group::Music, Settings::MusicVolume); // the speech may have been cut short
}

void ToolkitPage::OnFrame() {
    const ApplicationConfig& settings = ApplicationConfig::Instance();
    const bool showsHelp = settings.ShowInGameHelp();
    SetValue("Switches", !ServerAppConfig::IsReady ? settings.offlineTitle : showsHelp ? "With tips" : "Without tips");
    Find("Edge").SetActive(showsHelp);
    ShowCarName();
}

/// It makes way while the pointer is on something.
void ToolkitPage::ShowCarName() {
    Object& name = Find("CarName");
    UIUtil::SetFadeEnable(name, !UIUtil::IsPointerOverSceneObject());
    const auto& cars = Find("Cars").Children();
    const auto car = std::ranges::find_if(cars, &Object::IsActiveItself);
    const Camera* const camera = Camera::Main();
    if (car == cars.end() || !camera) return;
    name.FindChild("Label")->Get<UILabel>()->text = (*car)->name;
    const Vector3 roof = (*car)->Position() + Vector3::Up * 1.7f;
    name.Get<UIArea>()->offset = UIUtil::WorldToCanvasPosition(object, *camera, roof);
}

void ToolkitPage::TogglePause() {
    if (pause) pause.reset();
    else pause.emplace().Set(0);
    UIPlate::ShowChosen(Find("Pause"), pause.has_value());
    UIUtil::SetPanelAlpha(Find("Countdown"), pause ? 0.42f : 1); // it waits
    if (pause) ShowTip(StringVault::GetString("Pause", "", 1));
}

void ToolkitPage::ShowTip(const std::string& tip) { Find("Tip").Get<ActiveText>()->SetText(tip); }

void ToolkitPage::ShowNextVariant() {
    StringVault::CurrentVaultIndex = (StringVault::CurrentVaultIndex + 1) % StringVault::MaxVaultCount();
    SetValue("Variant", StringVault::GetString("Best"));
}

// ---- Themes ----

void ToolkitPage::ChangeTheme() {
    ScreenShotFader::Create(0.4f, false)->OnScreenShotTaken.Listen(*this, &ToolkitPage::ShowNextTheme);
}

void ToolkitPage::ShowNextTheme() {
    const auto& themes = GraphicTheme::AvailableThemes();
    const auto now = std::ranges::find(themes, GraphicTheme::Current());
    const bool isLast = now == themes.end() || now + 1 == themes.end();
    ThemeController::Instance().changeTheme(isLast ? themes[0] : now[1]);
}

// ---- Services ----

void ToolkitPage::Speak() {
    TextToSpeech::GetAudioClip("Read this aloud", [page = Ref(this)](const SoundPtr& speech) {
        if (!page) return;
        if (speech) page->RestartRoutine(page->Play(speech));
        else page->SetValue("Speech", "Not recorded yet");
    });
}

/// The music makes way for it.
Routine ToolkitPage::Play(SoundPtr speech) {
    TweenMixerVolume::Begin(object, "Music", Settings::MusicVolume * 0.25f, 0.2f);
    Audio::PlayOnce(speech, 1, Audio::Group::Voice);
    co_await RealSeconds(speech->length);
    TweenMixerVolume::Begin(object, "Music", Settings::MusicVolume, 0.8f);
}

void ToolkitPage::AddVowels() {
    if (!MarkingManager::HasKey()) return ShowTip("The marking service needs a key.");
    const std::string text = Find("Vowels").FindChild("Value")->Get<UILabel>()->text;
    MarkingManager::GetArabicMarking(text, [page = Ref(this)](const std::string& marked) {
        if (page) page->SetValue("Vowels", marked);
    });
}

} // namespace framework
