#include "game/backend/messages/Frame.h"

#include <nlohmann/json.hpp>

std::string MessageText(const ClassInfo& type, const void* record) {
    Json json;
    type.Write(json, record);
    for (const char* const filledInLater : {"time", "userID", "to", "TimeInSeconds", "ChannelName"})
        if (const auto field = json.find(filledInLater); field != json.end() && *field == "") *field = nullptr;
    std::string text = json.dump(-1, ' ', true, Json::error_handler_t::replace);
    for (std::size_t at = 0; (at = text.find('\\', at)) != text.npos; at += 2)
        if (text[at + 1] == 'u')
            for (std::size_t digit = at + 2; digit < at + 6; ++digit) text[digit] = char(std::toupper(text[digit]));
    return text;
}

FrameParts SplitFrame(std::string_view frame) {
    const std::size_t colon = std::min(frame.find(':'), frame.size());
    return {frame.substr(0, colon), frame.substr(std::min(colon + 1, frame.size()))};
}
