/*
 * Takes the variants of a key in turn, by one counter for all keys; a key without variants is
 * returned itself.
 */
#include "game/core/text/StringVault.h"

#include "platform/base/Table.h"

using Variants = std::map<std::string, std::vector<TextKey>>;
static const RegisterTable<Variants> registerVariants("StringVault");

std::string StringVault::GetString(const std::string& key) {
    const Variants& all = Table<Variants>("StringVault");
    const auto texts = all.find(key);
    if (texts == all.end() || texts->second.empty()) return key;
    // With three variants, a counter of 4 picks index 1.
    return texts->second[CurrentVaultIndex++ % texts->second.size()].key;
}
