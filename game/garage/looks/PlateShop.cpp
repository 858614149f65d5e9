/*
 * Lets the player put together a collectors' plate, tells its price or why he can't have it, and
 * sells it and puts it on his car. What he is composing lives only in the two inputs and in the
 * chosen metal; Written makes a plate of them whenever one is needed. Typing, choosing a metal and
 * showing a bought plate all end in UpdatePrice, which draws the preview and the metals and then
 * lets ShowAnswer set buttons and message. A click on a plate that he owns loads it into the
 * inputs again.
 */
#include "game/garage/looks/PlateShop.h"

#include "game/core/storage/PlayerPreferences.h"
#include "game/core/text/Translations.h"
#include "game/garage/looks/PlateEditor.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/base/Colors.h"
#include "platform/base/Numbers.h"
#include "platform/ui/UIInput.h"

static const Register<NumberPlateSystem> registerShop;
static const Register<PlateInformations> registerItem;

// ---- A plate ----

void PlateInformations::Describe(Description<PlateInformations>& item) {
    item.Fields<&PlateInformations::plateindex>();
    item.Messages<&PlateInformations::OnClick>();
}

void PlateInformations::UpdatePlate() { NumberPlateClass::Show(object, plateData); }

void PlateInformations::OnClick() {
    NumberPlateSystem* const shop = NumberPlateSystem::instance.Get();
    if (!shop) return;
    // Plates made by ShowPurchased are given no index, so by default they have -1 and bring their
    // whole plate along instead.
    if (plateindex >= 0) shop->OnSelectItem(&object);
    else shop->Show(plateData);
}

// ---- The shop ----

void NumberPlateSystem::Describe(Description<NumberPlateSystem>& shop) {
    using N = NumberPlateSystem;
    shop.Fields<&N::plateCode, &N::plateNumber, &N::platePrice, &N::message, &N::preview, &N::grid, &N::buyButton,
                &N::wearButton, &N::purchased, &N::purchasedName>();
    shop.Messages<&N::OnInputChanged, &N::Purchase, &N::Wear>();
}

/// He sees what he wears, or how his own letters would look.
void NumberPlateSystem::OnStart() {
    plateNumber->validator = [](auto, std::string_view digit) { return WesternDigits(digit); };
    ShowPurchased();
    // Show ends in UpdatePrice itself, so the call below is only for a player who wears no
    // collectors' plate.
    if (const auto worn = CollectorsPlates::Worn()) return Show(*worn);
    UpdatePrice();
}

PlateData NumberPlateSystem::Written() const {
    const PlateData* const metal = PlateListData::GetDataAt(selected);
    // An index outside the list gives an empty plate, which still takes the texts from the inputs.
    PlateData plate = metal ? *metal : PlateData();
    plate.code = plateCode->text;
    plate.number = plateNumber->text;
    return plate;
}

void NumberPlateSystem::OnSelectItem(Object* item) {
    selected = item->Get<PlateInformations>()->plateindex;
    // Written reads the chosen metal, so the index has to be set before this.
    PlayerPrefsWrapper::SetString("plate_model", Written().model);
    UpdatePrice();
}

void NumberPlateSystem::Show(const PlateData& bought) {
    const PlateData* const metal = PlateListData::OfModel(bought.model);
    // The metal found lies in the list itself, so its distance from the beginning is its index:
    // the third one gives 2. A model that isn't in the list leaves the choice as it was.
    if (metal) selected = int(metal - PlateListData::All().data());
    plateCode->SetText(bought.code);
    plateNumber->SetText(bought.number);
    UpdatePrice();
}

void NumberPlateSystem::Say(const char* text, const char* color) {
    message->text = Translations::Get(text);
    message->color = ColorNamed(color);
}

void NumberPlateSystem::UpdatePrice() {
    const PlateData written = Written();
    NumberPlateClass::Show(*preview, written);
    for (PlateInformations* item : grid->GetAllInChildren<PlateInformations>()) {
        const PlateData* const metal = PlateListData::GetDataAt(item->plateindex);
        // Copying the metal's entry replaces the texts as well, so code and number have to follow
        // it.
        if (metal) item->plateData = *metal;
        item->plateData.code = written.code;
        item->plateData.number = written.number;
        item->UpdatePlate();
        item->object.FindChild("Frame")->SetActive(item->plateindex == selected);
    }
    ShowAnswer(written);
}

void NumberPlateSystem::ShowAnswer(const PlateData& plate) {
    using enum CollectorsPlates::Answer;
    // Nothing is bought here. Purchased means that buying would succeed, which is why the button
    // to buy shows for it.
    const auto answer = CollectorsPlates::canPurchase(plate);
    const auto worn = CollectorsPlates::Worn();
    const bool isOnCar = worn && worn->getUniqueCode() == plate.getUniqueCode(); // on its own metal
    // The same unique code on another model is on the car, yet not as shown here: then the button
    // to wear it stays hidden, and the message says that it is purchased, not that the car wears
    // it.
    const bool isWorn = isOnCar && worn->model == plate.model;
    buyButton->SetActive(answer == Purchased);
    wearButton->SetActive(answer == AlreadyPurchased && !isOnCar);
    platePrice->object.Parent()->SetActive(answer == Purchased || answer == NotEnoughMoney);
    platePrice->text = Translations::Number(CollectorsPlates::PriceOf(plate.code, plate.number));
    // A plate that can be bought gets no message, so the last one has to go first.
    message->text.clear();
    if (answer == AlreadyPurchased)
        Say(isWorn ? "Your car wears it" : "Already purchased", isWorn ? "lagoon" : "plate");
    if (answer == NotEnoughMoney) Say("Not Enough Money", "brake");
    if (answer != Invalid) return;
    // If the answer is Invalid, a code of "12" without a number asks for the number; with both
    // written, the hint is about digits.
    const bool lacksCode = plate.code.empty(), lacksNumber = plate.number.empty();
    Say(lacksCode && lacksNumber ? "How plates are priced"
        : lacksCode              ? "Write a code, too"
        : lacksNumber            ? "Write a number, too"
                                 : "Enter digits only",
        "plate");
}

// ---- Buying and wearing ----

void NumberPlateSystem::Purchase() {
    const PlateData plate = Written();
    // After any other answer UpdatePrice asks again and shows the reason on the page.
    if (CollectorsPlates::Purchase(plate) != CollectorsPlates::Answer::Purchased) return UpdatePrice();
    ShowPurchased();
    Wear();
    // Wear shows the plate again, and ShowAnswer replaces the message on the way, so this has to
    // be said after it.
    Say("Purchased", "lagoon");
    Dialogs::ShowCongratulationsYouOwn(&object, plate.code + ' ' + plate.number);
}

void NumberPlateSystem::Wear() {
    // Looks for his own plate by its unique code and wears that one, so the metal is the one he
    // bought and not the one chosen now. If none matches, he keeps what he wore.
    for (const PlateData& plate : CollectorsPlates::getPurchasedPlates())
        if (plate.getUniqueCode() == Written().getUniqueCode()) CollectorsPlates::Wear(plate);
    NumberPlateSetter::DressCar();
    if (const auto worn = CollectorsPlates::Worn()) Show(*worn); // on its own metal, whichever he looked at
}

/// The latest first.
void NumberPlateSystem::ShowPurchased() {
    purchased->DestroyChildren();
    const std::vector<PlateData> plates = CollectorsPlates::getPurchasedPlates();
    purchasedName->SetActive(!plates.empty());
    // Goes through the list from its end: of A, B and C, C is made first.
    for (auto plate = plates.rbegin(); plate != plates.rend(); ++plate)
        if (Object* const made = Object::Spawn("plates/Owned", purchased.Get())) {
            made->Get<PlateInformations>()->plateData = *plate;
            made->Get<PlateInformations>()->UpdatePlate();
        }
}
