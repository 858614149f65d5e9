/*
 * Drives the text side of the game through live objects: the table of languages, the localizers,
 * speech lookup and the reader of spreadsheets. A language change goes through
 * Translations::SwitchLanguageTo, and the localizers answer it by rewriting labels, pictures and
 * active states. The chosen language outlives a test case, so the cases that switch remove the
 * stored "Language" at their end. Some work happens within the call and some only in a later
 * frame, which is why the places of screen.game.Run matter.
 */
#include "game/core/audio/SpeechClips.h"
#include "game/core/text/CsvLoader.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Localizers.h"
#include "game/core/text/StringVault.h"

#include "platform/device/Preferences.h"
#include "platform/render/MeshRenderer.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

TEST_CASE("languages have their names, codes and directions") {
    struct Case {
        int number;
        const char *codeName, *name;
        bool isRightToLeft;
    };
    for (const Case& now : {Case{0, "N", "null", false},
                            {5, "AR", "Arabic", true},
                            {20, "AR_QA", "Arabic", true},
                            {21, "AS", "Assamese", false},
                            {44, "EN", "English", false},
                            {57, "ES", "Spanish", false},
                            {80, "FIL", "Filipino", false},
                            {96, "HE", "Hebrew", false},
                            {191, "UR", "Urdu", true},
                            {205, "ZU", "Zulu", false}}) {
        CAPTURE(now.codeName);
        const LanguageCode code{now.number};
        CHECK(NameOf(code) == now.codeName);
        CHECK(ToLanguageString(code) == now.name);
        CHECK(IsRightToLeft(code) == now.isRightToLeft);
    }
    CHECK(LanguageCode::FIL == LanguageCode(80));
    CHECK(LanguageCode::UR == LanguageCode(191));
    // A number just above Zulu's 205 gives a fixed word instead of failing.
    CHECK(ToLanguageString(LanguageCode(206)) == "unknown");

    TestGame game;
    CHECK(ToLanguageCode("Arabic") == LanguageCode::AR);
    CHECK(NameOf(ToLanguageCode("Zhuang")) == "ZA");
    // A name that isn't in the table falls back to English and leaves a line in the log, so the
    // caller gets a usable code either way.
    CHECK(ToLanguageCode("Klingon") == LanguageCode::EN);
    CHECK(game.Logged("not able to find language Klingon"));
}

TEST_CASE("labels, objects and pictures follow the language") {
    const TestFolder data;
    TestScreen screen;
    Object& written = Object::Create("Written");
    UILabel& label = written.Add<UILabel>();
    label.text = "Now";
    written.Add<UITextLocalizer>();
    Object& english = Object::Create("English");
    Object::Create("Objects").Add<ObjectLocalizer>().list = {{english, LanguageCode::EN}};
    Object& picture = Object::Create("Picture");
    picture.Add<UIImageLocalizer>().key.key = "Flag of the language";
    Object& titled = Object::Create("Titled");
    UILabel& title = titled.Add<UILabel>();
    // The first entry names no language and also serves Spanish further down. The second, for
    // Arabic, brings its own font and a scale of 30.
    LocalizeContainer& words = titled.Add<LocalizeContainer>();
    words.key.key = "Today";
    words.containers.resize(2);
    words.containers[0].font = "text";
    words.containers[1].languageCode = LanguageCode::AR;
    words.containers[1].font = "head";
    words.containers[1].scale = 30;

    // The second round begins with what the first left behind, so a localizer that lost the source
    // text while translating would show up here.
    for (int round = 0; round < 2; ++round) {
        Translations::SwitchLanguageTo(LanguageCode::AR);
        CHECK(label.text == "الآن");
        CHECK(!english.IsActive());
        CHECK(picture.Get<UITexture>()->picture == "flags/flag_AE");
        CHECK(title.text == "اليوم");
        CHECK(title.role == "head");
        CHECK(titled.LocalScale().x == 30);
        // A text written by others is translated in the next frame. What has no translation, such
        // as a person's name or a number, has to stay as it is.
        for (const auto& [text, shown] :
             {std::pair("Today", "اليوم"), {"Khalid", "Khalid"}, {"12", "12"}, {"m", "م"}, {"Now", "الآن"}}) {
            label.text = text; // somebody else writes
            screen.game.Run();
            CHECK(label.text == shown);
        }
        // While the object is switched off nothing translates the new text. Switching it on must
        // do so at once, since no frame runs before the check.
        written.SetActive(false);
        label.text = "Today";
        written.SetActive(true);
        CHECK(label.text == "اليوم");
        // The switch follows directly on the writing, without a frame between. It has to start
        // from "Now" and not from the "Today" it translated last.
        label.text = "Now";
        Translations::SwitchLanguageTo(LanguageCode::ES);
        CHECK(label.text == "Ahora");
        CHECK(title.role == "text"); // as in English
        Translations::SwitchLanguageTo(LanguageCode::EN);
        CHECK(label.text == "Now");
        CHECK(english.IsActive());
    }
    Preferences::Remove("Language");
}

TEST_CASE("a sign in the world wears the picture of the language") {
    const TestFolder data;
    TestScreen screen;
    Translations::SwitchLanguageTo(LanguageCode::EN);
    Object& object = Object::Create("Sign");
    const auto material = std::make_shared<Material>();
    material->name = "board";
    object.Add<MeshRenderer>().parts = {{nullptr, material}};
    TextureLocalizer& sign = object.Add<TextureLocalizer>();
    sign.textureName = "exit";
    sign.material = "board";
    // The path is built from the language's name and textureName, "Arabic" and "exit". The log
    // shows that the switch itself made the sign look for its picture.
    Translations::SwitchLanguageTo(LanguageCode::AR);
    CHECK(screen.game.Logged("textures/Arabic/exit")); // which nobody has painted
    Preferences::Remove("Language");
}

TEST_CASE("praise changes its words") {
    TestScreen screen;
    // The index is shared by the whole program, so it is set back to make the order predictable.
    // Three phrases take turns and the fourth call is back at the first.
    StringVault::CurrentVaultIndex = 0;
    for (const char* praise : {"Nice pass!", "Clean move!", "Well driven!", "Nice pass!"})
        CHECK(StringVault::GetString("Nice pass!") == praise);
    CHECK(StringVault::GetString("In the lead") == "In the lead");
}

TEST_CASE("recorded speech is found by voice, language and text") {
    const TestFolder data;
    TestScreen screen;
    const std::string longest(100, 'a');
    // Up to 100 characters the text itself is the last part of the key. With 101 it is replaced by
    // 64 characters, which keeps the length of keys bounded.
    CHECK(TextToSpeech::GetKeyWLang(longest) == "Narrator/EN/" + longest);
    CHECK(TextToSpeech::GetKeyWLang(longest + 'a').size() == std::string("Narrator/EN/").size() + 64);
    int calls = 0;
    for (const LanguageCode language : Localization::Languages)
        for (const auto& [text, isRecorded] : {std::pair("Last lap", true), {"../../secret", false}}) {
            Translations::SwitchLanguageTo(language);
            // The callback runs after this loop has moved on, so isRecorded is copied into it,
            // while calls lives on in the test. A text that would lead out of the folder gets a
            // null clip, but its callback still comes.
            TextToSpeech::GetAudioClip(text, [&, isRecorded](const SoundPtr& speech) {
                ++calls;
                CHECK(bool(speech) == isRecorded);
            });
        }
    // No callback may run inside GetAudioClip. Two frames later all six are there, from three
    // languages with two texts each.
    CHECK(calls == 0);
    screen.game.Run(2);
    CHECK(calls == 6);
    Preferences::Remove("Language");
}

TEST_CASE("lines of a spreadsheet are cut into fields") {
    struct Case {
        const char* line;
        CSVLoader::Row fields;
    };
    // A comma inside quotes belongs to the field, and a quote left open runs to the end of the
    // line. A comma at the end adds no field, so ",,," gives three and not four. Curly quotes
    // become plain ones that stay in the text, and an empty line has no fields at all.
    const Case cases[] = {
        {"a,\"b,c\",d", {"a", "b,c", "d"}}, {"a,b,", {"a", "b"}},         {"\"abc", {"abc"}}, {",,,", {"", "", ""}},
        {"“a”,b", {"\"a\"", "b"}},          {"\"a\"\"b\"", {"a", "b\""}}, {"", {}},
    };
    for (const Case& now : cases) {
        CAPTURE(now.line);
        CHECK(CSVLoader::FilterLine(now.line) == now.fields);
    }
    CSVLoader sheet;
    // Of the four lines in each text three count as rows, and only two when skipping is asked for.
    // Windows line ends and a line end after the last row make no difference.
    for (const auto& [skips, rows] : {std::pair(false, 3), {true, 2}})
        for (const char* text : {"a,b\n\n,,,\nc", "a,b\r\n\r\n,,,\r\nc\r\n"}) {
            sheet.Load(text, skips);
            CHECK(sheet.rowsCount() == rows);
            CHECK(sheet.GetRow(0) == CSVLoader::Row{"a", "b"});
        }
}
