#pragma once

#include <optional>
#include <string>
#include <string_view>

// Any bytes as text.

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text); // none when it is damaged
