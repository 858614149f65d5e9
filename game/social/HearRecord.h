#pragma once

#include "platform/base/Describe.h"

#include <algorithm>
#include <type_traits>

/// What the services say on a WebSocket, such as "ChatStatus:{…}", goes to `hear` as the record that it is. False when
/// it is none of these.
template <class... Records, class Hear>
bool HearRecord(std::string_view frame, const Hear& hear) {
    const std::size_t colon = std::min(frame.find(':'), frame.size());
    const std::string_view type = frame.substr(0, colon), json = frame.substr(std::min(colon + 1, frame.size()));
    const auto hearAs = [&]<class Record>(std::type_identity<Record>) {
        if (type != DescribeDetail::TypeName<Record>()) return false;
        if (const auto record = FromJson<Record>(json)) hear(*record);
        return true;
    };
    return (hearAs(std::type_identity<Records>()) || ...);
}
