/*
 * Plays short tracks without an output device and watches what the radio, the music of scenes and
 * the equalizer make of them. The Radio fixture moves the game and the audio on together, so
 * playing time is counted in frames. RadioChanger remembers its track in the player's preferences,
 * and these last when the object is replaced, which lets a test imitate a change of scene.
 * MusicManager plays through the radio if there is one and otherwise on a source of its own.
 */
#include "game/core/audio/Equalizer.h"
#include "game/core/audio/MusicManager.h"
#include "game/core/audio/Radio.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/session/Abilities.h"
#include "platform/audio/Sound.h"
#include "tests/support/Driver.h"

namespace {

/// A radio with three tracks of half a second, as a scene brings it along.
struct Radio {
    // The folder and the game are members and so exist before this body runs. Audio has to be open
    // before Start, because the radio begins to play there.
    explicit Radio(std::vector<std::string> tracks = {"tone", "tone", "tone"}) {
        Audio::Open(Audio::Output::None);
        Start(std::move(tracks));
    }
    // This body runs before the members are destroyed, so audio is closed while the game and its
    // objects still exist.
    ~Radio() { Audio::Close(); }

    void Start(std::vector<std::string> tracks) {
        // The old radio has to be gone before the new one appears. The preferences are left alone,
        // so the new one finds what the old one remembered.
        if (object) object->DestroyNow();
        object = &Object::Create("Radio");
        object->Add<AudioSource>();
        object->Add<RadioChanger>().audios = std::move(tracks);
        Run(0.02f);
    }
    void Run(float seconds) {
        // Any time above zero gives at least one frame, which Start and Press rely on to let the
        // radio react. Each frame is followed by one audio update.
        for (float passed = 0; passed < seconds; passed += Time::PhysicsStep) {
            game.Run();
            Audio::Update({});
        }
    }
    void Press() {
        object->Send("OnClick");
        Run(0.02f);
    }

    /// "music 2": what it shows, and the track that is remembered.
    std::string State() const {
        return Text(object->Get<RadioChanger>()->Icon(), ' ', PlayerPrefsWrapper::GetInt("SelectedRadio"));
    }
    bool IsPlaying() const { return object->Get<AudioSource>()->IsPlaying(); }

    TestFolder folder;
    TestGame game;
    // A Ref turns empty when its object is destroyed, so Start can be called again even after a
    // test has removed the radio.
    Ref<Object> object;
};

} // namespace

TEST_CASE("the radio's button leads from playing to looping, silence and the next track") {
    Radio radio;
    CHECK(radio.State() == "MusicIcon 0");
    CHECK(radio.IsPlaying());
    radio.Press();
    CHECK(radio.State() == "music_loop 0");
    // 1.2 seconds are more than two lengths of the track. A radio that didn't loop would have
    // moved on to another number by now.
    radio.Run(1.2f);
    CHECK(radio.State() == "music_loop 0");
    CHECK(radio.IsPlaying());
    radio.Press();
    CHECK(radio.State() == "MuteIcon 0");
    CHECK_FALSE(radio.IsPlaying());
    radio.Press();
    CHECK(radio.State() == "MusicIcon 1");
    CHECK(radio.IsPlaying());
}

TEST_CASE("the radio goes on with the next track, and after the last with the first") {
    Radio radio;
    // Each round lasts a little longer than one track. After three rounds and the start about 1.64
    // seconds have passed, so three tracks have ended, the fourth piece is playing and the number
    // is back at 0.
    for (const char* expected : {"MusicIcon 1", "MusicIcon 2", "MusicIcon 0"}) {
        radio.Run(0.54f);
        CHECK(radio.State() == expected);
        CHECK(radio.IsPlaying());
    }
}

TEST_CASE("the radio comes back as the player left it") {
    Radio radio;
    // The presses lead through looping 0, silence 0, playing 1, looping 1 and silence 1.
    for (int i = 0; i < 5; ++i) radio.Press(); // the second track, silenced
    CHECK(radio.State() == "MuteIcon 1");
    radio.Start({"tone", "tone", "tone"});
    CHECK(radio.State() == "MuteIcon 1");
    CHECK_FALSE(radio.IsPlaying());
    radio.Press();
    CHECK(radio.State() == "MusicIcon 2");
    // The remembered number 2 lies outside a list of one track. The radio falls silent and keeps
    // the number instead of reading past the end.
    radio.Start({"tone"}); // which isn't there any more
    CHECK(radio.State() == "MuteIcon 2");
}

TEST_CASE("the radio passes over tracks that can't be played") {
    Radio radio({"scratched", "tone"}); // which is told of once, so nobody else may look for it
    CHECK(radio.game.Logged("scratched"));
    CHECK(radio.IsPlaying());
    // With nothing playable in the list the search has to end after one turn, and the radio shows
    // itself as silent.
    radio.Start({"scratched", "scratched"});
    CHECK_FALSE(radio.IsPlaying());
    radio.Run(0.5f);
    CHECK(radio.State() == "MuteIcon 0");
}

TEST_CASE("music goes on from one piece to the next, and another list takes its place") {
    Radio radio;
    // Without a radio the manager has to play by itself. The source read below was not added by
    // this test, and it is fetched only after frames have run.
    radio.object->DestroyNow();
    Object& object = Object::Create("Music");
    MusicManager& music = object.Add<MusicManager>();
    music.menueMusics = {"tone"};
    radio.Run(0.2f);
    const AudioSource& source = *object.Get<AudioSource>();
    CHECK(source.IsPlaying());
    const float position = source.Position();
    // Asking for the kind of music that is already playing must not start it again, so the
    // position stays exactly the same.
    music.Play(MusicManager::MusicType::MenuMusic);
    CHECK(source.Position() == position);
    radio.Run(1.2f); // longer than the piece
    CHECK(source.IsPlaying());
    // An empty list is a valid choice and means silence. The music before it must not simply play
    // on.
    music.Play(MusicManager::MusicType::StoryMusic); // which has none
    CHECK_FALSE(source.IsPlaying());
}

TEST_CASE("an occasion has music of its own on the radio, unless the player wants silence") {
    // The only track can't be played, so the radio is silent without the player having asked for
    // it. An occasion may still use it in that state.
    Radio radio({"missing"});
    radio.game.Logged("missing"); // if nobody has looked for it before
    // The return type is written out because a deduced one would copy the object instead of
    // referring to it.
    const auto begin = [&]() -> Object& {
        Object& occasion = Object::Create("Credits");
        MusicManager& music = occasion.Add<MusicManager>();
        music.first = MusicManager::MusicType::StoryMusic;
        music.storyMusic = {"tone"};
        radio.Run(0.2f);
        return occasion;
    };
    CHECK_FALSE(radio.IsPlaying());
    Object& occasion = begin();
    CHECK(radio.IsPlaying());
    // The end of the occasion also ends the music that was played for it.
    occasion.DestroyNow();
    CHECK_FALSE(radio.IsPlaying());
    radio.Press();
    radio.Press(); // silence
    begin();
    CHECK_FALSE(radio.IsPlaying());
}

TEST_CASE(
    "an occasion interrupts the radio only where something else suits it, and its end only what was played for it") {
    Radio radio({"tone", "tone"});
    RadioChanger& changer = *radio.object->Get<RadioChanger>();
    const AudioSource& source = *radio.object->Get<AudioSource>();
    radio.Run(0.1f);
    Object& credits = Object::Create("Credits");
    MusicManager& music = credits.Add<MusicManager>();
    music.storyMusic = {"other", "tone"};
    float before = source.Position();
    // The radio is already playing "tone", which is in the occasion's list, so it isn't
    // interrupted. The equal positions prove that nothing was restarted, neither here nor when the
    // occasion ends.
    music.Play(MusicManager::MusicType::StoryMusic);
    CHECK(source.Position() == before);
    credits.DestroyNow();
    CHECK(source.Position() == before);

    // The piece lasts half a second, so after 0.6 the radio is back at its own tracks. GoOn then
    // has nothing left to end and must leave the position alone.
    changer.PlayInstead("tone");
    radio.Run(0.6f); // longer than that
    before = source.Position();
    CHECK(before > 0);
    changer.GoOn();
    CHECK(source.Position() == before);
}

TEST_CASE("slow motion makes music deeper, but not for as long as somebody reads his result") {
    Driver driver;
    GameSession& session = *driver.session;
    const AudioSource& music = *RadioChanger::instance->object.Get<AudioSource>();
    session.abilities->toggleSlowMo();
    driver.Run(3);
    CHECK(music.pitch == Time::Scale());
    session.isGameOver = true;
    driver.Run(0.1f);
    // Time is still slow here, so the normal pitch checked next comes from the end of the game and
    // not from time having recovered.
    CHECK(Time::Scale() < 0.3f);
    CHECK(music.pitch == 1);
    session.gamePaused = true;
    driver.Run(0.1f);
    CHECK(music.pitch == 0);
}

TEST_CASE("an equalizer's bars rise with the notes of the music, and rest without it") {
    Radio radio;
    // Decoding may still be going on after Find, and the bars are measured only a tenth of a
    // second later.
    Audio::Find("tone")->WaitUntilDecoded();
    radio.Press(); // over and over
    Object& object = Object::Create("equalizer");
    std::vector<const Object*> bars;
    // The bars are made as children before the equalizer is added, and their order decides which
    // notes each one shows.
    for (int i = 0; i < 5; ++i) bars.push_back(&Object::Create("bar", &object));
    EqualizerCtrl& equalizer = object.Add<EqualizerCtrl>();
    equalizer.minRange = {0, 0};
    equalizer.maxRange = {1, 1};
    radio.Run(0.1f);
    // Divided by the equalizer's height, a bar's scale becomes a fraction that doesn't depend on
    // that setting.
    const auto height = [&](int bar) { return bars[std::size_t(bar)]->LocalScale().y / equalizer.height; };
    CHECK(height(2) > 0.4f); // its 490 Hz are the nearest
    CHECK(height(0) < height(2));
    CHECK(height(4) < height(2));
    radio.Press(); // silence
    radio.Run(1);
    for (int i = 0; i < 5; ++i) CHECK(height(i) < 0.2f);

    AudioSource& stereo = Object::Create("stereo").Add<AudioSource>();
    stereo.clip = Audio::Find("tone");
    stereo.loop = true;
    stereo.Play();
    // The radio is still silent, so the bars can only rise if the equalizer now listens to the
    // source it was given.
    equalizer.stereo = &stereo;
    radio.Run(0.1f);
    CHECK(height(2) > 0.4f);
}
