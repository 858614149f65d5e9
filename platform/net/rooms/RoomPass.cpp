#include "platform/net/rooms/RoomPass.h"

#include "platform/base/Hash.h"

#include <algorithm>

RoomPass::RoomPass(std::string_view text) {
    const std::size_t space = std::min(text.find(' '), text.size());
    key = text.substr(0, space);
    claim = text.substr(std::min(space + 1, text.size()));
}

std::string ProofOf(std::string_view key, std::uint64_t challenge) {
    return Signature(key, "rooms " + std::to_string(challenge));
}

bool IsProof(std::string_view proof, std::string_view key, std::uint64_t challenge) {
    return !key.empty() && IsSecret(proof, ProofOf(key, challenge));
}
