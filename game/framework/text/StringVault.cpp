/*
 * Serves texts from one keyed table through static functions, which leave finding and storing them
 * to KeyedTexts. A read also passes on the table's MaxVaultCount, which is 2 unless the table sets
 * another.
 */
#include "game/framework/text/StringVault.h"

#include "platform/base/Table.h"

namespace framework {

namespace {

struct Asset : KeyedTexts {
    int MaxVaultCount = 2;

    static void Describe(::Description<Asset>& asset) {
        asset.Base<KeyedTexts>();
        asset.Fields<&Asset::MaxVaultCount>();
    }
};
const RegisterTable<Asset> registerAsset("StringVault");

// The name has to equal the one registered above, since it ties this lookup to Asset.
Asset& Texts() { return OwnTable<Asset>("StringVault"); }

} // namespace

int StringVault::MaxVaultCount() { return Texts().MaxVaultCount; }
const std::vector<KeyedTexts::Item>& StringVault::Items() { return Texts().Items; }

std::string StringVault::GetString(std::string_view key, std::string_view description, int vault, bool addIfNotExists) {
    return Texts().Get(key, description, vault, MaxVaultCount(), addIfNotExists, " - string vault item is missing.");
}

bool StringVault::PutString(std::string_view key, const std::vector<std::string>& values,
                            std::string_view description) {
    return Texts().Put(key, values, description);
}

} // namespace framework
