#pragma once

#include "platform/scene/Object.h"

#include <functional>
#include <map>

class UILabel;

/// What the marking service is told to do with a text: a row of the table PromptList.
struct PromptItem {
    std::string Name;
    std::string System; // how it is to answer
    std::string User;   // stands before the text

    static void Describe(Description<PromptItem>& item);
};

/// Has Arabic texts marked by the service that ApplicationConfig names, as speech wants them: without vowel marks a
/// voice has to guess. Its key comes from the environment, as TOLVANE_MARKING_KEY; without one every request fails at
/// once. As a component it is a button that does so with a label, for who has a key.
class MarkingManager final : public Component {
public:
    Ref<UILabel> label;

    void OnCreate() override;
    void OnClick();

    using GetText = std::function<void(const std::string& markedText)>; // only called when it went well

    /// What was marked in this run isn't sent again.
    static RoutineHandle GetMarked(std::string text, std::string prompt, GetText getText);
    static inline std::map<std::pair<std::string, std::string>, std::string> MarkedTextList; // by text and prompt

    static void Describe(Description<MarkingManager>& button);
};
