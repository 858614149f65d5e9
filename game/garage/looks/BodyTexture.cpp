/*
 * Turns the word for a car's look into materials. SetTextureFromPlayerPref finds the word, either
 * stored or its own, and doSet paints a copy of the "paint" material that all parts of this car
 * share. It then tells OnBodyTextureChanged on the same object, which first takes back what the
 * former look had replaced and then swaps the materials that belong to the new one. The button at
 * the end passes a message to the selected car and is only active when that car has several looks.
 */
#include "game/garage/looks/BodyTexture.h"

#include "game/core/scene/IsGarage.h"
#include "game/core/storage/PlayerPreferences.h"
#include "game/garage/InstantiateCars.h"
#include "game/garage/looks/TexturesReplacerList.h"
#include "game/multiplayer/NetworkLobby.h"
#include "platform/animation/Animation.h"
#include "platform/base/Content.h"
#include "platform/base/MainThread.h"
#include "platform/base/Words.h"
#include "platform/render/Display.h"
#include "platform/scene/Scene.h"
#include "platform/ui/UIWidget.h"

#include <charconv>

static const Register<SetTextureFromPlayerPref> registerPaint;
static const Register<OnBodyTextureChanged> registerChanges;
static const Register<UIButtonSendMessageToGridSelected> registerButton;

constexpr std::string_view colorMark = "color_";

// Reads the digits at places 0, 2 and 4 and divides each by 16: "color_F080C0" gives 15/16, 8/16
// and 12/16, that is 0.9375, 0.5 and 0.75. The brightest part is therefore 15/16, not 1. The mark
// in front may be missing.
Color ColorFromLook(std::string_view look) {
    const std::string_view digits = look.starts_with(colorMark) ? look.substr(colorMark.size()) : look;
    std::array<float, 3> parts{};
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const char* const digit = digits.data() + 2 * i;
        int value = 0;
        if (2 * i >= digits.size() || std::from_chars(digit, digit + 1, value, 16).ec != std::errc()) {
            Debug::LogError("Invalid Color value provided: ", look);
            return Color::Clear;
        }
        parts[i] = float(value) / 16;
    }
    return {parts[0], parts[1], parts[2]};
}

std::string PictureOfCar(const std::string& car, std::string_view look) {
    // The slash in a look would read as a further folder: "paint/stripes" is looked up as
    // "paint_stripes" below the car's own name.
    const std::string usual = "cars/" + car, own = usual + '/' + Replaced(look, "/", "_");
    return Content::Has(Content::Kind::Picture, own) ? own : usual;
}

void SetTextureFromPlayerPref::Describe(Description<SetTextureFromPlayerPref>& paint) {
    paint.Fields<&SetTextureFromPlayerPref::key, &SetTextureFromPlayerPref::tex>();
}

/// In a match others say how a player's car looks.
void SetTextureFromPlayerPref::OnEnable() {
    // Only a car with a key, in a match and outside the garage, is left alone here; it waits for
    // somebody to call doSet.
    if (key.empty() || !NetworkLobby::IsMultiplayer() || IsGarage(Scene::Name())) LoadLocal();
}

void SetTextureFromPlayerPref::LoadLocal() { doSet(key.empty() ? tex : PlayerPrefsWrapper::GetString(key)); }

/// Null when it doesn't wear that.
static MaterialPtr FindWorn(const MeshRenderer& renderer, std::string_view material) {
    for (const Model::Part& part : renderer.parts)
        if (part.material->name == material) return part.material;
    return nullptr;
}

std::shared_ptr<Material> SetTextureFromPlayerPref::Lacquer() {
    // The first part that wears "paint" provides the copy, and each further one gets the same
    // copy. Parts that have it already are passed over, so this can be called again at any time
    // and also catches parts that were added since.
    for (MeshRenderer* part : object.GetAllInChildren<MeshRenderer>()) {
        const MaterialPtr worn = FindWorn(*part, "paint");
        if (!worn || worn == body) continue;
        if (!body) body = std::make_shared<Material>(*worn);
        part->SetMaterial("paint", body);
    }
    return body;
}

static TexturePtr PictureOf(const std::string& look) {
    // One white picture serves all plain colours; the material's colour does the rest.
    static const TexturePtr plain = Texture::OneColor(Color::White);
    return look.starts_with(colorMark) ? plain : FindTexture(TexturesReplacerListData::GetAlternativeTextureName(look));
}

void PrepareLook(const std::string& look) {
    const TexturePtr picture = look.empty() || !Display::Current() ? nullptr : PictureOf(look);
    // The picture is captured by value, so it lives until the worker is done even if the car has
    // changed its look by then.
    if (picture) Workers::Run([picture] { picture->Decode(); });
}

void SetTextureFromPlayerPref::doSet(const std::string& look) {
    // Noted before anything can fail, so tex tells the look that was asked for last, even when its
    // picture is not found.
    tex = look;
    if (look.empty()) return;
    const TexturePtr picture = PictureOf(look);
    if (!picture) return;
    if (!Lacquer()) return Debug::LogError("there is nothing to paint on ", object.Path());
    PrepareLook(look); // while the rest of the level starts
    const bool isColor = look.starts_with(colorMark);
    body->colorMap = picture;
    // White leaves a picture as it is; without this the colour of an earlier "color_" look would
    // tint it.
    body->color = isColor ? ColorFromLook(look) : Color::White;
    if (OnBodyTextureChanged* const others = object.Get<OnBodyTextureChanged>()) others->ChangeBodyTo(look);
}

// ---- What goes with it ----

void OnBodyTextureChanged::Change::Describe(Description<Change>& change) {
    change.Fields<&Change::onChangeTo, &Change::meshName, &Change::material, &Change::newMaterial>();
}

void OnBodyTextureChanged::Describe(Description<OnBodyTextureChanged>& car) {
    car.Fields<&OnBodyTextureChanged::changes>();
}

void OnBodyTextureChanged::ChangeBodyTo(std::string_view look) {
    // The old look has to be undone first: otherwise its replacements would be noted in "before"
    // as if the car had come with them.
    for (const Worn& worn : before)
        if (worn.renderer) worn.renderer->SetMaterial(worn.material->name, worn.material);
    before.clear();
    for (const Change& change : changes) {
        if (change.onChangeTo != look) continue;
        const auto material = std::make_shared<Material>(change.newMaterial);
        // The new material takes the name of the one it replaces, because FindWorn and the undoing
        // above go by that name.
        material->name = change.material;
        for (MeshRenderer* renderer : object.GetAllInChildren<MeshRenderer>()) {
            const MaterialPtr worn = FindWorn(*renderer, change.material);
            if (!worn || renderer->object.name.find(change.meshName) == std::string::npos) continue;
            before.push_back({renderer, worn});
            renderer->SetMaterial(change.material, material);
        }
    }
}

// ---- The button ----

void UIButtonSendMessageToGridSelected::Describe(Description<UIButtonSendMessageToGridSelected>& button) {
    using B = UIButtonSendMessageToGridSelected;
    button.Fields<&B::function>();
    button.Messages<&B::OnClick, &B::OnSelectItem>();
}

void UIButtonSendMessageToGridSelected::OnEnable() { OnSelectItem(InstantiateCars::Selected()); }

// Without a car, or with one that has a single look, the button can't be touched; from two looks
// on it can, and the can sprays to draw the eye to it.
void UIButtonSendMessageToGridSelected::OnSelectItem(Object* item) {
    const CarInformations* const car = item ? item->Get<CarInformations>() : nullptr;
    UITouch* const touch = object.Get<UITouch>();
    if (!touch) return;
    touch->isEnabled = car && car->allBodyTexturesNames.size() > 1;
    if (touch->isEnabled) Spray();
}

void UIButtonSendMessageToGridSelected::Spray() const {
    if (Animation* const can = object.Get<Animation>()) can->Play("SprayCan");
}

void UIButtonSendMessageToGridSelected::OnClick() {
    if (Object* const item = InstantiateCars::Selected()) item->Send(function);
    Spray();
}
