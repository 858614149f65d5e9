#pragma once

#include "game/session/abilities/Ability.h"
#include "game/session/actions/CarButtonAction.h"

/// A crate with supplies comes down before the car. It lasts until somebody takes them.
class SupplyButtonAction : public CarButtonAction<SupplyButtonAction, 20> {
public:
    static constexpr std::string_view ClassName = "SupplyButtonAction";

    bool IsAllowed(const GameSession& session) const override;
    Routine Apply(GameSession& session) override;
    void Start(GameSession& session, bool forward) override;
};

/// Marks a car with a radio over which its driver can call for supplies.
class Supplysupport : public Component {
public:
    /// From the machine that drives the car: it has reached the crate with this number in the room.
    void TakeCrate(int view);

    static void Describe(Description<Supplysupport>& support) { support.Calls<&Supplysupport::TakeCrate>(); }
};

/// Who drives freely can call for a crate of supplies, once in a while.
class SupplyAbility final : public Ability {
public:
    static inline int supplyRefillTime = 28800; // seconds

    Ref<Object> supplyCrate; // that he has called and nobody has taken

    void SupplyButtonClicked();
    float SupplyShare() const;          // of the time that has passed until he may call the next one
    std::string SupplyTimeLeft() const; // until then, as "4:40:0"
    void WaitForNext();                 // his crate was taken

    static std::int64_t LastSupplyUseTime(); // milliseconds since 1970; 0 for never

    static void Describe(Description<SupplyAbility>& ability);
    void OnCreate() override;
    bool IsThere() const override;
    void ShowOn(ProgressButton& button) const override;

private:
    void BeginAnew();
};
