#include "game/social/news/NewsTicker.h"

#include "platform/ui/UICamera.h"
#include "tests/support/RunningServices.h"
#include "tests/support/StartedGame.h"

TEST_CASE("news run by one after another, and can be pushed back") {
    const NewMachine machine;
    RunningServices services;
    StartedGame ann("ann", services.Address());
    Object& page = *Object::Spawn("ui/Page");
    const auto open = [&] {
        Object* const bar = Object::Spawn("pages/NewsTicker", {.parent = &page, .prepare = [](Object& made) {
                                                                   UILabelNews& news = made.Add<UILabelNews>();
                                                                   news.label = made.FindChild("Line")->Get<UILabel>();
                                                                   news.window = made.Get<UIArea>();
                                                                   news.ScrollSpeed = 4000;
                                                               }});
        return bar->Get<UILabelNews>();
    };
    const auto shows = [&](const std::string& start, const UILabelNews& news) {
        return ann.RunUntil([&] { return news.label->text.starts_with(start); });
    };
    UILabelNews& news = *open();
    CHECK(shows("Welcome", news));
    CHECK(shows("Hit a cone", news));
    news.ScrollSpeed = 0;
    news.OnPress(true);
    news.OnDrag({300, 0}); // English runs to the left
    ann.game.Run();
    news.OnPress(false);
    CHECK(shows("Welcome", news));
    news.ScrollSpeed = 4000;
    CHECK(shows("Hit a cone", news));
    news.OnPress(true);
    news.object.SetActive(false); // another finger has opened a page
    news.object.SetActive(true);
    CHECK(shows("XP brings", news));
    news.object.Destroy();
    const UILabelNews& next = *open(); // in the garage to which he comes back
    CHECK(ann.RunUntil([&] { return !next.label->text.empty(); }));
    CHECK(next.label->text.starts_with("The best driver"));
    CHECK(shows("Friends", next));
    CHECK(shows("Welcome", next));
}
