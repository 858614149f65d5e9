/*
 * Checks what the game stores, from the text of a number to whole profiles that survive a killed
 * process. There are three layers: Preferences holds the plain values, EncryptedPlayerPrefs adds
 * two entries to each value by which changes are noticed, and PlayerPrefsWrapper puts the name of
 * the current profile before each key and keeps a list of the profile's keys. Tests write to a
 * lower layer to imitate a change from outside and read through a higher one. Values are held in
 * memory, so FreshMachine::ReadAgain is needed before the file counts again.
 */
#include "game/core/FloatText.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/core/storage/PlayerProgress.h"
#include "game/core/storage/StoredDefaults.h"
#include "platform/device/Preferences.h"
#include "platform/render/Image.h"
#include "tests/support/KillWhileSaving.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestGame.h"

using Player = PlayerPrefsWrapper;
using Checked = EncryptedPlayerPrefs;

namespace {

/// A machine on which nobody has played yet.
struct FreshMachine {
    // This runs once the folder and the game exist, and the destructor runs before they go, so
    // both calls find a place to work on.
    FreshMachine() { Player::DeleteAll(); }
    ~FreshMachine() { Player::DeleteAll(); }

    /// As if the game had been started anew.
    void ReadAgain() const {
        // Preferences are read when they are first asked for in a folder. Asking in another folder
        // drops what is in memory, so after the way back the next access reads the file again. The
        // result of Has is of no interest.
        Files::SetFolder(folder.path / "other");
        Preferences::Has("");
        Files::SetFolder(folder.path);
    }

    TestFolder folder;
    TestGame game;
};

/// Notes which values have changed.
class Reader final : public Component {
public:
    std::string heard;

    // The space after each key keeps repeats countable, and an empty key shows as a space of its
    // own.
    void Hear(std::string key) { heard += key + ' '; }

    static void Describe(Description<Reader>&) {}
};

} // namespace

TEST_CASE("numbers are stored with seven digits") {
    CHECK(FloatText(2.5f) == "2.5");
    CHECK(FloatText(0.1f) == "0.1");
    CHECK(FloatText(-1.0f / 3) == "-0.3333333");
    // Seven digits just fit and stay plain. Two more are rounded to seven and written with an
    // exponent, which always has a sign and at least two digits here.
    CHECK(FloatText(1234567) == "1234567");
    CHECK(FloatText(123456789) == "1.234568E+08");
    CHECK(FloatText(0.00001f) == "1E-05");
}

TEST_CASE("a preference that was changed outside the game reads as missing") {
    const FreshMachine machine;
    Checked::SetInt("stars", 5);
    Checked::SetFloat("volume", 1.2341f);
    Checked::SetString("name", "");
    CHECK(Checked::GetInt("stars", 7) == 5);
    CHECK(Checked::GetString("name", "nobody") == "");
    // The kind of value counts as well, so a number can't be read as a text and the default comes
    // back.
    CHECK(Checked::GetString("stars", "none") == "none");
    CHECK(Checked::GetInt("missing", 3) == 3);
    CHECK(Preferences::Get("stars_encryption_check", "").size() == 32);

    // Writing below the checking layer leaves its two extra entries as they were. They no longer
    // fit the 6, so reading gives the default, while HasKey only asks whether there is an entry.
    Preferences::Set("stars", 6);
    CHECK(Checked::GetInt("stars", 7) == 7);
    CHECK(Checked::HasKey("stars"));
    // A failed reading deletes nothing, so the value is back as soon as the number fits again.
    Preferences::Set("stars", 5);
    CHECK(Checked::GetInt("stars", 7) == 5);
    // The entry that says which key was used may hold any number after a change from outside. A
    // wrong one must lead to the default and not to a reading outside the list of keys.
    for (const int number : {-1, 6, 1'000'000}) {
        Preferences::Set("stars_used_key", number);
        CHECK(Checked::GetInt("stars", 7) == 7);
    }
    // Fractions are checked by thousandths that are cut and not rounded. 1.2341 and 1.2349 both
    // give 1.234 and pass, while 1.2351 gives 1.235 and fails.
    Preferences::Set("volume", 1.2349f); // the same thousandth
    CHECK(Checked::GetFloat("volume") == 1.2349f);
    Preferences::Set("volume", 1.2351f);
    CHECK(Checked::GetFloat("volume", 9) == 9);

    // All three entries have to go, or a later value would meet the remains of this one.
    Checked::DeleteKey("stars");
    CHECK_FALSE(Preferences::Has("stars"));
    CHECK_FALSE(Preferences::Has("stars_used_key"));
    CHECK_FALSE(Preferences::Has("stars_encryption_check"));
}

TEST_CASE("each player has values of his own") {
    FreshMachine machine;
    CHECK(Player::GetCurrentProfile() == "Profile1");
    Player::SetInt("xp", 1);
    Player::SelectProfile("u1");
    CHECK(Player::GetInt("xp", -1) == -1);
    Player::SetInt("xp", 120);
    // The list names each key with its kind, where 1 is a text, 2 a whole number and 3 a fraction.
    // Dump and deletion depend on it, so it has to be up to date without a call to Save.
    CHECK(Checked::GetString("u1_AllKeys") == "xp.type.2"); // at once, whoever saves it
    Player::SetString("playerName", "Sam");
    // The profile's name is put directly before the key, with nothing between them.
    CHECK(Checked::GetInt("u1xp") == 120);
    CHECK(Player::GetIntFromProfile("Profile1", "xp") == 1);
    CHECK(Player::Dump("u1") == "xp.type.2=value=120-key-playerName.type.1=value=Sam");

    // A key has one kind at a time. The new kind replaces the old one at the same place in the
    // list, so no second "xp" appears.
    Player::SetFloat("xp", 0.5f); // another kind from now on
    CHECK(Player::Dump("u1") == "xp.type.3=value=0.5-key-playerName.type.1=value=Sam");
    Player::DeleteKey("xp");
    CHECK(Player::Dump("u1") == "playerName.type.1=value=Sam");

    // "-key-" separates the entries of a dump. Such a key is reported, but its value is still
    // stored and can be read.
    Player::SetString("a-key-b", "kept");
    CHECK(machine.game.Logged("key a-key-b is invalid it contains -key-"));
    CHECK(Player::GetString("a-key-b") == "kept");
    Player::SetIntToProfile("stranger", "xp", 4);
    CHECK(machine.game.Logged("profile stranger not selected"));

    // The choice of profile is deleted too, so the game is back at the first one.
    Player::DeleteAll();
    Player::Save();
    CHECK_FALSE(Player::HasKeyInProfile("u1", "playerName"));
    CHECK(Player::Dump("u1") == "");
    CHECK(Player::GetCurrentProfile() == "Profile1");
}

TEST_CASE("who shows a player's value hears when it is set, or another player comes") {
    FreshMachine machine;
    Reader& reader = Object::Create("Reader").Add<Reader>();
    // This settles the profile before the listener is added, so only what follows is heard.
    Player::GetCurrentProfile();
    Player::OnChanged.Listen(reader, &Reader::Hear);
    Player::SetInt("xp", 1);
    // Setting the same value again is announced again. A change in a profile that isn't the
    // current one is not.
    Player::SetInt("xp", 1);
    Player::SetIntToProfile("Profile2", "money", 5);
    CHECK(reader.heard == "xp xp ");
    // Another player is announced with an empty key, the bare space in the text below. A listener
    // has to take that as a change of every value.
    Player::SelectProfile("u1");
    Player::SetString("name", "Noura");
    CHECK(reader.heard == "xp xp  name ");
}

TEST_CASE("what a player sets before it is known who he is stays his") {
    FreshMachine machine;
    Player::SetInt("xp", 1);
    // While locked, values go to the current profile as usual and are remembered besides.
    // Unlocking writes them to the profile that is current by then.
    Player::Lock(true);
    Player::SetInt("volume", 3);
    // Only the last value of a key is remembered, at the place of the first, so volume stands
    // before speed with the value 4.
    Player::SetInt("volume", 4);
    Player::SetFloat("speed", 0.5f);
    Player::SelectProfile("u1");
    Player::SetString("language", "es");
    Player::Lock(false);
    Player::SetInt("money", 2);
    // The language was written directly while u1 was current, volume and speed followed when the
    // lock was lifted, and money came after that. The first profile keeps its own copies.
    CHECK(Player::Dump("u1") == "language.type.1=value=es-key-volume.type.2=value=4-key-speed.type.3=value=0.5-key-"
                                "money.type.2=value=2");
    CHECK(Player::Dump("Profile1") == "xp.type.2=value=1-key-volume.type.2=value=4-key-speed.type.3=value=0.5");
    Player::Lock(true);
    Player::Lock(false); // nothing to remember
    CHECK(Player::GetInt("volume") == 4);
    Player::Lock(true);
    // The remembered text contains the separator of a dump and still has to come back whole.
    Player::SetString("playerName", "low-key-racer");
    Player::Lock(false);
    CHECK(Player::GetString("playerName") == "low-key-racer");
}

TEST_CASE("a profile is replaced as a whole or not at all") {
    FreshMachine machine;
    Player::SetInt("xp", 1);
    Player::SetInt("money", 2);
    // In turn these lack a value, lack a kind, have an unknown kind and have a text where a number
    // belongs. The first entry is in order except in the last case, so replacing entry by entry
    // would already have changed xp to 5.
    for (const char* damaged : {"xp.type.2=value=5-key-money", "xp.type.2=value=5-key-money=value=3",
                                "xp.type.2=value=5-key-money.type.x=value=3", "xp.type.2=value=five"}) {
        CAPTURE(damaged);
        CHECK_FALSE(Player::Validate(damaged));
        Player::Set("Profile1", damaged);
        // Comparing the two answers demands exactly one of the two messages.
        CHECK(machine.game.Logged("incorrect") != machine.game.Logged("pair key is not correct"));
        CHECK(Player::GetInt("xp") == 1);
        CHECK(Player::GetInt("money") == 2);
    }
    // Merging changes only the keys that are named, so money stays. A separator at the end is
    // allowed.
    Player::Merge("Profile1", "xp.type.2=value=5-key-");
    CHECK(Player::Dump("Profile1") == "xp.type.2=value=5-key-money.type.2=value=2");
    // The text is split at the first "=value=" only, so the value itself may contain it. Unlike
    // Merge, Set removes the keys that aren't named.
    Player::Set("Profile1", "name.type.1=value=a=value=b-key-");
    CHECK(Player::Dump("Profile1") == "name.type.1=value=a=value=b");
    CHECK_FALSE(Player::HasKey("xp"));
}

TEST_CASE("a killed game keeps the player's data as last saved") {
    const FreshMachine machine;
    constexpr int Keys = 20;
    int last = 0;
    for (int run = 0; run < 100; ++run) {
        // Each save writes one number to all keys, and the next save uses a higher one. A mixture
        // of two saves would therefore show as keys that differ.
        int value = last + 1;
        KillWhileSaving(
            [&] {
                for (int key = 0; key < Keys; ++key) Player::SetInt(Text("key", key), value);
                Player::Save();
                ++value;
            },
            run * 53);
        // Without this the values would come from memory, and the test would say nothing about the
        // file.
        machine.ReadAgain();
        const int saved = Player::GetInt("key0", last);
        // At least one complete save must have arrived in each run, so the number has to grow.
        REQUIRE(saved > last);
        for (int key = 1; key < Keys; ++key) REQUIRE(Player::GetInt(Text("key", key), last) == saved);
        last = saved;
    }
}

TEST_CASE("stored values begin as the table says") {
    const TestFolder folder;
    TestGame game;
    Content::Open(CONTENT);
    using Change = ConfigValue::ChangeType;
    PlayerPrefsWrapper::SetString("kept", "mine");
    PlayerPrefsWrapper::SetString("reset", "mine");
    // A value that exists is kept unless its row says that it is overridden. Texts are converted
    // to the kind of their row, and "many" is no number, so nothing is stored for it.
    ConfigManager::DoConfig(PlayerPrefsWrapper::GetCurrentProfile(),
                            {{"kept", "first"},
                             {"reset", "first", DataType::StringType, Change::AlwayesOverride},
                             {"new", "12", DataType::IntType},
                             {"wrong", "many", DataType::IntType},
                             {"badge", "icons/car", DataType::TextureType},
                             {"no badge", "icons/nothing", DataType::TextureType}});
    CHECK(PlayerPrefsWrapper::GetString("kept") == "mine");
    CHECK(PlayerPrefsWrapper::GetString("reset") == "first");
    CHECK(PlayerPrefsWrapper::GetInt("new") == 12);
    CHECK_FALSE(PlayerPrefsWrapper::HasKey("wrong"));
    CHECK(PlayerPrefsWrapper::GetIcon("badge", {}).width > 1);
    // The picture doesn't exist, so the caller's own comes back, known by its width of 3.
    CHECK(PlayerPrefsWrapper::GetIcon("no badge", Image(3, 2)).width == 3);
}

TEST_CASE("drift paths open one after another") {
    const TestFolder folder;
    TestGame game;
    // The first path is open without anything being stored, and asking must not store it either.
    CHECK(PlayerProgress::IsUnlocked("Qumel_Curve Path_Status"));
    CHECK_FALSE(PlayerPrefsWrapper::HasKey("Qumel_Curve Path_Status"));
    CHECK_FALSE(PlayerProgress::IsUnlocked("Qumel_Eight Path_Status"));
    PlayerProgress::UnlockLevel("Qumel_Eight Path_Status");
    CHECK(PlayerProgress::IsUnlocked("Qumel_Eight Path_Status"));
    // Scores go by the level's name without the path's ending. A level without a score counts as
    // 0.
    CHECK(PlayerProgress::GetScoreForLevel("Qumel_Eight") == 0);
    PlayerProgress::SetScoreForLevel("Qumel_Eight", 12.5f);
    CHECK(PlayerProgress::GetScoreForLevel("Qumel_Eight") == 12.5f);
}

TEST_CASE("a drift path that another game of the player has opened stays open") {
    const FreshMachine machine;
    const std::filesystem::path file = Files::Data() / "preferences.json";
    PlayerProgress::UnlockLevel("Qumel_Eight Path_Status");
    Player::Save();
    // This keeps the file as another running game would have written it. The file is then emptied
    // and read, so this game's memory has no trace of the path.
    const std::string others = Files::Read(file).value();
    Files::Replace(file, "{}");
    machine.ReadAgain();
    CHECK_FALSE(Player::HasKey("Qumel_Eight Path_Status"));
    // There is no ReadAgain after this, so IsUnlocked itself has to look at the file again before
    // it calls a path closed.
    Files::Replace(file, others);
    CHECK(PlayerProgress::IsUnlocked("Qumel_Eight Path_Status"));
}
