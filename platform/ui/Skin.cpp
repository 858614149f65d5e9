#include "platform/ui/Skin.h"

#include "platform/base/Table.h"

#include <stdexcept>

namespace {

struct TextEntry {
    std::string font;
    float size = 0, boldness = 0;

    static void Describe(Description<TextEntry>& text) {
        text.Fields<&TextEntry::font, &TextEntry::size, &TextEntry::boldness>();
    }
};

struct SkinTable {
    std::map<std::string, std::vector<std::string>> fonts;
    std::map<std::string, TextEntry> texts;
    std::map<std::string, Skin::PlateLook> plates;
    std::map<std::string, std::string> sounds;

    static void Describe(Description<SkinTable>& skin) {
        using S = SkinTable;
        skin.Fields<&S::fonts, &S::texts, &S::plates, &S::sounds>();
    }
};

/// The roles with the fonts that they stand for, made when the first text is.
std::map<std::string, Skin::TextRole> MakeTexts(const SkinTable& skin) {
    static std::map<std::string, std::unique_ptr<Font>> fonts; // texts that exist go on using theirs
    std::map<std::string, Skin::TextRole> texts;
    for (const auto& [name, text] : skin.texts) {
        std::unique_ptr<Font>& font = fonts[text.font];
        if (!font) {
            std::vector<std::filesystem::path> files;
            for (const std::string& file : skin.fonts.at(text.font))
                files.push_back(Content::Find(Content::Kind::Font, file));
            for (const std::string& file : Content::NamesOf(Content::Kind::Font, "scripts/")) // names from everywhere
                files.push_back(Content::Find(Content::Kind::Font, file));
            font = std::make_unique<Font>(files);
        }
        texts[name] = {font.get(), text.size, text.boldness};
    }
    return texts;
}

template <class Role>
const Role& FindRole(const std::map<std::string, Role>& roles, std::string_view name, const char* kind) {
    const auto found = roles.find(std::string(name));
    if (found != roles.end()) return found->second;
    if (roles.empty()) throw std::runtime_error("the content has no skin");
    Debug::LogError("the skin has no ", kind, " \"", name, '"');
    return roles.begin()->second;
}

} // namespace

void Skin::PlateLook::Describe(Description<PlateLook>& plate) {
    using P = PlateLook;
    plate.Fields<&P::picture, &P::color, &P::text, &P::strip, &P::icon>();
}

const Skin::TextRole& Skin::Text(std::string_view role) {
    static std::map<std::string, TextRole> texts;
    if (texts.empty()) texts = MakeTexts(Table<SkinTable>("skin"));
    return FindRole(texts, role, "text");
}

const Skin::PlateLook& Skin::Plate(std::string_view look) {
    return FindRole(Table<SkinTable>("skin").plates, look, "plate");
}

const std::string& Skin::Sound(std::string_view role) {
    return FindRole(Table<SkinTable>("skin").sounds, role, "sound");
}
