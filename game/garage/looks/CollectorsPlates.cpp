/*
 * Sells number plates for the player's money and remembers which he owns and wears. A plate's id
 * is a hash of its text; the list of bought ids is one stored string, and the details of each
 * plate lie under keys that begin with its id. Purchase checks with canPurchase, writes the plate
 * and takes the money within a single change of the preferences. Reading goes the other way: Ids
 * splits the list, and Read puts each plate together again with the letters of its model from the
 * table.
 */
#include "game/garage/looks/CollectorsPlates.h"

#include "game/backend/Statistics.h"
#include "game/garage/economy/Wallet.h"
#include "platform/base/Unicode.h"

#include <clocale>
#include <cwctype>

static const RegisterTable<std::vector<PlateData>> registerPlates(PlateData::table);

void PlateData::Describe(Description<PlateData>& plate) { plate.Fields<&PlateData::model, &PlateData::letters>(); }

/// By the rules of Unicode, whatever the player's language is.
static char16_t Lower(char16_t letter) {
    // Made once and kept. If the system doesn't have these rules, only A to Z are lowered and
    // other letters stay as they are.
    static const locale_t rules = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (rules) return static_cast<char16_t>(towlower_l(letter, rules));
    return letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter;
}

/// Must never change: players' plates are stored under it.
std::string PlateData::getUniqueCode() const {
    std::uint32_t sums[] = {5381, 5381}; // of every other letter
    std::size_t at = 0;
    // Code and number are run together and case is ignored, so "ab" with 12 has the same id as
    // "AB" with 12. The model has no part in it: the same text on another model counts as the same
    // plate.
    for (const char16_t letter : ToUtf16(code + number)) {
        std::uint32_t& sum = sums[at++ % 2];
        sum = (sum * 33) ^ Lower(letter);
    }
    // Both sums and this line rely on unsigned numbers wrapping around at 32 bits; a wider type
    // would give other ids.
    const std::uint32_t hash = sums[0] + sums[1] * 1566083941u;
    // Makes the number positive as a signed one: 4294967295 would be -1 and becomes 1.
    return Text(static_cast<std::int32_t>(hash > INT32_MAX ? -hash : hash)); // the smallest number stays below 0
}

const PlateData* PlateListData::OfModel(std::string_view model) {
    // The pointer leads into the table itself and is null for a model that isn't there.
    const auto found = std::ranges::find(All(), model, &PlateData::model);
    return found == All().end() ? nullptr : &*found;
}

namespace CollectorsPlates {

// ---- Prices ----

bool IsPalindrome(std::string_view text) {
    // Compared in UTF-16 units, as a letter outside ASCII takes several bytes in UTF-8 and would
    // not match backwards.
    const std::u16string letters = ToUtf16(text);
    return !letters.empty() && std::equal(letters.begin(), letters.end(), letters.rbegin());
}

int PriceOf(std::string_view code, std::string_view number) {
    // The shorter, the dearer, and a palindrome costs double. "AB" with "77" costs 500 + 2 * 5000
    // = 10500. A single character is a palindrome too, so "A" with "7" costs 2000 + 20000 = 22000.
    // A text of six or more characters adds nothing.
    constexpr int codes[] = {0, 1000, 500, 250, 100, 10}, numbers[] = {0, 10000, 5000, 2500, 500, 100}; // by length
    const auto price = [](std::string_view text, std::span<const int> prices) {
        const std::size_t length = ToUtf16(text).size();
        return length < prices.size() ? prices[length] * (IsPalindrome(text) ? 2 : 1) : 0;
    };
    return price(code, codes) + price(number, numbers);
}

// ---- What he has ----

static constexpr Stored<std::string> purchased{"PurchasedPlates"}, worn{"currentSelectedPlate"};

/// A value of a bought plate.
static std::string Key(std::string_view id, std::string_view what) { return Text(id, what); }

/// None for one that another game of his has bought: this one learns what it looks like at its next start.
static std::optional<PlateData> Read(std::string_view id) {
    using Player = PlayerPrefsWrapper;
    PlateData plate{.model = Player::GetString(Key(id, "_Model")),
                    .code = Player::GetString(Key(id, "_Code")),
                    .number = Player::GetString(Key(id, "_Number")),
                    .price = Player::GetInt(Key(id, "_Price"))};
    const PlateData* const sold = PlateListData::OfModel(plate.model);
    if (!sold) return {};
    plate.letters = sold->letters;
    return plate;
}

static void Write(const PlateData& plate) {
    using Player = PlayerPrefsWrapper;
    const std::string id = plate.getUniqueCode(), before = purchased;
    const std::pair<const char*, std::string_view> texts[] = {
        {"_Model", plate.model},
        {"_Code", plate.code},
        {"_Number", plate.number},
        // For others who read them; here the model tells it.
        {"_Type", "Long"},
        {"_Name", ""},
        {"_PreviewModel", ""},
    };
    for (const auto& [what, text] : texts) Player::SetString(Key(id, what), text);
    Player::SetInt(Key(id, "_Price"), plate.price);
    // Ids are plain numbers, perhaps with a minus, so a space can part them: "17" becomes "17 42".
    // The details are written before the id joins the list that leads to them.
    purchased = before.empty() ? id : before + ' ' + id;
}

static std::vector<std::string> Ids() {
    const std::string list = purchased;
    std::vector<std::string> ids;
    for (const std::string_view id : SplitText(list, " "))
        if (!id.empty()) ids.emplace_back(id);
    return ids;
}

std::vector<PlateData> getPurchasedPlates() {
    std::vector<PlateData> plates;
    for (const std::string& id : Ids())
        if (const auto plate = Read(id)) plates.push_back(*plate);
    return plates;
}

// ---- Buying ----

Answer canPurchase(const PlateData& plate) {
    const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
    const bool isNumber = !plate.number.empty() && std::ranges::all_of(plate.number, isDigit);
    const int price = PriceOf(plate.code, plate.number);
    if (plate.code.empty() || !isNumber || price <= 0 || !PlateListData::OfModel(plate.model)) return Answer::Invalid;
    // Comes before the question of money, so that an owner who is short of it still learns that he
    // has the plate.
    if (std::ranges::count(Ids(), plate.getUniqueCode()) > 0) return Answer::AlreadyPurchased;
    return Wallet::money < price ? Answer::NotEnoughMoney : Answer::Purchased;
}

Answer Purchase(const PlateData& plate) {
    constexpr Stored<int> spent{"S5"}, hasBought{"A41"};
    const std::string id = plate.getUniqueCode();
    Answer answer{};
    const auto buy = [&] {
        // Asked inside the change, so that the check, the list and the money are dealt with in one
        // go; a refusal leaves before anything is written.
        answer = canPurchase(plate);
        if (answer != Answer::Purchased) return;
        PlateData bought = plate;
        // The price is worked out anew here, and whatever the caller has put into plate.price is
        // ignored.
        bought.price = PriceOf(plate.code, plate.number);
        Write(bought);
        Wallet::money = Wallet::money - bought.price;
        spent = spent + bought.price;
        hasBought = 1;
    };
    PlayerPrefsWrapper::ChangeNewest({purchased.key, Wallet::money.key, spent.key, hasBought.key, id}, buy);
    // Logged only for a purchase that went through, and after the change is done.
    if (answer == Answer::Purchased)
        AppEngineUtility::logEvent(Text("Purchased Plate Code=", plate.code, ", Purchased Plate Number=", plate.number,
                                        ", Purchased Plate Model=", plate.model,
                                        ", Purchased Plate price=", PriceOf(plate.code, plate.number)));
    return answer;
}

// ---- Wearing ----

void Wear(const PlateData& bought) {
    PlayerPrefsWrapper::SetString("PlateCode", bought.code);
    PlayerPrefsWrapper::SetString("PlateNumber", bought.number);
    // The id is what Worn goes by; code and number are stored beside it under keys of their own.
    worn = bought.getUniqueCode();
}

// Forgets the id alone: "PlateCode" and "PlateNumber" keep what Wear has put there.
void TakeOff() { worn = ""; }

std::optional<PlateData> Worn() {
    const std::string id = worn;
    // The id has to be in the list of bought plates. Even then there may be none, when Read
    // doesn't find the plate's model in the table.
    return std::ranges::count(Ids(), id) > 0 ? Read(id) : std::nullopt;
}

} // namespace CollectorsPlates
