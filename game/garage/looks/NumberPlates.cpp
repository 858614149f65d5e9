/*
 * Puts number plates on cars, divides their room between code and number, and keeps the stored
 * country of the plate up to date. Given a city name, LinkToCar looks among the shop's plates
 * first and then among the sets, and passes the result to the other LinkToCar, which fits both
 * ends of the car through Screw. SetDefaultPlate picks a set by the home country for a player who
 * hasn't chosen a plate. PlateBoard builds the flat metal from a picture.
 */
#include "game/garage/looks/NumberPlates.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/ConfigFile.h"
#include "game/core/storage/SharedValues.h"
#include "game/garage/looks/CollectorsPlates.h"
#include "game/garage/looks/Flags.h"
#include "game/garage/looks/PlateEditor.h"
#include "platform/base/Unicode.h"
#include "platform/physics/Physics.h"
#include "platform/render/MeshRenderer.h"
#include "platform/ui/WorldText.h"

static const Register<NumbersPlatesPrefabs> registerNumbersPlatesPrefabs;
static const Register<PlateBoard> registerPlateBoard;

void NPPrefab::Describe(Description<NPPrefab>& set) {
    using N = NPPrefab;
    set.Fields<&N::cityName, &N::TallNP, &N::WideNP, &N::FrontPlate, &N::BackPlate, &N::countryCode>();
}

void NumbersPlatesPrefabs::Describe(Description<NumbersPlatesPrefabs>& plates) {
    plates.Fields<&NumbersPlatesPrefabs::NumbersPlates, &NumbersPlatesPrefabs::onEach>();
}

// ---- On a car ----

static void Write(const Object& plate, std::string_view label, std::string_view text) {
    // A plate may lack one of the labels; that text is then left out.
    const Object* const object = plate.FindChild(label);
    if (WorldLabel* const written = object ? object->Get<WorldLabel>() : nullptr) written->text = text;
}

// Gives the part of the room that the code gets. With a usual share of 0.3, "ABC" and "12" give 3
// / 5 = 0.6, which lies between 0.3 and 0.7. Fewer than three letters keep the usual share, and
// without any the number gets all the room.
float ShareOfCode(std::string_view code, std::string_view number, float usual) {
    if (code.empty()) return 0;
    // Counted in UTF-16 units, since the bytes of UTF-8 would make Arabic letters count double.
    const float letters = float(ToUtf16(code).size()), digits = float(ToUtf16(number).size());
    return letters < 3 ? usual : std::max(usual, std::min(letters / (letters + digits), 1 - usual));
}

static void ShareBoard(const Object& plate) {
    WorldLabel* labels[2] = {};
    for (int i = 0; i < 2; ++i) {
        const Object* const object = plate.FindChild(i == 0 ? "label(code)" : "label(number)");
        labels[i] = object ? object->Get<WorldLabel>() : nullptr;
        // Both labels must be there before a width is changed.
        if (!labels[i]) return;
    }
    const auto& [code, number] = labels;
    const float room = code->width + number->width;
    // With widths of 30 and 70 and a share of 0.6, the code gains 30 and they become 60 and 40.
    const float more = room * ShareOfCode(code->text, number->text, code->width / room) - code->width;
    code->width += more;
    number->width -= more;
    // One gains what the other loses, so both centres move the same way by half of it.
    for (WorldLabel* label : labels) // their outer ends stay
        label->object.SetLocalPosition(label->object.LocalPosition() - Vector3(more / 2, 0, 0));
}

/// Takes off what the holder carried. Returns the new plate, if there is one.
static Object* Screw(Object* holder, const std::string& plate, std::string_view code, std::string_view number) {
    // Without a holder or a template name the old plate stays on.
    if (!holder || plate.empty()) return nullptr;
    holder->DestroyChildren();
    Object* const made = Object::Spawn(plate, holder);
    if (!made) return nullptr;
    made->SetLocalPose({});
    made->layer = Layer::Named("Plane");
    Write(*made, "label(code)", code);
    Write(*made, "label(number)", number);
    // Comes after the texts are written, because their lengths decide the shares.
    ShareBoard(*made);
    return made;
}

bool NumbersPlatesPrefabs::LinkToCar(Object& car, const NPPrefab& set, std::string_view code, std::string_view number) {
    const struct {
        const char *wide, *tall;
        const std::string& ofItsOwn;
    } ends[] = {{"NumplateFW", "NumplateFT", set.FrontPlate}, {"NumplateBW", "NumplateBT", set.BackPlate}};
    for (const auto& [wide, tall, ofItsOwn] : ends) {
        Object* const holder = car.FindChild(wide);
        // Each end is decided by itself, so a car can be wide in front and tall behind. A wide
        // holder takes WideNP even when the set has a plate of its own for that end.
        Object* const plate = holder
                                  ? Screw(holder, set.WideNP, code, number)
                                  : Screw(car.FindChild(tall), ofItsOwn.empty() ? set.TallNP : ofItsOwn, code, number);
        // A child of the plate, so it goes away together with it.
        if (plate && !onEach.empty()) Object::Spawn(onEach, plate);
    }
    // The caller may just have changed plateCountry, on which the flags depend when none was
    // chosen.
    ShowPlayersFlag();
    return true;
}

const NPPrefab* NumbersPlatesPrefabs::Find(std::string_view cityName) const {
    if (NumbersPlates.empty()) return nullptr;
    const auto found = std::ranges::find(NumbersPlates, cityName, &NPPrefab::cityName);
    // An unknown city gets the first set; null comes back only when there are no sets. The pointer
    // leads into NumbersPlates and holds until that list changes.
    return found == NumbersPlates.end() ? &NumbersPlates.front() : &*found;
}

bool NumbersPlatesPrefabs::LinkToCar(Object& car, std::string_view cityName, std::string_view code,
                                     std::string_view number) {
    // The one model serves wide and tall holders alike.
    if (const PlateData* const sold = PlateListData::OfModel(cityName)) // which says nothing about his country
        return LinkToCar(car, {.TallNP = sold->model, .WideNP = sold->model}, code, number);
    const NPPrefab* const set = Find(cityName);
    if (!set) Debug::LogError("there are no number plates");
    // A car with a NetworkRigidbody doesn't count as the one in the garage, so its plate leaves
    // the stored country alone.
    const bool isInGarage = !car.Get<NetworkRigidbody>();
    if (set && isInGarage) plateCountry = set->countryCode;
    // The empty set has no template names, so Screw changes nothing.
    return LinkToCar(car, set ? *set : NPPrefab(), code, number);
}

bool NumbersPlatesPrefabs::LinkPlayersPlate(Object& car) {
    using N = NumberPlateSetter;
    return LinkToCar(car, N::player_Area_plate(), N::player_code_plate(), N::player_number_plate());
}

// ---- The player's country ----

void NumbersPlatesPrefabs::SetDefaultPlate() {
    const std::string country = homeCountry;
    if (!instance || hasChosenPlate != 0 || country == ConfigFile::defaultFlag) return;
    const std::vector<NPPrefab>& sets = instance->NumbersPlates;
    // Where several cities share the country, the first in the list is taken.
    const auto set = std::ranges::find(sets, country, &NPPrefab::countryCode);
    if (set != sets.end()) {
        freePlateCity = set->cityName;
        plateCountry = set->countryCode;
        PlayerPrefsWrapper::SetInt("car_areaplate_selected", int(set - sets.begin()));
        NumberPlateSetter::DressCar();
    }
    // Also without a matching set, since PlayerCountry can fall back on the home country itself.
    ShowPlayersFlag();
}

// ---- The board ----

void PlateBoard::Describe(Description<PlateBoard>& board) { board.Fields<&PlateBoard::picture, &PlateBoard::size>(); }

void PlateBoard::OnCreate() {
    const auto metal = std::make_shared<Material>();
    metal->name = "plate";
    metal->kind = Material::Kind::Cutout; // of any shape
    metal->alwaysSeen = true;
    metal->roughness = 0.4f;
    metal->colorMap = picture;
    const auto board = std::make_shared<Mesh>();
    const Vector2 half = size * 0.5f;
    // Who looks at it sees x run to the left.
    board->positions = {{half.x, half.y, 0}, {-half.x, half.y, 0}, {-half.x, -half.y, 0}, {half.x, -half.y, 0}};
    // The picture's left edge lies at positive x, which is on the viewer's left.
    board->uvs = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    board->indices = {0, 2, 1, 0, 3, 2};
    board->ComputeNormals();
    board->Changed();
    object.Add<MeshRenderer>().parts = {{board, metal}};
}
