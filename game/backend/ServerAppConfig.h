#pragma once

#include "game/backend/messages/StartUp.h"
#include "platform/scene/Component.h"

/// Fetches switches from the server when the game starts. They hold for the rest of the run.
class ServerAppConfig final : public Component {
public:
    static inline std::optional<std::vector<AppSwitch>> Configs; // none until the server has answered

    static std::string Get(std::string_view name, std::string_view defVal);

    void OnStart() override { StartRoutine(Fetch()); }

    static void Describe(Description<ServerAppConfig>&) {}

private:
    Routine Fetch();
};
