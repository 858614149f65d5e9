#pragma once

#include "game/session/abilities/Ability.h"
#include "game/session/actions/CarButtonAction.h"

/// A pair of gates opens for the player. It lasts until he has gone through or closes it.
class PortalButtonAction : public CarButtonAction<PortalButtonAction, 19> {
public:
    static constexpr std::string_view ClassName = "PortalButtonAction";

    bool IsAllowed(const GameSession& session) const override;
    Routine Apply(GameSession& session) override;
    void Start(GameSession& session, bool forward) override;
    void End(GameSession& session, bool forward) override { Start(session, !forward); }
};

/// Some cars open a pair of gates before them, which lead on: in trials to the cone.
class GateAbility final : public Ability {
public:
    float gateOpened = -1e9f; // when his latest gate was, on the session's clock

    void TogglePortal();
    bool HasPortals() const;   // his car can, and the game allows it
    float PortalShare() const; // of the time that has passed until he may open the next one

    static void Describe(Description<GateAbility>& ability);
    void OnCreate() override;
    bool IsThere() const override;
    void ShowOn(ProgressButton& button) const override;

private:
    void BeginAnew() { gateOpened = -1e9f; }
};
