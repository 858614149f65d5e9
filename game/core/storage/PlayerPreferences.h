#pragma once

#include "game/core/storage/TypedKeyText.h"
#include "platform/scene/Event.h"

struct Image;

/// What the game remembers about each player: settings, progress, choices. Each player who signs in on this machine has
/// a profile of his own, named by his user id; the profile "Common" holds what they share.
///
/// The current profile changes when somebody signs in, so don't keep its values in components.
class PlayerPrefsWrapper {
public:
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetString(std::string_view key, std::string_view value);

    /// `otherwise` when the key is missing, holds another kind, or was changed outside the game.
    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetString(std::string_view key, std::string_view otherwise = "");

    /// For small pictures.
    static void SetIcon(std::string_view key, const Image& picture);
    static Image GetIcon(std::string_view key, const Image& otherwise);

    static bool HasKey(std::string_view key);
    static void DeleteKey(std::string_view key);

    /// Raised with the key of a value that was set, and with an empty one when another player has come, with his own.
    static inline Event<std::string> OnChanged;

    static void Save(); // to the disk now; it also happens every few seconds and when the player leaves the game

    /// For what grows in all games that run together: `work` finds the newest values of these keys, and what it changes
    /// is on the disk before another game can look.
    static void ChangeNewest(std::initializer_list<std::string_view> keys, const std::function<void()>& work);
    static void ChangeNewest(std::string_view profile, std::initializer_list<std::string_view> keys,
                             const std::function<void()>& work);

    // ---- Profiles ----
    static std::string GetCurrentProfile(); // "Profile1" until somebody has signed in
    static void SelectProfile(std::string_view profile);

    static void SetIntToProfile(std::string_view profile, std::string_view key, int value);
    static void SetFloatToProfile(std::string_view profile, std::string_view key, float value);
    static void SetStringToProfile(std::string_view profile, std::string_view key, std::string_view value);
    static void SetIconToProfile(std::string_view profile, std::string_view key, const Image& picture);
    static int GetIntFromProfile(std::string_view profile, std::string_view key, int otherwise = 0);
    static float GetFloatFromProfile(std::string_view profile, std::string_view key, float otherwise = 0);
    static std::string GetStringFromProfile(std::string_view profile, std::string_view key,
                                            std::string_view otherwise = "");
    static bool HasKeyInProfile(std::string_view profile, std::string_view key);
    static void DeleteKeyFromProfile(std::string_view profile, std::string_view key);

    /// A value given as text; pictures are kept this way. False when the text is no such number.
    static bool SetValue(std::string_view profile, std::string_view key, DataType type, std::string_view text);

    /// Until it is unlocked, what the current player gets is remembered, and then goes to whoever is the current one by
    /// that time, too.
    static void Lock(bool lock);

    // ---- Whole profiles as one text, see TypedKeyText.h ----
    static std::string Dump(std::string_view profile);
    static bool Validate(std::string_view data);                      // else LastError() says why
    static void Set(std::string_view profile, std::string_view data); // in place of all that it held
    static void Merge(std::string_view profile, std::string_view data);
    static void DeleteAll(std::string_view profile);
    static void DeleteAll(); // everything that the game keeps in preferences
    static const std::string& LastError();
};

/// What the player sets while its object is there stays his when it turns out meanwhile who he is.
class LockWhileOpen final : public Component {
public:
    static void Describe(Description<LockWhileOpen>&) {}

    void OnEnable() override { PlayerPrefsWrapper::Lock(true); }
    void OnDisable() override { PlayerPrefsWrapper::Lock(false); }
};

/// Switches its object off when a text of the player has a certain value by the time it appears.
class DisableWhenPrefs final : public Component {
public:
    std::string key, disableAt;

    static void Describe(Description<DisableWhenPrefs>& component);

    void OnEnable() override;
};
