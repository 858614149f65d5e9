#pragma once

#include "game/backend/messages/Rewards.h"
#include "game/garage/economy/Consumables.h"

/// A product that is used up: "nos_5" is five charges.
struct Portion {
    const Consumable* what;
    const char* name;
    int count;
};

/// None for cars and for what has no count.
std::optional<Portion> PortionOf(const std::string& product);

/// Products of another edition begin with "QRN_".
std::string WithoutEdition(std::string product);

/// What the player claims at once: one reward, or the small ones of one kind that his club has won him.
struct MergedReward {
    std::string type;
    std::vector<Reward> Merged;
    int count = 0; // of all together; 0: he chooses from what the only one offers

    bool OffersSomething() const { return !Merged.front().Rewards.empty(); }
    std::vector<int> GetIdsArray() const;
    std::vector<std::string> GetProducts() const; // the first of each
};

/// Those that offer nothing come last, so that they keep nobody from the others.
std::vector<MergedReward> GroupRewards(const std::vector<Reward>& rewards);
