/*
 * Doctest cases for how a car, its driver and the garage's pages show what a player has chosen:
 * number plates, helmet, suit and flag. Most cases begin with a Garage, which spawns driver and
 * car. They then link plates, click a page or change a stored preference, and read the result back
 * from the object tree or from the preferences. Order matters within a case, since later checks
 * build on what earlier calls have put on or stored. The small helpers read plates and suits by
 * name and expect the plate objects to be there already.
 */
#include "game/cars/NetworkRigidbody.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/garage/CarInformations.h"
#include "game/garage/looks/AttachPlate.h"
#include "game/garage/looks/CarLooks.h"
#include "game/garage/looks/DriverCustomizer.h"
#include "game/garage/looks/DriverLooks.h"
#include "game/garage/looks/FlagGrid.h"
#include "game/garage/looks/Flags.h"
#include "game/garage/looks/HelmetPage.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/garage/looks/PlateEditor.h"
#include "game/garage/looks/TexturesReplacerList.h"
#include "platform/render/MeshRenderer.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/WorldText.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestScreen.h"

#include <set>

namespace {

/// A garage with a driver and the car that stands there.
struct Garage {
    // The car must be registered as garageCar, because a plate linked to that car also sets the
    // player's country, while one linked to another car does not. The short run comes last, with
    // driver and car already in place.
    Garage() {
        Object::Spawn("garage/Driver");
        car = Object::Spawn("InGarage/StreetComet");
        CarInformations::garageCar = car;
        screen.game.Run(2);
    }
    // Dereferences the shared instance at each call, so it may be used only while that instance
    // exists.
    NumbersPlatesPrefabs& Plates() { return *NumbersPlatesPrefabs::instance; }

    // Members are built in this order and destroyed in reverse, so the folder is there before the
    // screen starts and outlives both the screen and the car reference.
    const TestFolder data;
    TestScreen screen;
    Ref<Object> car;
};

// Reads the text of one label below one holder. FindChild gives null for a name it doesn't find
// and nothing is checked here, so a plate must hang in that holder before the call.
std::string Written(const Object& car, const char* holder, const char* label) {
    const Object* const plate = car.FindChild(holder);
    return plate->FindChild(label)->Get<WorldLabel>()->text;
}

// Looks at the front holder only and needs at least one child there. The board goes by the last
// part of its path, so "plates/AE" is read as "AE".
std::string BoardOf(const Object& car) { return car.FindChild("NumplateFW")->Children()[0]->name; }

// Takes the first renderer that has a material of its own called "suit" and returns the name of
// its colour map, or an empty string if no renderer has one.
std::string SuitOf(const Object& figure) {
    for (MeshRenderer* body : figure.GetAllInChildren<MeshRenderer>())
        if (const Material* cloth = body->OwnMaterial("suit")) return cloth->colorMap->name;
    return {};
}

} // namespace

TEST_CASE("a car wears the plates of its city in front and at the back") {
    Garage garage;
    struct Example {
        const char *city, *board, *country;
    };
    // The second city is unknown: linking still succeeds, but with the board "RX" and an empty
    // country code.
    for (const Example& example : {Example{"Riyadh", "SA", "SA"}, {"Atlantis", "RX", ""}}) {
        CAPTURE(example.city);
        CHECK(garage.Plates().LinkToCar(*garage.car, example.city, "D", "5775"));
        CHECK(BoardOf(*garage.car) == example.board);
        for (const char* holder : {"NumplateFW", "NumplateBW"}) {
            // Still one child in the second round, so new plates replace the old ones instead of
            // piling up.
            CHECK(garage.car->FindChild(holder)->Children().size() == 1);
            CHECK(Written(*garage.car, holder, "label(code)") == "D");
            CHECK(Written(*garage.car, holder, "label(number)") == "5775");
        }
        CHECK(PlayerPrefsWrapper::GetString("car_CountryCode") == example.country);
    }

    garage.Plates().LinkToCar(*garage.car, "Madrid", "", "1");
    Object* const driven = Object::Spawn("StreetComet");
    garage.Plates().LinkToCar(*driven, "Riyadh", "", "2");
    CHECK(PlayerPrefsWrapper::GetString("car_CountryCode") == "ES"); // another car says nothing about the player

    // With no plates to choose from, the call logs and leaves the car as it was: the number stays
    // "1" from the Madrid call and does not become "3".
    garage.Plates().NumbersPlates.clear();
    garage.Plates().LinkToCar(*garage.car, "Madrid", "", "3");
    CHECK(garage.screen.game.Logged("no number plates"));
    CHECK(Written(*garage.car, "NumplateFW", "label(number)") == "1");
}

TEST_CASE("a car with tall holders gets tall plates, those for one end before the others") {
    Garage garage;
    Object& car = Object::Create("car");
    for (const char* holder : {"NumplateFT", "NumplateBT"}) Object::Create(holder, &car);
    // The car has only tall holders, so WideNP goes unused. FrontPlate is empty, so the front
    // falls back to TallNP, "AE"; BackPlate is given and wins over TallNP, "ES".
    const NPPrefab set{.cityName = "",
                       .TallNP = "plates/AE",
                       .WideNP = "plates/SA",
                       .FrontPlate = "",
                       .BackPlate = "plates/ES",
                       .countryCode = ""};
    garage.Plates().LinkToCar(car, set, "", "7");
    CHECK(car.FindChild("NumplateFT")->Children()[0]->name == "AE");
    CHECK(car.FindChild("NumplateBT")->Children()[0]->name == "ES");
}

TEST_CASE("cars that stand about have plates of their own, and leave the player's country alone") {
    Garage garage;
    garage.Plates().LinkToCar(*garage.car, "Cairo", "", "1");
    std::set<std::string> numbers;
    for (int i = 0; i < 60; ++i) {
        const std::string number = AttachPlate::RandomNumber();
        numbers.insert(number);
        CHECK(number.size() <= 4);
        // The digits run from 0 to 8; a 9 would fail here.
        CHECK(number.find_first_not_of("012345678") == std::string::npos);
    }
    CHECK(numbers.size() > 20);
    const Object& parked = *Object::Spawn("world/ParkedSaloon");
    garage.screen.game.Run(2);
    CHECK(Written(parked, "NumplateBW", "label(code)").size() == 1);
    // Front and back must show the same number, so it can't be drawn separately for each end.
    CHECK(Written(parked, "NumplateBW", "label(number)") == Written(parked, "NumplateFW", "label(number)"));
    CHECK(PlayerCountry() == "EG");
}

TEST_CASE("a long code gets room from a short number") {
    Garage garage;
    // Links new plates at each call and measures the front code label, so the widths compared come
    // from the same car and city.
    const auto width = [&](const char* code, const char* number) {
        garage.Plates().LinkToCar(*garage.car, "Cairo", code, number);
        return garage.car->FindChild("NumplateFW")->FindChild("label(code)")->Get<WorldLabel>()->width;
    };
    const float usual = width("A", "1");
    // Five characters of number leave no spare room, so the code keeps its usual width; the two
    // digits in the next check let it grow to more than two and a half times that.
    CHECK(width("AB", "12345") == usual);
    CHECK(width("ABCDE", "12") > 2.5f * usual);
    CHECK(width("", "RIZID") == 0); // which stands in the middle
}

TEST_CASE("a player gets the plates of his country, until he has chosen some") {
    Garage garage;
    const auto area = [] { return NumberPlateSetter::player_Area_plate(); };
    EncryptedPlayerPrefs::SetString("Country", "RX"); // not known
    NumbersPlatesPrefabs::SetDefaultPlate();
    // The area used when the stored country has no plates.
    CHECK(area() == "Tolvane");
    const Object* const page = Object::Spawn("UI Root (2D)(Number plates)");
    garage.screen.game.Run(2);
    EncryptedPlayerPrefs::SetString("Country", "QA");
    NumbersPlatesPrefabs::SetDefaultPlate();
    CHECK(area() == "Doha");
    // Car and open page both follow the new default at once, without another run of the game.
    CHECK(BoardOf(*garage.car) == "QA");
    CHECK(page->FindChild("Plate/Board")->Get<UITexture>()->picture == "plates/QA");

    Object::Find("Places/Cairo")->Send("OnClick");
    CHECK(area() == "Cairo");
    CHECK(PlayerCountry() == "EG");
    NumbersPlatesPrefabs::SetDefaultPlate();
    // The stored country is still "QA", but the click on Cairo counts as a choice, and the default
    // no longer replaces it.
    CHECK(area() == "Cairo");
}

TEST_CASE("what is typed on the plate page stands on the car at once, and is kept") {
    Garage garage;
    Object* const page = Object::Spawn("UI Root (2D)(Number plates)");
    garage.screen.game.Run(2);
    // The number shown before anything has been typed. Typing adds to it, so "9" makes "RIZID9".
    CHECK(page->FindChild("Number")->Get<UIInput>()->text == "RIZID");
    UICamera::Select(page->FindChild("Code"));
    garage.screen.Type("D");
    UICamera::Select(page->FindChild("Number"));
    garage.screen.Type("9");
    CHECK(NumberPlateSetter::player_code_plate() == "D");
    CHECK(NumberPlateSetter::player_number_plate() == "RIZID9");
    CHECK(Written(*garage.car, "NumplateBW", "label(number)") == "RIZID9");
    CHECK(page->FindChild("Plate/label(number)")->Get<UILabel>()->text == "RIZID9");
}

TEST_CASE("a flag hangs on the garage's wall as large as it is said to be") {
    TestScreen screen;
    GarageFlag& flag = Object::Create("flag").Add<GarageFlag>();
    const std::vector<Vector3>& corners = flag.object.Get<MeshRenderer>()->parts[0].mesh->positions;
    // The projection compares corners by x alone, giving the leftmost and rightmost; their
    // distance is the flag's width.
    const auto [left, right] = std::ranges::minmax(corners, {}, &Vector3::x);
    CHECK(right.x - left.x == doctest::Approx(flag.size.x));
    CHECK(corners.size() == flag.object.Get<MeshRenderer>()->parts[0].mesh->uvs.size());
}

TEST_CASE("only helmets are worn on heads") {
    TestScreen screen;
    Object& head = Object::Create("head");
    PutHelmet(head, "finhelmet");
    CHECK(head.Children().size() == 1);
    // The name belongs to an object that can be spawned, but it is no helmet. It is refused with a
    // log entry, and the helmet worn before comes off all the same.
    PutHelmet(head, "StreetComet"); // as another player's game may say
    CHECK(head.Children().empty());
    CHECK(screen.game.Logged("there is no helmet \"StreetComet\""));
}

TEST_CASE("helmet and suit are put on in the garage, and worn in the car") {
    Garage garage;
    DriverCustomizer& driver = *Object::FindFirst<DriverCustomizer>();
    CHECK(SuitOf(*driver.driver1) == "Body/racerDiff1");
    // Change steps through four suits and wraps from 4 to 1. The fifth step ends on suit 2, which
    // the car's racer is expected to wear below.
    for (const char* suit : {"2", "3", "4", "1", "2"}) {
        driver.Change();
        CHECK(SuitOf(*driver.driver1) == std::string("Body/racerDiff") + suit);
    }
    Object* const page = Object::Spawn("BuyAvatar");
    garage.screen.game.Run(2);
    page->FindChild("ghutra")->Send("OnClick");
    CHECK(driver.driver1->FindChild("helmet")->Children()[0]->name == "ghutra");
    CHECK(UICamera::Selected()->name == "ghutra"); // for the keys

    Object* const car = Object::Spawn("StreetComet");
    // The racer in this car is a different figure from the garage's driver, so suit and helmet
    // reach it only through the looks gathered by OfPlayer.
    car->Get<NetworkRigidbody>()->Dress(CarLooks::OfPlayer("Street Comet"));
    const Object& racer = *car->FindChild("Racer");
    CHECK(SuitOf(racer) == "Body/racerDiff2");
    CHECK(racer.FindChild("helmet")->Children()[0]->name == "ghutra");
}

TEST_CASE("who has played football last finds a racer beside his car when he signs in in another garage") {
    Garage garage;
    // The profile changes only after the garage has opened, so the racer has to appear through
    // OnSelectItem and not through the opening.
    garage.screen.game.Run(60); // the garage is open
    PlayerPrefsWrapper::SelectProfile("footballer");
    PlayerPrefsWrapper::SetInt("SelectedDriver", 1);
    DriverCustomizer& driver = *Object::FindFirst<DriverCustomizer>();
    driver.OnSelectItem(); // his car comes
    CHECK(driver.driver1->IsActive());
}

TEST_CASE("a helmet that can only be won is there for who has won it, and on his driver") {
    Garage garage;
    // The win is not taken back, so the round without it has to come first.
    for (const bool isWon : {false, true}) {
        if (isWon) AvatarMarket::Win("goldhelmet");
        Object* const page = Object::Spawn("BuyAvatar");
        garage.screen.game.Run(2);
        CHECK(page->FindChild("goldhelmet")->IsActive() == isWon);
        // Nothing is clicked here: once won, the helmet is also the one being worn.
        CHECK((DriverCustomizer::Helmet() == "goldhelmet") == isWon);
        // Removes this round's page so that the next one is spawned afresh, after the win.
        page->DestroyNow();
    }
    const DriverCustomizer& driver = *Object::FindFirst<DriverCustomizer>();
    CHECK(driver.driver1->FindChild("helmet")->Children()[0]->name == "goldhelmet");
}

TEST_CASE("the flag that a player chooses comes before that of his plate") {
    Garage garage;
    garage.Plates().LinkToCar(*garage.car, "Cairo", "", "1");
    Object* const page = Object::Spawn("FlagPage");
    garage.screen.game.Run(2);
    CHECK(page->FindChild("flag_EG")->Get<flagInformation>()->selected);
    CHECK(UICamera::Selected() == page->FindChild("flag_EG/FlagCard")); // keys begin there
    CHECK_FALSE(page->FindChild("flag_RED"));                           // a team's
    page->FindChild("flag_JP/FlagCard")->Send("OnClick");
    CHECK_FALSE(page->FindChild("flag_EG")->Get<flagInformation>()->selected);
    CHECK(CarLooks::OfPlayer("Street Comet").country == "JP");
    // Riyadh's plate would bring "SA", as Cairo's brought "EG", but the flag chosen by hand stays.
    garage.Plates().LinkToCar(*garage.car, "Riyadh", "", "1");
    CHECK(PlayerCountry() == "JP");
}

TEST_CASE("what players wear keeps its look when its picture gets another name") {
    Garage garage;
    using Names = TexturesReplacerListData;
    CHECK(Names::GetAlternativeTextureName("Flags/Flag_uk") == "flags/flag_GB");
    // A name without an alternative comes back unchanged.
    CHECK(Names::GetAlternativeTextureName("Paint/Stripes") == "Paint/Stripes");
    CHECK(FlagOf("UK") == FlagOf("GB"));
    CHECK(Names::GetAlternativeTextureName("") == "");
    CHECK(garage.screen.game.Logged("textureName is null"));
}

TEST_CASE("countries to choose from are laid out by their codes") {
    TestGame game;
    Object& root = Object::Create("flags");
    auto& grid = root.Add<ObjectsPadding>();
    grid.padding = {100, -60};
    // Created in reverse alphabetical order, so a grid that merely kept the order of creation
    // would fail.
    for (const char* code : {"SA", "QA", "OM", "KW", "JP", "JO", "IN", "FR", "ES", "EG", "BH", "AE"})
        Object::Create(code, &root).Add<flagInformation>().fileName = std::string("flag_") + code;
    grid.Reposition();
    CHECK(root.FindChild("AE")->LocalPosition() == Vector3::Zero);
    // Sorted, JP has index 7. With five to a row that is row 1, column 2: x = 2 * 100 and y = 1 *
    // -60.
    CHECK(root.FindChild("JP")->LocalPosition() == Vector3(200, -60, 0)); // the eighth
}
