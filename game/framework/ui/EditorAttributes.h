#pragma once

#include "platform/base/Content.h"

// What an editor of scenes may want to know about a field, to be kept beside it:
//
//     static constexpr MinMaxAttribute outPercentLimits{0, 1};

namespace framework {

/// A number between two limits.
struct MinMaxAttribute {
    float MinLimit, MaxLimit;
    bool ShowEditRange = false, ShowDebugValues = true;
};

/// The name of something in the content.
struct ResourceAssetAttribute {
    Content::Kind type;
    std::string_view searchFolder = {};
};

/// A text that is to be translated, and what a translator should know about it.
struct LocalizeAttribute {
    std::string_view description = {};
};

struct LanguageEnumAttribute {}; // one of Localization::Languages()
struct DefineToggleAttribute {}; // a switch for the whole build

} // namespace framework
