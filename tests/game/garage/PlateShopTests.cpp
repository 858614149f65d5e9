#include "game/garage/CarInformations.h"
#include "game/garage/economy/Wallet.h"
#include "game/garage/looks/CarLooks.h"
#include "game/garage/looks/PlateEditor.h"
#include "game/garage/looks/PlateShop.h"
#include "platform/base/Files.h"
#include "platform/device/Preferences.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/UITexture.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

using CollectorsPlates::Answer;

namespace {

PlateData Gold(const char* code, const char* number) {
    return {.model = "plates/gold", .code = code, .number = number};
}

/// The shop in a garage, and who buys there.
struct Shop {
    Shop() {
        Object::Spawn("garage/Driver");
        CarInformations::garageCar = Object::Spawn("InGarage/StreetComet");
        Open("PlateShop");
    }
    void Open(const char* screenName) {
        if (page) page->DestroyNow();
        page = Object::Spawn(screenName);
        screen.game.Run(2);
    }
    void Write(const char* code, const char* number) {
        page->FindChild("Code")->Get<UIInput>()->SetText(code);
        page->FindChild("Number")->Get<UIInput>()->SetText(number);
        page->FindChild("PlateSystem")->Send("OnInputChanged", std::string());
    }
    bool Offers(const char* button) { return page->FindChild(button)->IsActiveItself(); }
    static std::string Board() { return CarInformations::garageCar->FindChild("NumplateFW")->Children()[0]->name; }

    const TestFolder data;
    TestScreen screen;
    Ref<Object> page;
};

} // namespace

TEST_CASE("short plates cost more, and what reads the same backwards costs twice as much") {
    const struct {
        const char *code, *number;
        int price;
    } examples[] = {
        {"A", "1", 22000}, {"AB", "12321", 700}, {"AB", "12", 5500}, {"", "7", 20000}, {"ABCDEF", "123456", 0}};
    for (const auto& [code, number, price] : examples) {
        CAPTURE(code);
        CHECK(CollectorsPlates::PriceOf(code, number) == price);
    }
    CHECK(Gold("A", "1").getUniqueCode() == "1467239128"); // under which players have theirs
}

TEST_CASE("the shop shows a long code as large as the car will") {
    Shop shop;
    const auto room = [&](const char* code, const char* number) {
        shop.Write(code, number);
        shop.screen.game.Run();
        return shop.page->FindChild("label(code)")->Get<UIArea>()->Box().Size().x;
    };
    const float usual = room("A", "1");
    CHECK(room("ABCDE", "1") > 2.5f * usual);
    CHECK(room("A", "1") == usual);
}

TEST_CASE("digits from an Arabic keyboard are digits") {
    Shop shop;
    Wallet::money = 5000;
    shop.Write("A", "");
    UIInput& number = *shop.page->FindChild("Number")->Get<UIInput>();
    number.OnInput("٠٥٩");
    CHECK(number.text == "059");
    CHECK(shop.Offers("Buy"));
}

TEST_CASE("a plate is bought once, for what it costs") {
    const TestFolder data;
    TestGame game;
    Content::Open(CONTENT);
    Wallet::money = 22000;
    CHECK(CollectorsPlates::Purchase(Gold("A", "12a")) == Answer::Invalid);
    CHECK(CollectorsPlates::Purchase(Gold("", "1")) == Answer::Invalid);
    CHECK(CollectorsPlates::Purchase({.model = "StreetComet", .code = "A", .number = "1"}) == Answer::Invalid);
    CHECK(CollectorsPlates::Purchase(Gold("A", "1")) == Answer::Purchased);
    CHECK(Wallet::money == 0);
    CHECK(CollectorsPlates::Purchase({.model = "plates/ruby", .code = "a", .number = "1"}) == Answer::AlreadyPurchased);
    CHECK(CollectorsPlates::Purchase(Gold("A", "2")) == Answer::NotEnoughMoney);

    Wallet::money = 700;
    CHECK(CollectorsPlates::Purchase(Gold("AB", "12321")) == Answer::Purchased);
    const std::vector<PlateData> plates = CollectorsPlates::getPurchasedPlates();
    REQUIRE(plates.size() == 2);
    CHECK(plates[1].number == "12321");
    CHECK(plates[1].price == 700);
    CHECK(PlayerPrefsWrapper::GetString("1467239128_Type") == "Long"); // others read it
}

TEST_CASE("two games at once buy a plate once, and no more than there is money for") {
    const TestFolder data;
    TestGame game;
    Content::Open(CONTENT);
    const std::filesystem::path file = Files::Data() / "preferences.json";
    Wallet::money = 22000;
    PlayerPrefsWrapper::Save();
    const std::string before = *Files::Read(file);
    CHECK(CollectorsPlates::Purchase(Gold("A", "1")) == Answer::Purchased);
    const std::string after = *Files::Read(file);

    Files::Replace(file, before);
    Files::SetFolder(data.path / "other"); // reads anew
    Preferences::Has("Money");
    Files::SetFolder(data.path);
    REQUIRE(Wallet::money == 22000); // as the other game still believes
    Files::Replace(file, after);
    CHECK(CollectorsPlates::Purchase(Gold("A", "1")) == Answer::AlreadyPurchased);
    CHECK(CollectorsPlates::Purchase(Gold("B", "2")) == Answer::NotEnoughMoney);
    CHECK(Wallet::money == 0);
}

TEST_CASE("who buys a plate wears it until he writes another one") {
    Shop shop;
    Wallet::money = 25000;
    shop.Write("A", "1");
    CHECK(shop.Offers("Buy"));
    shop.page->FindChild("Buy")->Send("OnClick");
    CHECK(Shop::Board() == "gold");
    CHECK(Wallet::money == 3000);
    CHECK_FALSE(shop.Offers("Buy"));
    CHECK(CarLooks::OfPlayer("Street Comet").plateCity == "plates/gold"); // what others see

    shop.Write("B", "1");
    CHECK_FALSE(shop.Offers("Buy")); // too dear
    shop.Write("A", "1");
    CHECK_FALSE(shop.Offers("Wear"));

    shop.Open("UI Root (2D)(Number plates)");
    CHECK(Shop::Board() == "gold");
    shop.page->FindChild("Places/Cairo")->Send("OnClick");
    CHECK(Shop::Board() == "EG");
    CHECK(NumberPlateSetter::player_number_plate() == "RIZID"); // the free one is as he left it

    shop.Open("PlateShop");
    shop.page->FindChild("Owned/Plates")->Children()[0]->Send("OnClick");
    shop.page->FindChild("Metals/ruby")->Send("OnClick");
    CHECK(shop.Offers("Wear"));
    shop.page->FindChild("Wear")->Send("OnClick");
    CHECK(Shop::Board() == "gold");
    CHECK(shop.page->FindChild("Preview/Board")->Get<UITexture>()->picture == "plates/gold");
    CHECK_FALSE(shop.Offers("Wear"));
    shop.page->FindChild("Metals/ruby")->Send("OnClick"); // the same plate, which the car wears in gold
    CHECK_FALSE(shop.Offers("Wear"));
}
