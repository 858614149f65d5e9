#include "game/framework/text/StringVault.h"

#include "platform/base/Table.h"

namespace framework {

namespace {

struct Asset {
    int MaxVaultCount = 2;
    std::vector<KeyedTexts::Item> Items;

    static void Describe(Description<Asset>& asset) { asset.Fields<&Asset::MaxVaultCount, &Asset::Items>(); }
};
const RegisterTable<Asset> registerAsset("StringVault");

KeyedTexts& Texts() {
    static KeyedTexts texts;
    static int version = -1;
    if (std::exchange(version, Content::Version()) != Content::Version()) {
        texts = {};
        texts.Items = Table<Asset>("StringVault").Items;
    }
    return texts;
}

} // namespace

int StringVault::MaxVaultCount() { return Table<Asset>("StringVault").MaxVaultCount; }
const std::vector<KeyedTexts::Item>& StringVault::Items() { return Texts().Items; }

std::string StringVault::GetString(std::string_view key, std::string_view description, int vault, bool addIfNotExists) {
    return Texts().Get(key, description, vault, MaxVaultCount(), addIfNotExists, " - string vault item is missing.");
}

bool StringVault::PutString(std::string_view key, const std::vector<std::string>& values,
                            std::string_view description) {
    return Texts().Put(key, values, description);
}

} // namespace framework
