#include "game/backend/messages/Done.h"
#include "game/backend/scoring/PostGameData.h"
#include "platform/base/Base64.h"
#include "platform/base/Calendar.h"
#include "services/answers/Answers.h"
#include "services/answers/CarsToWin.h"
#include "services/answers/Players.h"
#include "tests/support/TemporaryFolder.h"

#include <doctest/doctest.h>

TEST_CASE("new players who come by an invitation count for their friend, each once") {
    const TemporaryFolder folder;
    Services services(folder.path / "services.sqlite");
    services.isPublic = true;
    const auto ask = [&](const char* path, const std::string& player, Form form = {}) {
        form.merge(Form{{"userID", player}, {"accessToken", player + "'s own"}});
        return AnswerTo(path, form, services);
    };
    for (const char* known : {"ann", "old"}) ask("/Tolvane/PostGameData", known, {{"user", known}});
    services.store.Change<StoredPlayer>("old", [](StoredPlayer& player) {
        player.joined = std::to_string(Calendar::Milliseconds() - 8 * 86'400'000LL);
    });

    const struct {
        const char* who;
        const char* invitation;
        bool isAccepted;
        int count; // of Ann's friends afterwards
    } cases[] = {
        {"bob", "ann;cupcruiser;game", true, 1},
        {"bob", "ann;cupcruiser;game", false, 1}, // a second time
        {"ann", "ann;cupcruiser;game", false, 1}, // her own
        {"ann", "bob;cupcruiser;game", false, 1}, // from one whom she has invited
        {"old", "ann;cupcruiser;game", false, 1}, // has played for long
        {"carl", "nobody;cupcruiser;game", false, 1},
        {"carl", "ann;windracer;game", false, 1}, // films win that one
        {"carl", "ann", false, 1},
        {"carl", "ann;cupcruiser;game", true, 2},
        {"dora", "ann;lagooncomet;game", true, 3}, // friends won that one before
        {"eve", "ann;cupcruiser;game", true, 4},
    };
    for (const auto& [who, invitation, isAccepted, count] : cases) {
        CAPTURE(who);
        CAPTURE(invitation);
        const std::string answer = ask("/Tolvane/accept_invitation.jsp", who, {{"data", ToBase64(invitation)}});
        CHECK(FromJson<Done>(answer)->error.empty() == isAccepted);
        CHECK(services.store.Find<StoredPlayer>("ann").totals.share_clicked["cupcruiser"] == count);
    }
}

TEST_CASE("friends who had come for the car that they won before count for today's") {
    const TemporaryFolder folder;
    Services services(folder.path / "services.sqlite");
    services.store.Change<StoredPlayer>("ann", [](StoredPlayer& ann) {
        ann.totals.share_clicked = {{"cupcruiser", 1}, {"lagooncomet", 2}};
    });
    const Form form{{"userID", "ann"}, {"accessToken", "her own"}};
    for (int i = 0; i < 2; ++i) {
        const auto reply = FromJson<PostGameDataReturn>(AnswerTo("/Tolvane/PostGameData", form, services));
        CHECK(reply->achivements->share_clicked == std::map<std::string, int>{{"cupcruiser", 3}});
    }
}

TEST_CASE("friends win a car of their own, which nobody is asked for at services that only one machine reaches") {
    const TemporaryFolder folder;
    Services services(folder.path / "services.sqlite");
    const auto ids = [&](int ProductConfiguration::*count) {
        std::vector<std::string> cars;
        for (const ProductConfiguration& car : CarsToWinInSteps(services))
            if (car.*count > 0) cars.push_back(car.id);
        return cars;
    };
    const std::vector<std::string> byFilms = ids(&ProductConfiguration::maxAdCount);
    CHECK(byFilms.size() == 2);
    CHECK(ids(&ProductConfiguration::maxShareCount).empty());
    services.isPublic = true;
    CHECK(ids(&ProductConfiguration::maxAdCount) == byFilms);
    CHECK(ids(&ProductConfiguration::maxShareCount) == std::vector<std::string>{"cupcruiser"});
}
