/*
 * Gives access to a table of settings and to switches that a server adds to them. Fetch() asks the
 * server that ServerUrl() names and, if that goes well, fills the static Configs and sets IsReady.
 * From then on Get() finds the switches; before that, and for a name that isn't among them, it
 * returns the caller's default.
 */
#include "game/framework/services/ApplicationConfig.h"

#include "game/core/Ask.h"
#include "game/core/ConfigFile.h"
#include "platform/base/Table.h"

namespace framework {

static const RegisterTable<ApplicationConfig> registerSettings("ApplicationConfig");
static const Register<ServerAppConfig> registerSwitches;

void ApplicationConfig::Describe(Description<ApplicationConfig>& config) {
    using C = ApplicationConfig;
    config.Fields<&C::applicationName, &C::serverUrl, &C::localServer, &C::useLocalServer, &C::enableDebug,
                  &C::showTestResult, &C::offlineTitle, &C::offlineLessons, &C::offlineTests, &C::allMenus,
                  &C::showInGameHelp, &C::markingModel, &C::markingServer, &C::voiceId, &C::voiceModelName,
                  &C::currentPrompt>();
}

ApplicationConfig& ApplicationConfig::Instance() { return OwnTable<ApplicationConfig>("ApplicationConfig"); }

std::string ApplicationConfig::ServerUrl() const {
    if (useLocalServer) return localServer;
    return serverUrl.empty() ? ConfigFile::SERVER_URL() : serverUrl;
}

bool ApplicationConfig::ShowInGameHelp() const {
    // Until the switches have come, the setting alone decides. Afterwards the switch has to read
    // exactly "true", and a missing one counts as "false" and hides the help.
    return showInGameHelp && (!ServerAppConfig::IsReady || ServerAppConfig::Get("ShowInGameHelp", "false") == "true");
}

std::string ServerAppConfig::Get(std::string_view name, std::string_view defVal) {
    const auto found = std::ranges::find(Configs, name, &Config::Name);
    return found == Configs.end() ? std::string(defVal) : found->Value;
}

Routine ServerAppConfig::Fetch() {
    const ApplicationConfig& settings = ApplicationConfig::Instance();
    const WebForm form{{"app", settings.applicationName}, {"version", "1"}};
    const auto reply = co_await Ask<Reply>(settings.ServerUrl() + "app_config.jsp", form);
    if (!reply) co_return Debug::LogError("app_config: ", reply.failure);
    // An empty list is a valid answer and makes the switches ready. Only an absent one is refused,
    // and Configs then stays as it was.
    if (!reply.Configs) co_return Debug::LogError("app_config: there are no switches in the answer");
    Configs = *reply.Configs;
    IsReady = true;
}

} // namespace framework
