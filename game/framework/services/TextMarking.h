#pragma once

#include "platform/scene/Routine.h"

#include <functional>
#include <string>
#include <vector>

namespace framework {

/// What a text service is told to do with a text: a row of the table PromptList.
struct PromptItem {
    std::string Name;
    std::string System; // how it is to answer
    std::string User;   // stands before the text

    // How the result is to be spoken.
    float SoundStability = 0.5f, SoundSimilarity = 0.75f, SoundStyle = 0, SoundSpeed = 1;
    bool UseSpeakerBoost = true;

    static const std::vector<PromptItem>& All();
    static std::vector<std::string> GetItemsNames();
    static const PromptItem* Find(std::string_view name); // null when there is none
    static int GetIndex(std::string_view name);           // -1 when there is none
    static bool HasMarking(std::string_view name);

    static void Describe(Description<PromptItem>& item);
};

/// A text that was marked in this run; it isn't sent again.
struct MarkedArabicItem {
    std::string FixedText; // its beginning, for lists that draw letter by letter
    std::string Text, MarkedText, LastGenText, Prompt;
};

class MarkedTextList {
public:
    static inline std::vector<MarkedArabicItem> Items;

    static MarkedArabicItem* Find(std::string_view text, std::string_view prompt);
    static MarkedArabicItem& AddText(std::string text, std::string markedText, std::string prompt);
    static std::string GetLastGenText(std::string_view text, std::string_view prompt); // empty when there is none
    static void SetLastGenText(std::string_view text, std::string_view prompt, const std::string& markedText);
};

/// Has Arabic texts marked by the service that ApplicationConfig names. Its key comes from the environment, as
/// TOLVANE_MARKING_KEY; without one every request fails at once.
class MarkingManager {
public:
    static bool HasKey();

    using GetText = std::function<void(const std::string& markedText)>; // only called when it went well

    static RoutineHandle GetArabicMarking(std::string text, std::string prompt, GetText getText);
    static RoutineHandle GetArabicMarking(std::string text, GetText getText); // with the prompt of ApplicationConfig
    static RoutineHandle GetMarked(std::string text, std::string prompt, GetText getText); // or the one known already

    static std::string CreateRequestBody(std::string_view text, std::string_view prompt);
    static std::string ProcessResponse(std::string_view response); // empty when there is no text in it
};

} // namespace framework
