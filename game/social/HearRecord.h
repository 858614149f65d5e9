#pragma once

#include "game/backend/messages/Frame.h"

#include <type_traits>

/// What the services say on a WebSocket, such as "ChatStatus:{…}", goes to `hear` as the record that it is. False when
/// it is none of these.
template <class... Records, class Hear>
bool HearRecord(std::string_view frame, const Hear& hear) {
    const FrameParts said = SplitFrame(frame);
    const auto hearAs = [&]<class Record>(std::type_identity<Record>) {
        if (said.type != DescribeDetail::TypeName<Record>()) return false;
        if (const auto record = FromJson<Record>(said.json)) hear(*record);
        return true;
    };
    return (hearAs(std::type_identity<Records>()) || ...);
}
