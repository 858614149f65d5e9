#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// What lets a player into the rooms: "key claim". The claim says who he is, what he is called and until when, for
/// everybody to read. The key never travels in the rooms' packets: who has it answers the number that the server has
/// just made up.
struct RoomPass {
    explicit RoomPass(std::string_view text);

    std::string key, claim;
};

/// What a server knows of a claim. Both are empty when nobody may come in with it.
struct ClaimedPass {
    std::string player, key, name = {};
};

std::string ProofOf(std::string_view key, std::uint64_t challenge);
bool IsProof(std::string_view proof, std::string_view key, std::uint64_t challenge);
