#include "services/Form.h"

#include <stdexcept>

namespace {

int HexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    const char small = static_cast<char>(c | 0x20);
    if (small >= 'a' && small <= 'f') return small - 'a' + 10;
    throw std::runtime_error("the form is damaged");
}

std::string Unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '%') {
            plain += text[i] == '+' ? ' ' : text[i];
            continue;
        }
        if (i + 2 >= text.size()) throw std::runtime_error("the form is damaged");
        plain += static_cast<char>(HexDigit(text[i + 1]) * 16 + HexDigit(text[i + 2]));
        i += 2;
    }
    return plain;
}

/// No form of ours has nearly as many fields, and nobody else shall wait while more are read.
void Count(int& fields) {
    if (++fields > 1000) throw std::runtime_error("the form has too many fields");
}

Form ReadPairs(std::string_view text) {
    Form form;
    for (int fields = 0; !text.empty(); Count(fields)) {
        const std::string_view pair = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
        const std::size_t equals = std::min(pair.find('='), pair.size());
        if (!pair.empty())
            form[Unescaped(pair.substr(0, equals))] = Unescaped(pair.substr(std::min(equals + 1, pair.size())));
    }
    return form;
}

/// What stands between two marks of a text; throws when they aren't there.
std::string_view Between(std::string_view text, std::string_view begin, std::string_view end) {
    const std::size_t first = text.find(begin);
    const std::size_t last = first == text.npos ? first : text.find(end, first + begin.size());
    if (last == text.npos) throw std::runtime_error("the form is damaged");
    return text.substr(first + begin.size(), last - first - begin.size());
}

/// Each part ends with the next boundary, so that every byte is looked at once.
Form ReadParts(std::string_view body, std::string_view contentType) {
    std::string boundary = "\r\n--" + std::string(contentType.substr(contentType.find("boundary=") + 9));
    std::erase(boundary, '"');
    const std::string_view first = std::string_view(boundary).substr(2); // on the first line
    if (!body.starts_with(first)) throw std::runtime_error("the form is damaged");
    body.remove_prefix(first.size());
    Form form;
    for (int fields = 0; !body.starts_with("--"); Count(fields)) {
        const std::size_t end = body.find(boundary);
        const std::string_view part = body.substr(0, end);
        const std::size_t data = part.find("\r\n\r\n");
        if (end == body.npos || data == part.npos) throw std::runtime_error("the form is damaged");
        form[std::string(Between(part.substr(0, data), " name=\"", "\""))] = part.substr(data + 4);
        body.remove_prefix(end + boundary.size());
    }
    return form;
}

} // namespace

Form ReadForm(std::string_view body, std::string_view contentType) {
    return contentType.find("boundary=") != contentType.npos ? ReadParts(body, contentType) : ReadPairs(body);
}

const std::string& FieldOf(const Form& form, std::string_view name) {
    static const std::string missing;
    const auto found = form.find(name);
    return found == form.end() ? missing : found->second;
}
