#include "game/social/players/Players.h"

#include "game/backend/Ask.h"
#include "game/backend/DownloadManager.h"
#include "game/backend/messages/Profile.h"
#include "game/core/ConfigFile.h"
#include "game/core/PlayerIds.h"
#include "game/core/storage/SharedValues.h"
#include "game/startup/NetworkChecker.h"
#include "platform/base/Colors.h"
#include "platform/base/Unicode.h"
#include "platform/ui/UILabel.h"

static const Register<Players> registerPlayers;
static const Register<PlayerFace> registerPlayerFace;

static constexpr double GoodFor = 300, Pause = 10; // seconds; the second after nobody answered
static constexpr int MostAtOnce = 5;
static constexpr std::size_t MostWaiting = 50; // more were scrolled past long ago

std::string FlagOf(const std::string& country) {
    const bool isCode =
        country.size() == 2 && std::ranges::all_of(country, [](char c) { return c >= 'A' && c <= 'Z'; });
    return "flags/flag_" + (isCode ? country : ConfigFile::defaultFlag);
}

float EndOf(const UILabel& name) { return name.object.Get<UIArea>()->offset.x + name.TextSize().x; }

// ---- The lookup ----

const PlayerLooks& Players::LookUp(const std::string& id) {
    Known& player = known[id];
    const bool isNew = Time::RealNow() < player.asked + GoodFor;
    if (id.empty() || isNew || !NetworkChecker::CheckInternetConnection()) return player.looks;
    player.asked = Time::RealNow();
    waiting.push_front(id);
    if (waiting.size() > MostWaiting) {
        known[waiting.back()].asked = -1e9;
        waiting.pop_back();
    }
    AskNext();
    return player.looks;
}

void Players::AskAnew(const std::string& id) {
    known[id].asked = -1e9;
    OnFound.Raise(id); // they look him up
}

void Players::AskNext() {
    if (waiting.empty() || running == MostAtOnce) return;
    ++running;
    StartRoutine(Ask(std::move(waiting.front())));
    waiting.pop_front();
}

Routine Players::Ask(std::string id) {
    const Questions::GetPlayerInfo question{id};
    const auto reply = co_await ::Ask(question);
    --running;
    AskNext();
    Known& player = known[id];
    if (!reply.wasHeard) player.asked = Time::RealNow() + Pause - GoodFor;
    if (!reply) co_return; // he keeps what was known of him
    player.looks.name = reply.name;
    player.looks.country = reply.country_code;
    player.looks.badge = reply.badge;
    player.looks.edition = reply.edition;
    const bool hasPicture = !reply.avatar_url.empty() && reply.avatar_url != "null";
    if (!hasPicture) player.looks.picture = nullptr; // it may have been taken from him
    OnFound.Raise(id);
    if (!hasPicture || !DownloadManager::instance) co_return;
    const std::string address = ConfigFile::AddressOf(reply.avatar_url) + "&size=128";
    DownloadManager::instance->Download(address, *this, [this, id](const TexturePtr& picture) {
        if (!picture) return;
        known[id].looks.picture = picture;
        OnFound.Raise(id);
    });
}

// ---- The widgets ----

void PlayerFace::Describe(Description<PlayerFace>& face) {
    using F = PlayerFace;
    face.Fields<&F::picture, &F::flag, &F::badge, &F::edition, &F::letter, &F::ground>();
}

void PlayerFace::OnCreate() { Players::OnFound.Listen(*this, &PlayerFace::OnFound); }

void PlayerFace::Show(const std::string& player, const std::string& name) {
    id = player;
    shownName = name;
    Refresh();
}

void PlayerFace::OnFound(std::string found) {
    if (found == id) Refresh();
}

/// In capitals, if it has any.
static std::string FirstLetter(const std::string& name) {
    std::string first = Shortened(name, 1);
    if (first.empty()) first = Shortened(name, 2); // a sign that takes two units
    if (first == "﷽") return "ب";                  // a whole sentence, which begins with that
    if (first.size() == 1) first[0] = static_cast<char>(std::toupper(first[0]));
    return first;
}

void PlayerFace::Refresh() {
    PlayerLooks looks = Players::Instance ? Players::Instance->LookUp(id) : PlayerLooks();
    if (!shownName.empty()) looks.name = shownName;
    if (id == ConfigFile::UserId()) { // the servers may not know it yet
        looks.name = playerName;
        looks.country = homeCountry;
        looks.edition = GameConfig::bundleIdentifier();
    }
    if (picture) {
        if (looks.picture) picture->SetTexture(looks.picture);
        else picture->SetFile(letter ? "" : "Profile");
    }
    if (letter) letter->text = looks.picture ? "" : FirstLetter(looks.name);
    if (ground) ground->color = ColorNamed(Text("face", std::hash<std::string>()(GetFirstPartId(id)) % 5));
    if (flag) flag->SetFile(FlagOf(looks.country));
    if (badge) {
        badge->SetFile(looks.badge);
        badge->object.SetActive(!looks.badge.empty());
    }
    if (edition) {
        const std::string played = EditionIcon(id + looks.edition);
        edition->SetFile(played);
        edition->object.SetActive(played != EditionIcon(GameConfig::bundleIdentifier()));
    }
}
