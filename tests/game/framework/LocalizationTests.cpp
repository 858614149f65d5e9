/*
 * Checks how a text finds its form in a language: first the language tables and the tests of
 * single texts, then lookup through Localization, then the components that repaint labels, objects
 * and pictures. Localization and StringVault are called statically, so a case compares counts or
 * sets the language itself instead of assuming a fresh start. SetCurrentLanguage tells listeners,
 * stores the number in Preferences under "CurrentLanguage", and has the localizers repaint within
 * the same call. The two cases that end in Arabic remove that preference again. The last cases
 * cover StringVault's variants and the cutting of spreadsheet lines.
 */
#include "game/framework/text/CsvLoader.h"
#include "game/framework/text/Localizers.h"
#include "game/framework/text/StringVault.h"

#include "platform/device/Preferences.h"
#include "platform/render/MeshRenderer.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

using namespace framework;

namespace {

// Two cases rest on its having no texts: GetString gives an empty text for a key that does exist,
// and a stored preference for it starts the game in English. Adding texts for this language would
// break both.
constexpr LanguageCode French{83}; // which nobody has translated into

// Both handlers write into one string, so a single comparison checks the order of the calls as
// well as their values. Before must still see the old language as current, and After must already
// see the new one: a change from EN to AR reads "EN>AR AR ".
class LanguageListener final : public Component {
public:
    std::string heard;
    void Before(LanguageCode next) { heard += Text(NameOf(Localization::CurrentLanguage()), '>', NameOf(next), ' '); }
    void After() { heard += Text(NameOf(Localization::CurrentLanguage()), ' '); }
    static void Describe(Description<LanguageListener>&) {}
};

} // namespace

TEST_CASE("languages have their names, codes and directions") {
    struct Case {
        int number;
        const char *codeName, *name;
        bool isRightToLeft;
    };
    // AR and AR_QA share the name "Arabic", so a name doesn't lead back to one code. The lookup
    // from name to code further down has to settle for AR, number 5, not 20.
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
    // The named constants are pinned to their numbers because the number is what gets stored in
    // Preferences; renumbering would change the meaning of a stored choice.
    CHECK(LanguageCode::FIL == LanguageCode(80));
    CHECK(LanguageCode::UR == LanguageCode(191));
    CHECK(ToLanguageString(LanguageCode(206)) == "unknown");

    // The game is needed for its log: an unknown name isn't refused but answered with English, and
    // the log line is the sign that this happened.
    TestGame game;
    CHECK(ToLanguageCode("Arabic") == LanguageCode::AR);
    CHECK(NameOf(ToLanguageCode("Zhuang")) == "ZA");
    CHECK(ToLanguageCode("Klingon") == LanguageCode::EN);
    CHECK(game.Logged("not able to find language Klingon"));
}

TEST_CASE("it is known which texts need no translation") {
    struct Case {
        const char* text;
        bool isEmpty, isNumber, isName;
    };
    // The three answers are independent, so a text may have several. "5 km" is a distance but no
    // name because of its small letters, "-.-" counts as empty and as a name, and "inf" must not
    // pass as a number although common number parsers accept it. Digits at the start aren't enough
    // either, as "12 cones" shows.
    for (const Case& now : {Case{"Play", false, false, false},
                            {"12:30 PM", false, true, true},
                            {"5 KM", false, true, true},
                            {"5 km", false, true, false},
                            {"-.-", true, false, true},
                            {"OK", false, false, true},
                            {"BMw", false, false, true},
                            {"Go on", false, false, false},
                            {"inf", false, false, false},
                            {"1,250.5", false, true, true},
                            {"12 cones", false, false, false}}) {
        CAPTURE(now.text);
        CHECK(KeyedTexts::StrHaveNoContext(now.text) == now.isEmpty);
        CHECK(KeyedTexts::StrIsNumOrTimeOrDistance(now.text) == now.isNumber);
        CHECK(KeyedTexts::StrIsCapsName(now.text) == now.isName);
    }
}

TEST_CASE("a text is found in each language, and a new one is kept for translators") {
    const TestFolder data;
    TestScreen screen;
    struct Case {
        const char* key;
        LanguageCode language;
        bool adds;
        const char* text;
        std::size_t added;
    };
    // The store may already hold items, so growth is measured from this count and not from zero.
    const std::size_t count = Localization::Items().size();
    // The order of the rows matters, since a text added by one is found by the next. "Brake later"
    // is first refused with a message and not stored, then stored and answered with its own key,
    // then found in Hindi without being added again, so the growth stays at 1. Blank texts, dots
    // and "5 KM" are answered without being stored.
    for (const Case& now : {Case{"First", LanguageCode::EN, true, "First", 0},
                            {"First", LanguageCode::AR, true, "الأول", 0},
                            {"First", French, true, "", 0},
                            {" ", LanguageCode::EN, true, "", 0},
                            {"...", LanguageCode::EN, true, "", 0},
                            {"5 KM", LanguageCode::AR, true, "5 KM", 0},
                            {"Brake later", LanguageCode::AR, false, "Brake later - localization item is missing.", 0},
                            {"Brake later", LanguageCode::AR, true, "Brake later", 1},
                            {"Brake later", LanguageCode::HI, false, "Brake later", 1}}) {
        CAPTURE(now.key);
        CHECK(Localization::GetString(now.key, "", now.language, now.adds) == now.text);
        CHECK(Localization::Items().size() == count + now.added);
    }
    // A new item gets a place for each language at once, so translators have a slot to fill, and
    // it is marked for cleaning up.
    CHECK(Localization::Items().back().Strings.size() == Localization::Languages().size());
    CHECK(Localization::Items().back().NeedCleanup());
    CHECK(Localization::GetKeyFromArabic("الثاني") == "Second");
    CHECK(Localization::GetKeyFromArabic("?") == "");

    // PutString tells whether it changed anything: a new key does, the same texts again don't, and
    // a longer list that fills the empty Arabic place does. Until that place is filled, the Arabic
    // lookup falls back to the key.
    CHECK(Localization::PutString("Lights", {"Lights"}));
    CHECK(!Localization::PutString("Lights", {"Lights"}));
    CHECK(Localization::GetString("Lights", "", LanguageCode::AR) == "Lights"); // nobody has translated it
    CHECK(Localization::PutString("Lights", {"Lights", "الأضواء"}));
    CHECK(screen.game.Logged("Lights - old: new:الأضواء"));
    CHECK(Localization::GetString("Lights", "", LanguageCode::AR) == "الأضواء");
}

TEST_CASE("a change of language is told before and after, and remembered") {
    const TestFolder data;
    // N stands for nothing stored and leads to English. The preference is written before the
    // screen is made, because the check is about the language a new game starts with.
    for (const auto& [stored, first] : {std::pair(LanguageCode::N, LanguageCode::EN),
                                        {LanguageCode::HI, LanguageCode::HI},
                                        {French, LanguageCode::EN}}) {
        if (stored != LanguageCode::N) Preferences::Set("CurrentLanguage", int(stored));
        TestScreen screen;
        CHECK(Localization::CurrentLanguage() == first);
    }
    TestScreen screen;
    LanguageListener& listener = Object::Create("Listener").Add<LanguageListener>();
    Localization::OnPreLanguageChanged.Listen(listener, &LanguageListener::Before);
    Localization::OnLanguageChanged.Listen(listener, &LanguageListener::After);
    // Of these four calls one is a change. English is already current, as the French preference
    // left by the loop falls back to it; index 1 is Arabic; -1 and 5 are ignored and leave the
    // index at 1.
    Localization::SetCurrentLanguage(LanguageCode::EN);
    Localization::SetCurrentLanguageIndex(1);
    Localization::SetCurrentLanguageIndex(-1);
    Localization::SetCurrentLanguageIndex(5);
    CHECK(listener.heard == "EN>AR AR ");
    CHECK(Localization::CurrentLanguageIndex() == 1);
    CHECK(Preferences::Get("CurrentLanguage") == int(LanguageCode::AR));
    Preferences::Remove("CurrentLanguage");
}

TEST_CASE("labels, objects and pictures follow the language") {
    const TestFolder data;
    TestScreen screen;
    Localization::SetCurrentLanguage(LanguageCode::EN);
    // The label gets its text before the localizer is added, and the reference to the label lets
    // the case read and overwrite what is shown.
    const auto label = [](const char* text) -> UILabel& {
        Object& object = Object::Create("Label");
        UILabel& made = object.Add<UILabel>();
        made.text = text;
        object.Add<UITextLocalizer>();
        return made;
    };
    UILabel &first = label("First"), &number = label("12");
    Object& english = Object::Create("English");
    Object& holder = Object::Create("Objects");
    holder.Add<ObjectLocalizer>().list = {{english, LanguageCode::EN}};
    Object& arrow = Object::Create("Arrow");
    UITexture& picture = arrow.Add<UITexture>();
    UIAlignLocalizer& align = holder.Add<UIAlignLocalizer>();
    align.images = {picture};
    // The second rotation is for languages read from the right. A quarter turn about z takes the
    // up vector (0, 1) to (-1, 0), which is why Up().x is expected to be -1 in Arabic and Up().y
    // to be 1 in English.
    align.rotateLocalizers = {{arrow, Quaternion(), Quaternion::Euler({0, 0, 90})}};
    screen.game.Run();

    // The second round shows that mirroring and turning are undone and can be done again, and
    // don't add up from one change to the next.
    for (int round = 0; round < 2; ++round) {
        Localization::SetCurrentLanguage(LanguageCode::AR);
        screen.game.Run();
        CHECK(first.text == "الأول");
        CHECK(number.text == "12");
        CHECK(!english.IsActive());
        CHECK(picture.part.low.x == 1);
        CHECK(arrow.Up().x == doctest::Approx(-1));
        // A text written from outside is taken as a new key at the next frame. It replaces "First"
        // for good, so the return to English shows "Second".
        first.text = "Second"; // somebody else writes
        screen.game.Run();
        CHECK(first.text == "الثاني");
        // Urdu is read from the right too, so a change from Arabic must leave the picture
        // mirrored, not flip it once more.
        Localization::SetCurrentLanguage(LanguageCode::UR);
        CHECK(picture.part.low.x == 1);
        Localization::SetCurrentLanguage(LanguageCode::EN);
        CHECK(first.text == "Second");
        CHECK(english.IsActive());
        CHECK(picture.part.low.x == 0);
        CHECK(arrow.Up().y == doctest::Approx(1));
        first.text = "First";
        screen.game.Run();
    }
}

TEST_CASE("a sign in the world wears the picture of the language") {
    const TestFolder data;
    TestScreen screen;
    // English comes first so that the step to Arabic is a real change; setting the current
    // language again tells nobody.
    Localization::SetCurrentLanguage(LanguageCode::EN);
    Object& object = Object::Create("Sign");
    const auto material = std::make_shared<Material>();
    material->name = "board";
    object.Add<MeshRenderer>().parts = {{nullptr, material}};
    TextureLocalizer& sign = object.Add<TextureLocalizer>();
    sign.textureName = "exit";
    // The sign looks for its material by name among the renderer's parts, and the logged path is
    // built from the language's name and textureName. The mesh plays no part and may be null.
    sign.material = "board";
    Localization::SetCurrentLanguage(LanguageCode::AR);
    CHECK(screen.game.Logged("textures/Arabic/exit")); // which nobody has painted
    Preferences::Remove("CurrentLanguage");
}

TEST_CASE("the vault holds variants of texts") {
    TestScreen screen;
    CHECK(StringVault::GetString("Pause") == "Pause");
    // The number picks a variant. One beyond the list, such as 7, falls back to the first, and an
    // unknown key is either reported or, by default, added with room for two variants.
    CHECK(StringVault::GetString("Pause", "", 1) == "Time stands still until you go on.");
    CHECK(StringVault::GetString("Pause", "", 7) == "Pause");
    CHECK(StringVault::GetString("Resume now", "", 0, false) == "Resume now - string vault item is missing.");
    CHECK(StringVault::GetString("Resume now") == "Resume now");
    CHECK(StringVault::Items().back().Strings.size() == 2);
}

TEST_CASE("lines of a spreadsheet are cut into fields") {
    struct Case {
        const char* line;
        CSVLoader::Row fields;
    };
    // A comma ends a field and nothing is added after the last one, so "a,b," has two fields and
    // ",,," three empty ones. An unclosed quote runs to the end of the line, and curly quotes turn
    // into plain quote characters that belong to the text.
    const Case cases[] = {
        {"a,\"b,c\",d", {"a", "b,c", "d"}}, {"a,b,", {"a", "b"}},         {"\"abc", {"abc"}}, {",,,", {"", "", ""}},
        {"“a”,b", {"\"a\"", "b"}},          {"\"a\"\"b\"", {"a", "b\""}}, {"", {}},
    };
    for (const Case& now : cases) {
        CAPTURE(now.line);
        CHECK(CSVLoader::FilterLine(now.line) == now.fields);
    }
    CSVLoader sheet;
    // An empty line doesn't count as a row, whatever the flag. The line ",,," does count unless
    // skipping is on, which gives 3 rows or 2, and it is also the widest with 3 fields against 2.
    // The same sheet is loaded repeatedly, so Load has to drop the earlier rows.
    for (const auto& [skips, rows] : {std::pair(false, 3), {true, 2}})
        for (const char* text : {"a,b\n\n,,,\nc", "a,b\r\n\r\n,,,\r\nc\r\n"}) {
            sheet.Load(text, skips);
            CHECK(sheet.rowsCount() == rows);
            CHECK(sheet.GetRow(0) == CSVLoader::Row{"a", "b"});
            CHECK(sheet.maxWidth() == (skips ? 2 : 3));
        }
}
