/*
 * Fills a fixed set of cards with things to win, and centres those in use. Each card gets its
 * product, a readable name and a picture fitted to its kind. Cards left over are hidden, and
 * things beyond the number of cards are not shown.
 */
#include "game/community/rewards/PrizeCards.h"

#include "game/community/rewards/MergedRewards.h"
#include "game/core/text/Translations.h"
#include "game/garage/InstantiateCars.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

static const Register<PrizeCards> registerCards;

std::string PrizeCards::NameOf(const std::string& product, int count) {
    // A count above 0 replaces the product's own: "nos_5" with 15 gives 15, with 0 it gives 5.
    // Cars ignore it.
    if (const auto portion = PortionOf(product))
        return Text(count > 0 ? count : portion->count, ' ', Translations::Get(portion->name));
    const CarInformations* const car = InstantiateCars::Find(product);
    return Translations::Get(car ? car->carName : WithoutEdition(product));
}

/// A picture fills its card; an icon stands in the middle.
static void ShowWhole(Object& picture, bool isIcon, float cardHeight) {
    UIArea& area = *picture.Get<UIArea>();
    area.from = isIcon ? Vector2(0.5f, 0.5f) : Vector2(0, 0);
    area.to = isIcon ? Vector2(0.5f, 0.5f) : Vector2(1, 1);
    // On a card 200 high an icon is scaled to 72 both ways; the zero leaves depth to Forward
    // alone.
    if (isIcon) picture.SetLocalScale(Vector3(1, 1, 0) * (0.36f * cardHeight) + Vector3::Forward);
}

void PrizeCards::OnStart() {
    // Without preset products the cards stay as they are until Show is called.
    if (!products.empty()) Show(products);
}

void PrizeCards::Show(std::vector<std::string> things, int count) {
    constexpr float gap = 14; // screen units
    // Hidden things go first, so that they take no card and leave no gap.
    std::erase_if(things, [](const std::string& thing) { return !CarButton::CanShow(thing); });
    const auto& cards = object.Children();
    const std::size_t shown = std::min(things.size(), cards.size());
    for (std::size_t i = 0; i < cards.size(); ++i) {
        cards[i]->SetActive(i < shown);
        if (i >= shown) continue;
        CarButton& card = *cards[i]->Get<CarButton>();
        card.SetCar(things[i]);
        cards[i]->FindChild("Name")->Get<UILabel>()->text = NameOf(things[i], count);
        UIArea& area = *cards[i]->Get<UIArea>();
        // With cards 200 wide, three stand at -214, 0 and 214, and two at -107 and 107.
        area.offset.x = (float(i) - float(shown - 1) / 2) * (area.size.x + gap);
        ShowWhole(*cards[i]->FindChild("Picture"), card.icon->picture.starts_with("icons/"), area.size.y);
    }
}
