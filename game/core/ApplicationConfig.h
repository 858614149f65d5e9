#pragma once

#include "platform/base/Describe.h"

#include <string>

/// Settings of the game's help and speech: content/tables/ApplicationConfig.json.
struct ApplicationConfig {
    bool showInGameHelp = true; // tips while something is loaded, and the tour of the garage; the server may forbid it

    std::string voiceModelName; // who speaks: a folder of content/sounds

    // The service that adds vowel marks, see MarkingManager.
    enum class MarkingModels { ChatGPT, Gemini };
    MarkingModels markingModel = MarkingModels::Gemini;
    std::string markingServer; // "https://…", without "/" at its end
    std::string currentPrompt;

    static ApplicationConfig& Instance(); // code may change it for the rest of the run

    static void Describe(Description<ApplicationConfig>& config);
};
