#pragma once

#include "game/core/data/Catalogue.h"
#include "platform/base/Math.h"

#include <optional>

/// A number plate of special metal: one that the shop sells, or one that the player has bought there. Its model takes
/// the place of a city among a car's looks, so that everybody sees it.
struct PlateData {
    static constexpr const char *table = "platesList", *kind = "plates";

    std::string model{}; // the template of the plate; its picture has the same name
    Color letters{};     // on a screen

    std::string code{}, number{};
    int price = 0; // that was paid

    /// The same for the same letters and digits, whatever they are written on. Bought plates are stored under it.
    std::string getUniqueCode() const;

    static void Describe(Description<PlateData>& plate);
};

class PlateListData : public Catalogue<PlateData> {
public:
    static const PlateData* OfModel(std::string_view model); // null when the shop has none such
};

namespace CollectorsPlates {

/// Short ones cost more, and what reads the same backwards costs twice as much.
int PriceOf(std::string_view code, std::string_view number);
bool IsPalindrome(std::string_view text);

std::vector<PlateData> getPurchasedPlates(); // in their order

enum class Answer { Purchased, AlreadyPurchased, NotEnoughMoney, Invalid };
Answer canPurchase(const PlateData& plate); // "Purchased" when he can
Answer Purchase(const PlateData& plate);    // once, however many games ask at the same time

// ---- On the player's cars ----
void Wear(const PlateData& bought);
void TakeOff(); // he has his free plate again
std::optional<PlateData> Worn();

} // namespace CollectorsPlates
