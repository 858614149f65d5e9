#pragma once

#include "platform/render/Image.h"

#include <string_view>

// Small pictures that are kept among a player's stored values: "64imageW32imageH" and the picture as PNG in Base64.

std::string ImageToText(const Image& image);

/// False when the text holds no such picture, which is logged; the image stays as it was then.
bool ImageFromText(Image& image, std::string_view text);
