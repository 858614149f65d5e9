#pragma once

#include "game/garage/CarButton.h"

/// Up to three things that can be won, side by side around the middle. Its object's children are the cards.
class PrizeCards final : public Component {
public:
    std::vector<std::string> products; // to show from the start, where they are always the same

    void Show(std::vector<std::string> things, int count = 0); // count: of the first, where several are one

    static std::string NameOf(const std::string& product, int count = 0); // "5 NOS", or a car's name

    static void Describe(Description<PrizeCards>& cards) { cards.Fields<&PrizeCards::products>(); }
    void OnStart() override;
};
