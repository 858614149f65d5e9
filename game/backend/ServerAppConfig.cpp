#include "game/backend/ServerAppConfig.h"

#include "game/backend/Ask.h"
#include "game/core/ApplicationConfig.h"
#include "game/core/ConfigFile.h"
#include "platform/device/Network.h"

static const Register<ServerAppConfig> registerServerAppConfig;

std::string ServerAppConfig::Get(std::string_view name, std::string_view defVal) {
    if (Configs)
        for (const AppSwitch& config : *Configs)
            if (config.Name == name) return config.Value;
    return std::string(defVal);
}

Routine ServerAppConfig::Fetch() {
    co_await Until(Network::IsThere);
    const Questions::GetAppConfig question{ConfigFile::AppName};
    const auto reply = co_await Ask(question);
    if (!reply) co_return Debug::LogError("app_config: ", reply.failure);
    if (!reply.Configs) co_return;
    Configs = reply.Configs;
    if (Get("ShowInGameHelp", "false") != "true") ApplicationConfig::Instance().showInGameHelp = false;
}
