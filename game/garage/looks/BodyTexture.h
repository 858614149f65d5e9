#pragma once

#include "platform/render/MeshRenderer.h"

// How a car's body looks is one word: a picture, as in "paint/stripes", which fits every car, or "color_" and six
// hexadecimal digits, of which the first of each pair counts.

/// The colour of such a word; clear, with an error in the log, when it has none.
Color ColorFromLook(std::string_view look);

/// Reads its picture beside the game, so that the picture on the screen doesn't stop when a car first wears it.
void PrepareLook(const std::string& look);

/// A picture of the car, by the name of its template, with that look; with the one that it comes with if there is none.
std::string PictureOfCar(const std::string& car, std::string_view look);

/// Paints a car's body as its player has chosen, in the garage and in levels. It sits on the car.
class SetTextureFromPlayerPref : public Component {
public:
    std::string key; // under which the look is stored about the player; empty for cars of others
    std::string tex; // the look that it wears

    void LoadLocal();
    void doSet(const std::string& look);

    /// The lacquer of this car alone, for what changes it further; null when there is nothing to paint.
    std::shared_ptr<Material> Lacquer();

    static void Describe(Description<SetTextureFromPlayerPref>& paint);
    void OnEnable() override;

private:
    std::shared_ptr<Material> body; // its own, for all parts, so that they can be drawn as one
};

/// Changes further materials of a car while its body has a certain look: rims that match the paint.
class OnBodyTextureChanged : public Component {
public:
    struct Change {
        std::string onChangeTo; // the look
        std::string meshName;   // part of the names of the objects concerned; all when empty
        std::string material;   // what they wear there
        Material newMaterial;

        static void Describe(Description<Change>& change);
    };
    std::vector<Change> changes;

    void ChangeBodyTo(std::string_view look);

    static void Describe(Description<OnBodyTextureChanged>& car);

private:
    struct Worn {
        Ref<MeshRenderer> renderer;
        MaterialPtr material;
    };
    std::vector<Worn> before; // what the present look has replaced
};

/// Sends a message to the car that stands in the garage, as long as there is something to choose for it. It sits on the
/// button for paint.
class UIButtonSendMessageToGridSelected : public Component {
public:
    std::string function;

    void OnClick();
    void OnSelectItem(Object* item); // another car stands there

    static void Describe(Description<UIButtonSendMessageToGridSelected>& button);
    void OnEnable() override;

private:
    void Spray() const; // its "SprayCan", if it has one
};
