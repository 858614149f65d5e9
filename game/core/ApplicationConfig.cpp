#include "game/core/ApplicationConfig.h"

#include "platform/base/Table.h"

static const RegisterTable<ApplicationConfig> registerConfig("ApplicationConfig");

void ApplicationConfig::Describe(Description<ApplicationConfig>& config) {
    using A = ApplicationConfig;
    config.Fields<&A::showInGameHelp, &A::voiceModelName, &A::markingModel, &A::markingServer, &A::currentPrompt>();
}

ApplicationConfig& ApplicationConfig::Instance() { return OwnTable<ApplicationConfig>("ApplicationConfig"); }
