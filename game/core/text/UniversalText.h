#pragma once

#include "platform/ui/UILabel.h"

/// A label that shows its text in other letters than it was written: "GO" for "Go". The text itself stays.
class UniversalText final : public UILabel {
public:
    enum class CharCase { normal, lower, upper, titleCase, sentenceCase };
    CharCase charCase = CharCase::normal;

    static std::string InCase(std::string_view text, CharCase charCase); // its Latin letters

    static void Describe(Description<UniversalText>& label);

protected:
    const std::string& ShownText() const override;

private:
    mutable std::string source, cased;
    mutable CharCase casedAs = CharCase::normal;
};
