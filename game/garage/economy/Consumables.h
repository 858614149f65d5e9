#pragma once

#include "game/core/storage/Stored.h"
#include "platform/scene/Object.h"

#include <string>
#include <vector>

/// Something that the player earns in pieces and uses up in drives. Both counts only grow.
struct Consumable {
    Stored<int> earned, spent; // newcomers have earned some

    int Left() const { return std::max(earned - spent, 0); }
};

namespace Consumables {

inline constexpr Consumable Nos{{"NOS", 20}, {"ConsumedNos"}}, Smoke{{"SMOKE", 20}, {"ConsumedSmoke"}},
    Effect{{"EFFECT", 20}, {"ConsumedEffect"}};

inline constexpr Stored<std::string, EncryptedPlayerPrefs> chosenEffect{"EffectPrefab", "TNT"};

struct Uses {
    int nos = 0, smoke = 0, effect = 0;
};

/// The player has won so many.
void Earn(const Consumable& consumable, int count);

/// Books what a player used up in one session: once, however often it is told. Of a kind of which he used more
/// than he had nothing is booked.
void Book(const std::string& profile, const std::string& session, const Uses& uses);

} // namespace Consumables

/// Keeps on a label how much is left of one of them.
class ConsumableCount : public Component {
public:
    std::string kind; // "NOS", "SMOKE" or "EFFECT"

    static void Describe(Description<ConsumableCount>& count);
    void OnEnable() override;

private:
    void Refresh();
};

/// In the garage, where nothing drives: what a car's rear tyres give off in one frame.
void SmokeFromRearTyres(const Object& car, const Color& color);

/// Colours of smoke to choose. The car in the garage tries them out.
class ColorButton : public Component {
public:
    std::vector<Color> colors; // five, one after the other
    Ref<Object> swatches;      // whose children show them

    void OnClick();

    static void Describe(Description<ColorButton>& button);
    void OnEnable() override;
    void OnStart() override;

private:
    Routine TryOut();
};

/// An effect to choose: one of those that levels have below "preloadedEffect".
class EffectButton : public Component {
public:
    std::string effect;

    void OnClick();

    static void Describe(Description<EffectButton>& button);
    void OnEnable() override;
    void OnStart() override;
};
