#include "game/startup/LanguageScreen.h"

#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/ui/menus/LanguageButton.h"
#include "platform/device/Device.h"
#include "platform/device/Preferences.h"
#include "platform/input/Input.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UICamera.h"

static const Register<CheckLanguage> registerCheck;
static const Register<SelectLanguageGui> registerScreen;

/// A new version may speak other languages.
static std::string ChosenKey() { return "LanguageSelected" + GameConfig::bundleVersion(); }

static constexpr Stored<bool, Preferences> wasEverChosen{"LanguageSelected"};

void CheckLanguage::OnStart() {
    if (Preferences::Get(ChosenKey()) != 1) return void(Object::Spawn("startup/select_language_gui"));
    wasEverChosen = true; // also by who chose before that was kept
    Scene::Load("SplashScene");
}

void SelectLanguageGui::Describe(Description<SelectLanguageGui>& screen) {
    screen.Fields<&SelectLanguageGui::buttons, &SelectLanguageGui::goOn>();
    screen.Messages<&SelectLanguageGui::OnContinueClicked>();
}

/// That of the player's desktop; none when the game doesn't speak it.
static LanguageCode SystemLanguage() {
    const std::string language = Device::Language();
    if (language == "ar") return LanguageCode::AR;
    if (language == "en") return LanguageCode::EN;
    if (language == "es") return LanguageCode::ES;
    return LanguageCode::N;
}

void SelectLanguageGui::OnStart() {
    const bool isFirst = Scene::Name() == "SelectLanguage" && !wasEverChosen;
    const LanguageCode language = isFirst ? SystemLanguage() : Translations::CurrentLanguage();
    if (language != LanguageCode::N) SelectLanguage(language);
}

void SelectLanguageGui::SelectLanguage(LanguageCode language) {
    const auto isIt = [&](const Ref<LanguageButton>& button) { return button->language == language; };
    const auto chosen = std::ranges::find_if(buttons, isIt);
    if (chosen == buttons.end())
        return Debug::LogError("Can not find language gui for ", Translations::GetReadableName(language));
    Debug::Log("language ", Translations::GetReadableName(language), " selected ");
    Translations::SwitchLanguageTo(language);
    selectedLanguage = *chosen;
}

void SelectLanguageGui::OnContinueClicked() {
    if (std::exchange(isDone, true)) return; // a double click can fall into one frame
    if (!selectedLanguage) {
        Debug::LogError("No Language selected");
        SelectLanguage(LanguageCode::EN);
    }
    Preferences::Set(ChosenKey(), 1);
    wasEverChosen = true;
    Preferences::Save(); // he is asked only once, whatever happens next
    Scene::Load("SplashScene");
}

void SelectLanguageGui::OnFrame() {
    if (Input::TakeAny({Key::UpArrow, Key::W, Key::JoystickButton11})) Step(-1);
    else if (Input::TakeAny({Key::DownArrow, Key::S, Key::JoystickButton12})) Step(1);
    else if (Input::TakeAny({Key::Return, Key::KeypadEnter, Key::Space, Key::JoystickButton0}))
        UICamera::PressByKey(*goOn);
}

void SelectLanguageGui::Step(int by) {
    const auto current = std::ranges::find(buttons, selectedLanguage);
    const auto next = current == buttons.end() ? 0 : current - buttons.begin() + by;
    if (next >= 0 && next < std::ssize(buttons)) SelectLanguage(buttons[std::size_t(next)]->language);
}
