/*
 * Finds the player's country and shows its flag on poles and garage walls; it also moves the head
 * cloth of a driver. PlayerCountry gives a code, FlagOf turns it into a picture, and
 * ShowPlayersFlag brings that to the flags that already exist. The flag on a pole and the head
 * cloth get new vertex positions frame by frame, driven by the motion of the car, while a wall
 * flag is shaped once when it is created.
 */
#include "game/garage/looks/Flags.h"

#include "game/cars/physics/CarControl.h"
#include "game/core/Playing.h"
#include "game/core/storage/SharedValues.h"
#include "game/garage/looks/NumberPlates.h"
#include "game/garage/looks/TexturesReplacerList.h"
#include "platform/base/Content.h"
#include "platform/physics/RigidBody.h"
#include "platform/scene/Time.h"

static const Register<FlagAnimation> registerFlagAnimation;
static const Register<GarageFlag> registerGarageFlag;
static const Register<GhutraAnimation> registerGhutraAnimation;

// They make 9 by 3 squares, or 54 triangles.
static constexpr int Columns = 10, Rows = 4; // of the cloth's corners

std::string PlayerCountry() {
    const std::string chosen = chosenFlag, ofPlate = plateCountry;
    // "flag_AE" gives "AE". Anything without the prefix, also an empty setting, leaves the
    // decision to the plate and then to the home country.
    if (chosen.starts_with("flag_")) return chosen.substr(std::string_view("flag_").size());
    return ofPlate.empty() ? homeCountry : ofPlate;
}

void ShowPlayersFlag() {
    // FixFlag passes over those whose loadCountryFlag is off.
    for (FlagAnimation* flag : Object::FindAll<FlagAnimation>()) flag->FixFlag();
    for (GarageFlag* board : Object::FindAll<GarageFlag>()) board->ChangeFlagTo(PlayerCountry());
}

TexturePtr FlagOf(std::string_view country) {
    const std::string picture = TexturesReplacerListData::GetAlternativeTextureName(Text("flags/flag_", country));
    // The replaced name is tested, so a replacement without a picture also ends at the default
    // flag.
    const bool isKnown = Content::Has(Content::Kind::Picture, picture);
    return FindTexture(isKnown ? picture : Text("flags/flag_", ConfigFile::defaultFlag));
}

static MeshPtr MakePole(float height) {
    constexpr float radius = 0.009f;
    const auto pole = std::make_shared<Mesh>();
    // Corners 0 to 3 are the foot and 4 to 7 the top, so that side + 4 lies right above side.
    for (const float y : {0.0f, height})
        for (const Vector2& corner : {Vector2(1, 1), Vector2(-1, 1), Vector2(-1, -1), Vector2(1, -1)})
            pole->positions.emplace_back(corner.x * radius, y, corner.y * radius);
    for (std::uint32_t side = 0; side < 4; ++side) {
        // The last side wraps from corner 3 to corner 0. Side 0 becomes the triangles 0, 1, 4 and
        // 1, 5, 4.
        const std::uint32_t next = (side + 1) % 4;
        for (const std::uint32_t corner : {side, next, side + 4, next, next + 4, side + 4})
            pole->indices.push_back(corner);
    }
    pole->ComputeNormals();
    pole->Changed();
    return pole;
}

static std::shared_ptr<Mesh> MakeCloth() {
    const auto cloth = std::make_shared<Mesh>();
    // Only sized here: the callers fill in the positions, line by line in the same order as the
    // uvs.
    cloth->positions.resize(Columns * Rows);
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Columns; ++column)
            cloth->uvs.emplace_back(float(column) / (Columns - 1), float(row) / (Rows - 1));
    for (std::uint32_t row = 0; row + 1 < Rows; ++row)
        for (std::uint32_t column = 0; column + 1 < Columns; ++column) {
            // The first square has the corners 0, 1, 10 and 11 and becomes the triangles 0, 10, 1
            // and 1, 10, 11.
            const std::uint32_t corner = row * Columns + column, below = corner + Columns;
            for (const std::uint32_t index : {corner, below, corner + 1, corner + 1, below, below + 1})
                cloth->indices.push_back(index);
        }
    return cloth;
}

void FlagAnimation::Describe(Description<FlagAnimation>& flag) {
    flag.Fields<&FlagAnimation::poleHeight, &FlagAnimation::clothSize, &FlagAnimation::loadCountryFlag>();
}

void FlagAnimation::FixFlag() {
    if (loadCountryFlag) SetCountry(PlayerCountry());
}

void FlagAnimation::SetCountry(std::string_view code) { fabric->colorMap = FlagOf(code); }

void FlagAnimation::OnStart() { car = object.GetInParents<CarControl>(); }

void FlagAnimation::OnFrame() {
    constexpr float raisesPerSecond = 4;
    const bool isOut = !car || (car->flagOut && car->visible);
    // At 4 per second the flag is fully up or down after a quarter of a second.
    raised = MoveTowards(raised, isOut ? 1.0f : 0.0f, raisesPerSecond * Playing::SettlingDelta());
    // Meshes are made only once the flag has begun to rise, so a car that never shows it has none.
    if (raised > 0 && !renderer) Make();
    if (!renderer) return;
    renderer->SetEnabled(raised > 0);
    if (raised == 0) return;
    object.SetLocalScale(Vector3::One * raised);
    Wave();
}

void FlagAnimation::Make() {
    const auto steel = std::make_shared<Material>();
    steel->color = {0.75f, 0.75f, 0.78f};
    steel->twoSided = fabric->twoSided = true;
    steel->alwaysSeen = fabric->alwaysSeen = true; // also behind the car that it is held out of
    cloth = MakeCloth();
    renderer = &object.Add<MeshRenderer>();
    // The fabric exists from the beginning, so a country set before this point shows at once.
    renderer->parts = {{MakePole(poleHeight), steel}, {cloth, fabric}};
}

void FlagAnimation::Wave() {
    const Vector3 breeze = car ? Vector3(1.2f, 0, 0.8f) : object.Right() * 8;
    // The cloth feels the wind relative to the car: driving at 20 m/s adds 20 m/s from the front.
    const Vector3 felt = car ? breeze - car->rigidbody()->Velocity() : breeze;
    // A settling time of 0.02 s closes 12 % of the difference. The clamp keeps a long frame from
    // shooting past the target.
    wind = Lerp(wind, felt, Clamp01(6 * Playing::SettlingDelta()));
    const float speed = wind.Length();
    phase += (5 + 0.9f * speed) * Time::Delta();

    // The faster, the less it hangs down. Waves run outwards and grow on their way.
    const Quaternion toLocal = object.Rotation().Inverse();
    // Turned into the object's space, where the vertices are. A level wind of 3 m/s gives 1.2
    // against the pull of 1.2, so the cloth hangs at 45 degrees.
    const Vector3 outwards = toLocal * (wind * 0.4f + Vector3(0, -1.2f, 0)).Normalized();
    const Vector3 sideways = Cross(outwards, Vector3::Up).Normalized();
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < Columns; ++column) {
            const float way = float(column) / (Columns - 1), down = float(row) / (Rows - 1);
            // At the pole way is 0, which keeps that edge fixed; the free edge swings by up to
            // 0.13.
            const float swing = 0.13f * way * std::sin(7 * way + 1.2f * down - phase);
            cloth->positions[std::size_t(row * Columns + column)] =
                Vector3(0, poleHeight - down * clothSize.y, 0) + outwards * (way * clothSize.x) + sideways * swing;
        }
    cloth->ComputeNormals();
    cloth->Changed();
}

// ---- On a wall ----

void GarageFlag::Describe(Description<GarageFlag>& flag) { flag.Fields<&GarageFlag::size>(); }

std::shared_ptr<Material> GarageFlag::Cloth() {
    static const std::shared_ptr<Material> cloth = std::make_shared<Material>();
    return cloth;
}

void GarageFlag::OnCreate() {
    const auto hanging = MakeCloth();
    // Each uv gives the position of the same index. With a width of 1.8, u = 0 lands at x = 0.9
    // and u = 1 at -0.9.
    std::ranges::transform(hanging->uvs, hanging->positions.begin(), [&](const Vector2& place) { // in soft folds
        return Vector3((0.5f - place.x) * size.x, (0.5f - place.y) * size.y,
                       0.02f * std::sin(place.x * 14) * (0.4f + place.y));
    });
    hanging->ComputeNormals();
    hanging->Changed();
    Cloth()->twoSided = true;
    object.Add<MeshRenderer>().parts = {{hanging, Cloth()}};
    ChangeFlagTo(PlayerCountry());
}

void GarageFlag::ChangeFlagTo(std::string_view country) {
    // Without a picture the former flag stays on the material.
    if (const TexturePtr flag = FlagOf(country)) Cloth()->colorMap = flag;
    else Debug::LogError("Can not find flag ", country);
}

// ---- On a head ----

void GhutraAnimation::OnStart() {
    cloth = object.GetInChildren<MeshRenderer>();
    // Switched off here, so that OnFrame can rely on the cloth.
    if (!cloth || !object.GetInParents<CarControl>()) return SetEnabled(false);
    // A copy of the resting shape. Each frame starts from it, otherwise the offsets would add up.
    atRest = cloth->OwnMesh().positions;
    oldPos = object.Position();
}

void GhutraAnimation::OnFrame() {
    // The time is a divisor below, so tiny steps are left out. oldPos isn't touched then, and the
    // way counts in the next frame.
    if (Time::Delta() < 0.001f) return;
    const Vector3 way = object.Position() - std::exchange(oldPos, object.Position());
    animSpeed = std::min(way.Length() / Time::Delta() / 10, 10.0f);
    phase += (4 + 5 * animSpeed) * Time::Delta();
    // The push stops growing at 2, which is 20 m/s, while animSpeed quickens the flutter up to 10.
    const float strength = std::min(animSpeed, 2.0f);
    Mesh& mesh = cloth->OwnMesh();
    for (std::size_t i = 0; i < atRest.size(); ++i) {
        const Vector3& corner = atRest[i];
        // A corner at y = -0.12 has 0.10 of play; from -0.02 upwards it is 0 and the cloth stays
        // on the head.
        const float loose = std::max(0.0f, -0.02f - corner.y); // what hangs below the ears
        const float flutter = std::sin(phase + 30 * corner.y + 9 * corner.x);
        mesh.positions[i] = corner + Vector3(0.10f * flutter, 0.25f, -0.45f + 0.12f * flutter) * (loose * strength);
    }
    mesh.Changed();
}
