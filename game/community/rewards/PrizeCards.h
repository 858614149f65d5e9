#pragma once

#include "game/garage/CarButton.h"

/// Up to three things that can be won, side by side around the middle. Its object's children are the cards.
class PrizeCards final : public Component {
public:
    void Show(const std::vector<std::string>& products, int count = 0); // count: of the first, where several are one

    static std::string NameOf(const std::string& product, int count = 0); // "5 NOS", or a car's name

    static void Describe(Description<PrizeCards>&) {}
};
