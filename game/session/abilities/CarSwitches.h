#pragma once

#include "game/session/abilities/Ability.h"
#include "game/session/actions/CarButtonAction.h"

/// The siren goes on or off.
class SirenButtonAction : public CarButtonAction<SirenButtonAction, 16> {
public:
    static constexpr std::string_view ClassName = "SirenButtonAction";

    void Start(GameSession& session, bool forward) override;
};

/// A police car's siren.
class SirenAbility final : public Ability {
public:
    void ToggleSiren();

    static void Describe(Description<SirenAbility>& ability);
    bool IsThere() const override;
    void ShowOn(ProgressButton& button) const override;
};

/// The car can't be seen any more, or can again.
class VanishButtonAction : public CarButtonAction<VanishButtonAction, 15> {
public:
    static constexpr std::string_view ClassName = "VanishButtonAction";

    void Start(GameSession& session, bool forward) override;
};

/// Some cars can't be seen while their drivers wish so.
class VanishAbility final : public Ability {
public:
    void ToggleVanish();

    static void Describe(Description<VanishAbility>& ability);
    bool IsThere() const override;
    void ShowOn(ProgressButton& button) const override;
};

/// The engine drives all four wheels, or only the rear ones again.
class AxleButtonAction : public CarButtonAction<AxleButtonAction, 17> {
public:
    static constexpr std::string_view ClassName = "AxleButtonAction";

    void Start(GameSession& session, bool forward) override;
};

/// Some cars drive all their wheels or two, as their drivers wish. They begin with all, and later games as the last one
/// ended.
class AxleAbility final : public Ability {
public:
    void ToggleAxle();

    static void Describe(Description<AxleAbility>& ability);
    bool IsThere() const override;
    void Begin() override;
    void ShowOn(ProgressButton& button) const override; // "icon" for all wheels, "icon_d" for two

private:
    bool wantsAll = true;
};
