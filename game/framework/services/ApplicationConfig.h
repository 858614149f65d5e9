#pragma once

#include "platform/scene/Object.h"

#include <optional>

namespace framework {

/// Settings of scenes without the game's own pages: content/tables/ApplicationConfig.json. Code may change them for the
/// rest of the run.
struct ApplicationConfig {
    enum class MarkingModels { ChatGPT, Gemini };

    std::string applicationName; // as its server knows it
    std::string serverUrl;       // ends with "/"; empty: the game's own server
    std::string localServer;     // one nearby, for developers
    bool useLocalServer = false;
    bool enableDebug = true, showTestResult = false;

    std::string offlineTitle = "Offline Title";
    std::vector<std::string> offlineLessons{"Offline 1", "Offline 2", "Offline 9"}, offlineTests{"Main Test"};
    std::vector<std::string> allMenus{"pretest", "posttest", "guidelines", "videos"};
    bool showInGameHelp = false;

    MarkingModels markingModel = MarkingModels::Gemini;
    std::string markingServer; // of that model: "https://…", without "/" at its end
    std::string voiceId = "VZIrvNQiq2DEfbHCFJsj", voiceModelName; // of recorded speech
    std::string currentPrompt;                                    // for marking texts

    static ApplicationConfig& Instance();

    std::string ServerUrl() const;
    bool ShowInGameHelp() const; // the server may forbid it

    static void Describe(Description<ApplicationConfig>& config);
};

/// Fetches switches from the server when its scene starts. They hold for the rest of the run.
class ServerAppConfig final : public Component {
public:
    struct Config {
        std::string Name, Value;

        static void Describe(Description<Config>& config) { config.Fields<&Config::Name, &Config::Value>(); }
    };
    struct Reply {
        std::optional<std::vector<Config>> Configs;
        std::string Error;

        static void Describe(Description<Reply>& reply) { reply.Fields<&Reply::Configs, &Reply::Error>(); }
    };

    static inline bool IsReady = false;
    static inline std::vector<Config> Configs;

    static std::string Get(std::string_view name, std::string_view defVal);

    void OnStart() override { StartRoutine(Fetch()); }

    static void Describe(Description<ServerAppConfig>&) {}

private:
    Routine Fetch();
};

} // namespace framework
