#pragma once

#include "platform/scene/Component.h"

#include <map>
#include <string>

/// Belongs on a checkbox in a dialog. What the player ticked there counts until the game ends.
class DontAskAgain final : public Component {
public:
    static inline std::map<std::string, bool> DontAskAgainList; // by the key of the question

    std::string key;

    static bool IsSettled(const std::string& key);
    void Save() const;

    static void Describe(Description<DontAskAgain>& box);
    void OnStart() override;
};

/// Belongs on a button of that dialog, which remembers it before it sends its message.
class SaveDontAskAgainValue final : public Component {
public:
    void Save() const;

    static void Describe(Description<SaveDontAskAgainValue>&) {}
};
