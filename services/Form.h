#pragma once

#include <map>
#include <string>
#include <string_view>

/// What a client sent: the fields of a form, by name.
using Form = std::map<std::string, std::string, std::less<>>;

/// Reads both kinds of forms that browsers and the game send, and what follows the "?" of an address. Throws
/// std::runtime_error for a damaged one.
Form ReadForm(std::string_view body, std::string_view contentType);

/// The value of a field; empty when it wasn't sent.
const std::string& FieldOf(const Form& form, std::string_view name);
