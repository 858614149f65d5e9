#pragma once

#include "game/backend/messages/Frame.h"

#include <memory>

/// A text on its way to a game, or to thousands, who share it.
using Frame = std::shared_ptr<const std::string>;

template <class Record>
Frame FrameOf(const Record& record) {
    return std::make_shared<const std::string>(FrameText(record));
}

/// One game that holds a WebSocket open.
class Line : public std::enable_shared_from_this<Line> {
public:
    virtual ~Line() = default;

    /// Returns at once. Who reads so slowly that too much waits for him is cut off.
    virtual void Send(Frame frame) = 0;
    virtual void End(std::string_view why) = 0;

    template <class Record>
    void Send(const Record& record) {
        Send(FrameOf(record));
    }

    std::string address;   // on the network
    std::string player;    // empty until he has proven who he is
    std::string signsWith; // in the chat: his id with the edition of his game, as others see it
};
