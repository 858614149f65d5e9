#pragma once

#include "platform/scene/Component.h"

#include <filesystem>
#include <vector>

/// What else the makers of this game have made, as their servers last told.
struct MoreGames {
    struct Game {
        int id = 0;
        std::string eng_title{}, eng_description{}, ar_title{}, ar_description{};
        std::string link{}, is_released{}; // "false" until it can be had

        std::filesystem::path IconFile() const; // there may be none

        static void Describe(Description<Game>& game);
    };
    std::vector<Game> data;

    static MoreGames Known();

    static void Describe(Description<MoreGames>& games) { games.Fields<&MoreGames::data>(); }
};

/// Asks for them once in a run, with their icons, and is gone then.
class DownloadMoreGames final : public Component {
public:
    static void Describe(Description<DownloadMoreGames>&) {}
    void OnStart() override { StartRoutine(Download()); }

private:
    Routine Download();
};
