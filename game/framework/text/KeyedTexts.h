#pragma once

#include "platform/base/Describe.h"

#include <map>
#include <string>
#include <vector>

namespace framework {

/// A table of texts that exist in several versions: languages, or variants. A text is its own key, so a new one works
/// at once; it enters the table as it is, to be translated later.
class KeyedTexts {
public:
    struct Item {
        std::string Key;
        std::vector<std::string> Strings; // one for each version
        std::string Description;          // where it was first asked for

        bool NeedCleanup() const; // nobody has to translate it

        static void Describe(::Description<Item>& item);
    };
    std::vector<Item> Items; // the table; what code adds lasts for the run

    /// The text in one of so many versions. A missing key comes back as it is and is added, or with `missing` behind
    /// it.
    std::string Get(std::string_view key, std::string_view description, int version, int versions, bool addIfNotExists,
                    std::string_view missing);

    /// Adds the key or changes its texts. True when that made a difference.
    bool Put(std::string_view key, const std::vector<std::string>& values, std::string_view description);

    static bool StrHaveNoContext(std::string_view text); // nothing but punctuation
    static bool StrIsNumOrTimeOrDistance(std::string_view text);
    static bool StrIsCapsName(std::string_view text); // "OK", "BMW i8": mostly capitals

    static void Describe(::Description<KeyedTexts>& texts);

private:
    Item* Find(std::string_view key);

    std::map<std::string, std::size_t, std::less<>> places; // in Items, of the first `known` ones
    std::size_t known = 0;
};

} // namespace framework
