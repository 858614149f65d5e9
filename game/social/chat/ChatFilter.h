#pragma once

#include "platform/scene/Only.h"

#include <map>
#include <string>

/// Puts other words in place of those that the servers list.
class ChatFilter final : public Component {
public:
    static inline Only<ChatFilter> Instance;

    std::map<std::string, std::string> filter; // in small letters, and what stands there instead

    std::string ProcessText(const std::string& text) const;

    static void Describe(Description<ChatFilter>&) {}
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    Routine Download();
};
