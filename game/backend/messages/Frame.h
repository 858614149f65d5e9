#pragma once

#include "platform/base/Debug.h"
#include "platform/base/Describe.h"

// How records travel over the WebSockets between the game and the services. Both ends read any JSON.

/// Letters beyond ASCII are escaped, and what nobody has said yet is null.
std::string MessageText(const ClassInfo& type, const void* record);

template <class Record>
std::string MessageText(const Record& record) {
    return MessageText(ClassOf<Record>(), &record);
}

/// "IMFriendMute:{…}"
template <class Record>
std::string FrameText(const Record& record) {
    return Text(ClassOf<Record>().name, ':', MessageText(record));
}

struct FrameParts {
    std::string_view type, json; // empty where the frame has none
};
FrameParts SplitFrame(std::string_view frame);
