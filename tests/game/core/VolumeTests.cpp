#include "game/core/audio/SpeechClips.h"
#include "game/core/audio/VolumeControl.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"

#include "platform/audio/Sound.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIControls.h"
#include "tests/support/Folders.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

/// The loudest moment of the next half second.
static float Listen(TestGame& game) {
    float peak = 0;
    for (int i = 0; i < 25; ++i) {
        game.Run();
        Audio::Update({});
        for (const float sample : Audio::Render(Time::PhysicsStep)) peak = std::max(peak, std::abs(sample));
    }
    return peak;
}

static float PeakOf(const char* templateName, float voiceVolume) {
    const TestFolder data;
    TestGame game;
    Content::Open(CONTENT);
    PlayerPrefsWrapper::SetFloat("VoiceVolume", voiceVolume);
    Audio::Open(Audio::Output::Memory);
    Settings::LoadVolumes();
    const SoundPtr clips[] = {Audio::Find("interface/countdown"), Audio::Find("world/crowd_cheer")};
    for (const SoundPtr& clip : clips) clip->WaitUntilDecoded();
    Object& object = *Object::Spawn(templateName);
    object.SetActive(true);
    if (AudioSource* const source = object.Get<AudioSource>(); source && !source->playOnEnable) source->Play();
    const float peak = Listen(game);
    Audio::Close();
    return peak;
}

TEST_CASE("what is called or cheered follows the player's slider for voices") {
    for (const char* name : {"world/Countdown", "world/RaceTimer", "world/FootballGoal"}) {
        CAPTURE(name);
        const float loud = PeakOf(name, 1);
        CHECK(loud > 0.1f);
        CHECK(PeakOf(name, 0.5f) / loud == doctest::Approx(0.5).epsilon(0.05));
        CHECK(PeakOf(name, 0) == 0);
    }
}

TEST_CASE("who changes a volume hears it, also in a pause, which silences the music") {
    const TestFolder data;
    TestScreen screen;
    Audio::Open(Audio::Output::Memory);
    TimeScale pause;
    pause.Set(0);
    for (const char* sound : {"interface/click", "interface/countdown"}) Audio::Find(sound)->WaitUntilDecoded();
    Object& page = *Object::Spawn("UI Root (2D)(settings)");
    page.FindChild("Tabs/SoundTab")->Send("OnClick");
    Listen(screen.game);
    for (const char* name : {"MasterVolum", "SFXVolume", "MusicVolume", "VoiceVolume"}) {
        CAPTURE(name);
        Object::Find(Text(name, "/Slider"))->Get<UISlider>()->Set(0.9f);
        CHECK(Listen(screen.game) > 0.01f);
    }
    Audio::Close();
}

TEST_CASE("speech comes in the player's language, where it was recorded in it") {
    const TestFolder data;
    TestGame game;
    Content::Open(CONTENT);
    for (const auto& [language, name] :
         {std::pair(LanguageCode::EN, "getReady"), {LanguageCode::AR, "AR/getReady"}, {LanguageCode::ES, "getReady"}}) {
        CAPTURE(name);
        Translations::SwitchLanguageTo(language);
        Object& object = Object::Create("Voice");
        object.SetActive(false);
        AudioSource& source = object.Add<AudioSource>();
        source.clip = Audio::Find("getReady");
        source.playOnEnable = true;
        object.Add<ControlAudioVolume>().audioType = AudioType::Voice;
        object.Add<AudioLocalization>().languageCode = {LanguageCode::AR};
        object.SetActive(true);
        game.Run();
        CHECK(source.IsPlaying());
        CHECK(source.clip->name == name);
    }
    Preferences::Remove("Language");
}

TEST_CASE("music makes way for whoever speaks, also in a pause") {
    const TestFolder data;
    TestGame game;
    Content::Open(CONTENT);
    PlayerPrefsWrapper::SetFloat("MusicVolume", 0.8f);
    Settings::LoadVolumes();
    TimeScale pause;
    pause.Set(0);
    const auto after = [&](float seconds) {
        game.Run(int(seconds / Time::PhysicsStep));
        return Audio::Volume(Audio::Group::Music);
    };
    TextToSpeech::Say("Nobody has recorded this");
    CHECK(after(0.1f) == 0.8f);
    TextToSpeech::Say("Last lap");
    CHECK(after(0.1f) < 0.3f);
    const float length = Audio::Find("Narrator/EN/Last lap")->length;
    CHECK(after(length - 0.2f) < 0.3f);
    TextToSpeech::Say("In the lead"); // before it has come back
    CHECK(after(0.5f) < 0.3f);
    CHECK(after(5) == 0.8f);
    Audio::SetVolume(Audio::Group::Voice, 0);
    TextToSpeech::Say("Last lap");
    CHECK(after(0.1f) == 0.8f); // nobody hears that
    Audio::SetVolume(Audio::Group::Voice, 1);
}
