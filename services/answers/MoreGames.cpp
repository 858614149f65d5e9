#include "platform/base/Debug.h"
#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "services/answers/Answers.h"

// What else the makers of the game have made: a list that they write, and an icon for each entry.

std::string GetMoreGames(const Form&, Services& services) {
    return TextForGames(services.moreGames / "games.json", R"({"data":[]})", services);
}

std::string GetMoreGamesIcon(const Form& form, Services& services) {
    const auto id = ReadNumber<int>(Needed(form, "game_id")); // never a path
    const auto icon = id ? Files::Read(services.moreGames / Text(*id, ".png")) : std::nullopt;
    if (!icon) throw Refusal(404, "there is no such icon");
    return *icon;
}
