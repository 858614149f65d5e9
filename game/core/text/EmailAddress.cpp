/*
 * Checks an address in two halves around its last '@'. The part before it must be a plain or a
 * quoted local part; the part after it is first brought into ASCII and must then be an address in
 * brackets or a domain. CountPieces walks through the pieces between dots for both of these, each
 * with its own test.
 */
#include "game/core/text/EmailAddress.h"

#include <idn2.h>

namespace {

bool IsAlphanumeric(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
// Bytes from 0x80 on belong to letters outside ASCII in UTF-8. The cast is needed because char may
// be signed, and would then never reach 0x80.
bool IsWord(char c) { return IsAlphanumeric(c) || c == '_' || static_cast<unsigned char>(c) >= 0x80; }

/// "any text" between quotation marks.
bool IsQuotedLocalPart(std::string_view text) {
    return text.size() >= 3 && text.front() == '"' && text.back() == '"' && text[text.size() - 2] != '\\' &&
           text.find('\n') == text.npos;
}

bool IsLocalPart(std::string_view text) {
    // Both ends must be ASCII letters or digits, so a dot or sign can only stand inside.
    if (text.empty() || !IsAlphanumeric(text.front()) || !IsAlphanumeric(text.back())) return false;
    constexpr std::string_view signs = "-!#$%&'*+/=?^`{}|~.";
    return text.find("..") == text.npos &&
           std::ranges::all_of(text, [&](char c) { return IsWord(c) || signs.find(c) != signs.npos; });
}

/// Calls `isValid` for each piece between dots until one is wrong. Returns how many there were, 0 when one was wrong.
template <class Test>
int CountPieces(std::string_view text, const Test& isValid) {
    for (int count = 1;; ++count) {
        const std::size_t dot = text.find('.');
        // At the last piece `dot` is npos and substr takes all that is left. A text that ends with
        // a dot has an empty last piece, which both tests refuse.
        if (!isValid(text.substr(0, dot), dot == text.npos)) return 0;
        if (dot == text.npos) return count;
        text.remove_prefix(dot + 1);
    }
}

/// [192.168.0.1]
bool IsAddressLiteral(std::string_view text) {
    if (!text.starts_with('[') || !text.ends_with(']')) return false;
    const auto isNumber = [](std::string_view piece, bool) {
        return !piece.empty() && piece.size() <= 3 && piece.find_first_not_of("0123456789") == piece.npos;
    };
    return CountPieces(text.substr(1, text.size() - 2), isNumber) == 4;
}

bool IsDomain(std::string_view text) {
    const auto isLabel = [](std::string_view label, bool isLast) {
        if (label.empty() || label.size() > 63 || !IsAlphanumeric(label.front())) return false;
        const auto fits = [isLast](char c) { return IsAlphanumeric(c) || c == '-' || (c == '_' && !isLast); };
        if (!std::ranges::all_of(label, fits)) return false;
        // The last label has stricter rules: 2 to 24 characters, no underscore and no hyphen at
        // its end.
        return !isLast || (label.size() >= 2 && label.size() <= 24 && IsAlphanumeric(label.back()));
    };
    return CountPieces(text, isLabel) >= 2;
}

/// The domain in the form in which it is looked up; none when it has no such form.
std::optional<std::string> ToAscii(std::string_view domain) {
    // Plain ASCII skips the conversion, so an address in brackets reaches IsAddressLiteral
    // unchanged.
    if (std::ranges::none_of(domain, [](char c) { return static_cast<unsigned char>(c) >= 0x80; }))
        return std::string(domain);
    char* converted = nullptr;
    if (idn2_to_ascii_8z(std::string(domain).c_str(), &converted, IDN2_NONTRANSITIONAL) != IDN2_OK) return std::nullopt;
    // Copied first, since idn2 allocated the result and it has to be given back with idn2_free.
    std::string ascii = converted;
    idn2_free(converted);
    return ascii;
}

} // namespace

bool RegexUtilities::IsValidEmail(std::string_view text) {
    if (text.size() > 254) return false;
    // The last '@', because a quoted local part may hold others, as in "a@b" between quotation
    // marks.
    const std::size_t at = text.rfind('@');
    if (at == text.npos) return false;
    const std::string_view localPart = text.substr(0, at);
    if (!IsLocalPart(localPart) && !IsQuotedLocalPart(localPart)) return false;
    const auto domain = ToAscii(text.substr(at + 1));
    return domain && (IsAddressLiteral(*domain) || IsDomain(*domain));
}
