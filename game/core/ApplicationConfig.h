#pragma once

#include "game/backend/messages/StartUp.h"
#include "platform/scene/Component.h"

/// Settings of the game's help and speech: content/tables/ApplicationConfig.json.
struct ApplicationConfig {
    bool showInGameHelp = true; // tips while something is loaded, and the tour of the garage

    std::string voiceModelName; // who speaks: a folder of content/sounds

    // The service that adds vowel marks, see MarkingManager.
    enum class MarkingModels { ChatGPT, Gemini };
    MarkingModels markingModel = MarkingModels::Gemini;
    std::string markingServer; // "https://…", without "/" at its end
    std::string currentPrompt;

    static ApplicationConfig& Instance(); // code may change it for the rest of the run

    static bool ShowInGameHelp(); // the server may forbid it

    static void Describe(Description<ApplicationConfig>& config);
};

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
