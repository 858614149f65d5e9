#pragma once

#include <string>
#include <vector>

/// What the game has in its hands while the player stands in the garage.
struct Possessions {
    std::size_t objects, routines, sounds, kilobytes;

    static Possessions Now();

    /// What there is more and more of, visit by visit; empty: nothing. Something grows when the least of the middle
    /// visits is more than the most of the first ones, and that of the last ones is more again: what holds all icons
    /// doubles once. A few visits can't tell, nor can a hundredth: some more names are known by then.
    static std::string WhatGrows(const std::vector<Possessions>& visits);
};
