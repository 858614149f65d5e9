#include "game/core/ApplicationConfig.h"

#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "platform/base/Table.h"
#include "platform/device/Network.h"

static const Register<ServerAppConfig> registerServerAppConfig;
static const RegisterTable<ApplicationConfig> registerConfig("ApplicationConfig");

void ApplicationConfig::Describe(Description<ApplicationConfig>& config) {
    using A = ApplicationConfig;
    config.Fields<&A::showInGameHelp, &A::voiceModelName, &A::markingModel, &A::markingServer, &A::currentPrompt>();
}

ApplicationConfig& ApplicationConfig::Instance() { return OwnTable<ApplicationConfig>("ApplicationConfig"); }

bool ApplicationConfig::ShowInGameHelp() {
    return Instance().showInGameHelp &&
           (!ServerAppConfig::Configs || ServerAppConfig::Get("ShowInGameHelp", "false") == "true");
}

std::string ServerAppConfig::Get(std::string_view name, std::string_view defVal) {
    if (Configs)
        for (const AppSwitch& config : *Configs)
            if (config.Name == name) return config.Value;
    return std::string(defVal);
}

Routine ServerAppConfig::Fetch() {
    co_await Until([] { return Network::Current() != Network::State::None; });
    const Questions::GetAppConfig question{ConfigFile::AppName};
    const auto reply = co_await Ask(question);
    if (!reply) co_return Debug::LogError("app_config: ", reply.failure);
    if (reply.Configs) Configs = reply.Configs;
}
