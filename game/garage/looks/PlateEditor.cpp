#include "game/garage/looks/PlateEditor.h"

#include "game/core/ConfigFile.h"
#include "game/core/storage/CheckedPreferences.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/garage/CameraRotate.h"
#include "game/garage/CarInformations.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/ui/UILabelDynamic.h"
#include "game/ui/screens/GuiManager.h"
#include "platform/ui/UIInput.h"
#include "platform/ui/UIPlate.h"
#include "platform/ui/UITexture.h"

static const Register<NumberPlateSetter> registerNumberPlateSetter;
static const Register<NumberPlateClass> registerNumberPlateClass;
static const Register<NumberPlateSelect> registerNumberPlateSelect;

// ---- The player's plate ----

std::string NumberPlateSetter::player_Area_plate() {
    return PlayerPrefsWrapper::GetString("car_areaplate", ConfigFile::defaultNumberPlate);
}
std::string NumberPlateSetter::player_code_plate() { return PlayerPrefsWrapper::GetString("car_codeplate"); }
std::string NumberPlateSetter::player_number_plate() {
    return PlayerPrefsWrapper::GetString("car_numberplate", "RIZID");
}

/// The car in the garage wears what has just been chosen.
static void DressCar() {
    if (CarInformations::garageCar && NumbersPlatesPrefabs::instance)
        NumbersPlatesPrefabs::instance->LinkPlayersPlate(*CarInformations::garageCar);
    NumberPlateClass::ShowAll();
}

// ---- The page ----

void NumberPlateSetter::Describe(Description<NumberPlateSetter>& page) {
    using N = NumberPlateSetter;
    page.Fields<&N::number, &N::code>();
    page.Messages<&N::OnInputChanged, &N::UpdateNumberPlate>();
}

void NumberPlateSetter::OnEnable() {
    if (number) number->SetText(player_number_plate());
    if (code) code->SetText(player_code_plate());
}

void NumberPlateSetter::OnInputChanged() {
    if (number) PlayerPrefsWrapper::SetString("car_numberplate", number->text);
    if (code) PlayerPrefsWrapper::SetString("car_codeplate", code->text);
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

void NumberPlateClass::Show() {
    const std::pair<const char*, std::string> lines[] = {{"label(code)", NumberPlateSetter::player_code_plate()},
                                                         {"label(number)", NumberPlateSetter::player_number_plate()}};
    for (const auto& [name, text] : lines)
        if (const Object* line = object.FindChild(name)) line->Get<UILabel>()->text = text;
    const NumbersPlatesPrefabs* const plates = NumbersPlatesPrefabs::instance.Get();
    const NPPrefab* const set = plates ? plates->Find(NumberPlateSetter::player_Area_plate()) : nullptr;
    // The picture of a board has the name of its template.
    if (const Object* board = object.FindChild("Board"); board && set) board->Get<UITexture>()->picture = set->WideNP;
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

void NumberPlateSelect::Mark() { UIPlate::ShowChosen(object, Area() == NumberPlateSetter::player_Area_plate()); }

void NumberPlateSelect::OnSelectItem() {
    if (Area().empty() || !NumbersPlatesPrefabs::instance) return;
    PlayerPrefsWrapper::SetString("car_areaplate", Area());
    EncryptedPlayerPrefs::SetInt("car_areaplate_setted", 1);
    DressCar();
    for (NumberPlateSelect* choice : Object::FindAll<NumberPlateSelect>()) choice->Mark();
}
