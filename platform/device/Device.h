#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The machine that the game runs on, and what its desktop does for a program.
class Device {
public:
    /// 32 hexadecimal digits that stay the same until the system is installed anew, and that say nothing else about it.
    static const std::string& Id();

    static std::string Name();     // as its owner called it
    static std::string Model();    // "LENOVO ThinkPad X1"
    static std::string Hardware(); // what makes it quick: "AMD Ryzen 5 3600 (16301 MB)"
    static std::string System();   // "Debian GNU/Linux 12 (bookworm)"

    /// The player's language in two or three letters, as in "ar".
    static std::string Language();
    static std::string Country(); // "AE", by the language's or the clock's; empty when neither says it

    /// Hands a web or mail address to the desktop's own program for it. False when none took it, for which it waits: call
    /// it on a thread of its own. False also when the address is of another kind: what servers and other players send must
    /// not start anything else.
    static bool OpenAddress(const std::string& address);
    static bool IsAddress(const std::string& text); // of a kind that is opened

    /// A short message beside whatever the player does, where the desktop has such.
    static void Notify(const std::string& title, const std::string& text);

    /// The same for later, whether the game runs then or not. These take the place of all that were given before.
    struct LaterNotice {
        double time = 0; // by the player's clock, in days as in Calendar
        std::string text;
    };
    static void NotifyLater(const std::vector<LaterNotice>& notices);

    /// Whether keys arrive as text, too. Only while the player writes: input methods, which put letters together, keep
    /// keys from the game.
    static void ListenForText(bool listens);

    static inline bool isPlayerAway = false; // in another window

    /// The desktop's keyboard on the screen, for who has no other: its own one, or the program "onboard".
    static bool HasScreenKeyboard();
    static void ShowScreenKeyboard(bool shown);

    /// Where the player writes, in pixels from the window's upper left corner. An input method that puts letters together,
    /// as many languages need one, shows there what it has.
    static void PlaceSuggestions(int x, int y);

    static std::string Clipboard();
    static void SetClipboard(const std::string& text);

    static std::filesystem::path PictureFolder(); // the player's own; it may not exist yet
    static std::string AccountPicture();          // his face on the desktop; empty when he has none there

    /// Lets him choose one of his pictures in a window of his desktop, and waits for as long as he takes: call it on a
    /// thread of its own. Empty: he has chosen none. Nothing at all: the desktop has no such window.
    static std::optional<std::string> PickPicture();
};
