/*
 * Keeps the plate that the player writes himself in stored values, and shows what he wears on his
 * car in the garage and on screens. PlayersPlate decides what that is: a collectors' plate, if he
 * wears one, stands in for the stored city, code and number together. A change of text or city
 * takes off the collectors' plate, stores the new values and then calls DressCar. That one dresses
 * the car and afterwards refreshes the previews and the marks on the places, which read the same
 * values again.
 */
#include "game/garage/looks/PlateEditor.h"

#include "game/core/ConfigFile.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/CarInformations.h"
#include "game/garage/looks/CollectorsPlates.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/ui/screens/GuiManager.h"
#include "game/ui/widgets/UILabelDynamic.h"
#include "platform/base/Colors.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"

static const Register<NumberPlateSetter> registerNumberPlateSetter;
static const Register<NumberPlateClass> registerNumberPlateClass;
static const Register<NumberPlateSelect> registerNumberPlateSelect;

// ---- The player's plate ----

static constexpr Stored<std::string> freeCode{"car_codeplate"}, freeNumber{"car_numberplate", "RIZID"};

static PlateData PlayersPlate() {
    // The stored values stay untouched beneath a collectors' plate, so his own plate is there
    // again as soon as he wears none.
    if (const auto bought = CollectorsPlates::Worn()) return *bought;
    // Here the model is a city's name and not a picture's, so whoever draws it has to find the set
    // of that city first.
    return {.model = freePlateCity.Or(ConfigFile::defaultNumberPlate), .code = freeCode, .number = freeNumber};
}

std::string NumberPlateSetter::player_Area_plate() { return PlayersPlate().model; }
std::string NumberPlateSetter::player_code_plate() { return PlayersPlate().code; }
std::string NumberPlateSetter::player_number_plate() { return PlayersPlate().number; }

void NumberPlateSetter::DressCar() {
    // Without a car or a set of plates only this step is left out; previews and marks are still
    // brought up to date.
    if (CarInformations::garageCar && NumbersPlatesPrefabs::instance)
        NumbersPlatesPrefabs::instance->LinkPlayersPlate(*CarInformations::garageCar);
    NumberPlateClass::ShowAll();
    // Both the place chosen before and the new one have to change their marks, so all of them
    // compare again.
    for (NumberPlateSelect* choice : Object::FindAll<NumberPlateSelect>()) choice->Mark();
}

// ---- The page ----

void NumberPlateSetter::Describe(Description<NumberPlateSetter>& page) {
    using N = NumberPlateSetter;
    page.Fields<&N::number, &N::code>();
    page.Messages<&N::OnInputChanged, &N::UpdateNumberPlate>();
}

void NumberPlateSetter::OnEnable() {
    if (number) number->SetText(freeNumber);
    if (code) code->SetText(freeCode);
}

void NumberPlateSetter::OnInputChanged() {
    // This has to come before DressCar: PlayersPlate prefers a worn collectors' plate, and what he
    // types would not show.
    CollectorsPlates::TakeOff();
    if (number) freeNumber = number->text;
    if (code) freeCode = code->text;
    DressCar();
}

void NumberPlateSetter::UpdateNumberPlate() {
    if (CameraRotate::instance) CameraRotate::instance->DisableGUI();
    GuiManager::ClearGui();
}

// ---- On screens ----

void NumberPlateClass::Describe(Description<NumberPlateClass>& preview) {
    preview.Messages<&NumberPlateClass::OnClick>();
}

/// The picture of a board has the name of its template.
void NumberPlateClass::Show(const Object& preview, const PlateData& plate) {
    // Hands back the line's area, so that the two can share their room below. A preview needs both
    // children by these names, each with a UILabel and a UIArea.
    const auto write = [&](const char* name, const std::string& text) -> UIArea& {
        const Object& line = *preview.FindChild(name);
        line.Get<UILabel>()->text = text;
        line.Get<UILabel>()->color = plate.letters;
        return *line.Get<UIArea>();
    };
    UIArea &code = write("label(code)", plate.code), &number = write("label(number)", plate.number);
    const float room = number.to.x - code.from.x;
    // Only the border between the two moves. With the code's left edge at 0, the number's right
    // edge at 100 and a share of 0.22, it lies at 22. The outer edges stay, so showing a plate
    // again starts from the same room.
    code.to.x = number.from.x = code.from.x + room * ShareOfCode(plate.code, plate.number, 0.22f);
    if (const Object* const board = preview.FindChild("Board")) board->Get<UITexture>()->picture = plate.model;
}

void NumberPlateClass::Show() {
    if (const auto bought = CollectorsPlates::Worn()) return Show(object, *bought);
    const NumbersPlatesPrefabs* const plates = NumbersPlatesPrefabs::instance.Get();
    // An unknown city still gives the first set; the picture's name stays empty only when there
    // are no plates at all.
    const NPPrefab* const set = plates ? plates->Find(NumberPlateSetter::player_Area_plate()) : nullptr;
    Show(object, {.model = set ? set->WideNP : "",
                  .letters = ColorNamed("ink"),
                  .code = NumberPlateSetter::player_code_plate(),
                  .number = NumberPlateSetter::player_number_plate()});
}

void NumberPlateClass::ShowAll() {
    for (NumberPlateClass* preview : Object::FindAll<NumberPlateClass>()) preview->Show();
}

void NumberPlateClass::OnClick() {
    if (CameraRotate::instance) CameraRotate::instance->ShowNumberPlateGUI();
}

// ---- Places ----

void NumberPlateSelect::Describe(Description<NumberPlateSelect>& choice) {
    choice.Messages<&NumberPlateSelect::OnSelectItem, &NumberPlateSelect::OnClick>();
}

std::string NumberPlateSelect::Area() const {
    const UILabelDynamic* const label = object.GetInChildren<UILabelDynamic>();
    return label ? label->TextKey() : "";
}

// While he wears a collectors' plate, the key is compared with its model and not with the stored
// city.
void NumberPlateSelect::Mark() { UIPlate::ShowChosen(object, Area() == NumberPlateSetter::player_Area_plate()); }

void NumberPlateSelect::OnSelectItem() {
    // A place without a key leaves everything as it was, even a collectors' plate on the car.
    if (Area().empty() || !NumbersPlatesPrefabs::instance) return;
    CollectorsPlates::TakeOff();
    freePlateCity = Area();
    hasChosenPlate = 1;
    NumberPlateSetter::DressCar();
}
