#include "game/backend/MoreGames.h"

#include "game/backend/Ask.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/Stored.h"
#include "game/startup/NetworkChecker.h"
#include "platform/base/Files.h"
#include "platform/render/Image.h"
#include "platform/scene/InBackground.h"

static const Register<DownloadMoreGames> registerDownload;

static constexpr Stored<std::string> MoreGamesUrl{"MoreGamesUrl", "/TolvaneStore"};
static constexpr Stored<std::string, EncryptedPlayerPrefs> catalogue{"more_games_data"};

void MoreGames::Game::Describe(Description<Game>& game) {
    using G = Game;
    game.Fields<&G::id, &G::eng_title, &G::eng_description, &G::ar_title, &G::ar_description, &G::link,
                &G::is_released>();
}

/// A title is the servers' and must not lead to another folder. Where signs are missing, it may look like another one.
std::filesystem::path MoreGames::Game::IconFile() const {
    std::string name = eng_title.substr(0, 100);
    for (char& sign : name)
        if (!std::isalnum(static_cast<unsigned char>(sign)) && sign != ' ' && sign != '-') sign = '_';
    if (name != eng_title || name.empty()) name += Text(id);
    return Files::Data() / (name + ".png");
}

MoreGames MoreGames::Known() {
    const std::string text = catalogue;
    return text.empty() ? MoreGames() : FromJson<MoreGames>(text).value_or(MoreGames());
}

/// Without pixels when it is none.
static Image IconIn(const std::string& bytes) {
    try {
        return Image::Decode({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    } catch (const std::exception&) {
        return {};
    }
}

/// False when the disk is full.
static bool Keep(const MoreGames::Game& game, const Image& icon) {
    if (icon.width == 0) return true;
    EncryptedPlayerPrefs::SetInt(game.eng_title + "_w", icon.width);
    EncryptedPlayerPrefs::SetInt(game.eng_title + "_h", icon.height);
    return Files::Replace(game.IconFile(), icon.ToPng());
}

Routine DownloadMoreGames::Download() {
    co_await Until(NetworkChecker::CheckInternetConnection);
    const std::string server = ConfigFile::AddressOf(MoreGamesUrl) + "/more_games/";
    const WebReply reply = co_await WebRequest(server + "getmoregames");
    if (!reply.error.empty()) Debug::Log("error in get games \n", reply.error);
    const auto games =
        reply.error.empty() && reply.body != catalogue.Get() ? FromJson<MoreGames>(reply.body) : std::nullopt;
    bool isWhole = games.has_value();
    for (const MoreGames::Game& game : games.value_or(MoreGames()).data) {
        const WebForm form{{"game_id", Text(game.id)}};
        const WebReply icon = co_await WebRequest(server + "getimage", form);
        const auto decode = [bytes = icon.body] { return IconIn(bytes); };
        const bool isKept = Keep(game, co_await InBackground(decode));
        isWhole &= isKept && (icon.error.empty() || icon.status == 404); // else the next start asks again
    }
    if (isWhole) catalogue = reply.body;
    object.Destroy();
}
