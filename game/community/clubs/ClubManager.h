#pragma once

#include "platform/scene/Only.h"

#include <memory>
#include <string>

struct RizidClubInfo {
    std::string name;
};

/// The club that the player belongs to.
class RizidClubManager : public Component {
public:
    static inline Only<RizidClubManager> instance;

    std::shared_ptr<RizidClubInfo> joinedClub; // none when he is in no club

    void ChangeName(const std::string& /*playerName*/) {}
};
