#pragma once

#include "platform/scene/Object.h"

#include <string>
#include <vector>

/// Something that the player earns in pieces and uses up in drives. Both counts are stored about him, and only grow.
struct Consumable {
    static constexpr int forNewcomers = 20; // earned by those about whom nothing is stored yet

    const char *earned, *spent;

    int Earned() const;
    int Left() const;
};
namespace Consumables {
inline constexpr Consumable Nos{"NOS", "ConsumedNos"}, Smoke{"SMOKE", "ConsumedSmoke"},
    Effect{"EFFECT", "ConsumedEffect"};
}

/// Keeps on a label how much is left of one of them.
class ConsumableCount : public Component {
public:
    std::string kind; // "NOS", "SMOKE" or "EFFECT"

    static void Describe(Description<ConsumableCount>& count);
    void OnEnable() override;
};

/// Colours of smoke to choose. The car in the garage tries them out.
class ColorButton : public Component {
public:
    std::vector<Color> colors; // five, one after the other
    Ref<Object> swatches;      // whose children show them

    void OnClick();

    static void Describe(Description<ColorButton>& button);
    void OnEnable() override;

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
};
