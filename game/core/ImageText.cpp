#include "game/core/ImageText.h"

#include "platform/base/Base64.h"
#include "platform/base/Debug.h"
#include "platform/base/Numbers.h"

namespace {

constexpr std::string_view WidthMark = "imageW", HeightMark = "imageH";
constexpr int LargestSide = 4096;

/// Takes the number before a mark off the text.
int TakeSide(std::string_view& text, std::string_view mark, const char* name) {
    const std::size_t end = text.find(mark);
    if (end == text.npos) throw std::runtime_error(Text("no image ", name, " in data"));
    const std::optional<int> side = ReadNumber<int>(text.substr(0, end));
    if (!side || *side < 1 || *side > LargestSide)
        throw std::runtime_error(Text("the image ", name, " in data is damaged"));
    text.remove_prefix(end + mark.size());
    return *side;
}

} // namespace

std::string ImageToText(const Image& image) {
    return Text(image.width, WidthMark, image.height, HeightMark, ToBase64(image.ToPng()));
}

bool ImageFromText(Image& image, std::string_view text) {
    try {
        if (text.empty()) throw std::runtime_error("empty data");
        const int width = TakeSide(text, WidthMark, "width"), height = TakeSide(text, HeightMark, "height");
        const std::optional<std::string> png = FromBase64(text);
        if (!png) throw std::runtime_error("the image in data is damaged");
        Image read = Image::Decode({reinterpret_cast<const std::uint8_t*>(png->data()), png->size()});
        if (read.width != width || read.height != height) throw std::runtime_error("the image has another size");
        image = std::move(read);
        return true;
    } catch (const std::exception& error) {
        Debug::LogError(error.what());
        return false;
    }
}
