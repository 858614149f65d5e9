#pragma once

#include "platform/ui/UILabel.h"

namespace framework {

/// A label that shows its text in other letters than it was written: "GO" for "Go". The text itself stays.
class UniversalText final : public UILabel {
public:
    enum class CharCase { normal, lower, upper, titleCase, sentenceCase };
    CharCase charCase = CharCase::normal;

    static std::string InCase(std::string_view text, CharCase charCase); // its Latin letters

    // For places that draw letter by letter from left to right; labels need neither.
    std::string ArabicFixedStr() const; // in the lines that it takes here
    static std::string HindiFixer(std::string_view text);

    static void Describe(Description<UniversalText>& label);

protected:
    const std::string& ShownText() const override;

private:
    mutable std::string source, cased;
    mutable CharCase casedAs = CharCase::normal;
};

} // namespace framework
