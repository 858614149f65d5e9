#pragma once

#include "platform/scene/Object.h"

#include <functional>

class UILabel;

/// What the marking service is told to do with a text: a row of the table PromptList.
struct PromptItem {
    std::string Name;
    std::string System; // how it is to answer
    std::string User;   // stands before the text

    static void Describe(Description<PromptItem>& item);
};

/// A text that was marked: a row of the table MarkedTextList, or one that the service has answered in this run.
struct MarkedArabicItem {
    std::string Text, Prompt, MarkedText;

    static void Describe(Description<MarkedArabicItem>& item);
};

/// Has Arabic texts marked by the service that ApplicationConfig names, as speech wants them: without vowel marks a
/// voice has to guess. Its key comes from the environment, as TOLVANE_MARKING_KEY; without one every request fails at
/// once, but for texts that are in the table. As a component it is a button that does so with a label.
class MarkingManager final : public Component {
public:
    Ref<UILabel> label;

    void OnClick();

    using GetText = std::function<void(const std::string& markedText)>; // only called when it went well

    /// What was marked before isn't sent again.
    static RoutineHandle GetMarked(std::string text, std::string prompt, GetText getText);
    static std::vector<MarkedArabicItem>& MarkedTextList();

    static void Describe(Description<MarkingManager>& button);
};
