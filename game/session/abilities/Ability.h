#pragma once

#include "platform/scene/Object.h"

class GameAction;
class ProgressButton;

/// Something that only some cars or places let a driver do. Sits beside the session, shows on its button how it stands,
/// and hands the session an action for each use, so that a replay shows it:
///
///     class SirenAbility final : public Ability {
///     public:
///         void ToggleSiren() { Use<SirenButtonAction>(); } // button and key send this
///
///         static void Describe(Description<SirenAbility>& ability);
///         bool IsThere() const override;
///         void ShowOn(ProgressButton& button) const override;
///     };
///
/// A new one is a file here with its action, whose number GameAction::Age() tells how to choose; a line for it and one
/// for its key in the template world/Level; a button in world/Abilities; and the key in the table XInput, with its name
/// in the texts. What every driver has stands in Abilities.
class Ability : public Component {
public:
    Ref<ProgressButton> button; // seen while the ability is there; a level may lack it

    virtual bool IsThere() const = 0; // for the player's car, in this game
    virtual void Begin() {}           // it has just come, with another car or a new game
    virtual void ShowOn(ProgressButton& button) const = 0;

    static void Describe(Description<Ability>& ability);
    void OnStart() final;
    void OnFrame() final;

protected:
    template <class Action>
    void Use() {
        auto action = std::make_shared<Action>();
        action->CarId = PlayersCar();
        Do(std::move(action));
    }

private:
    static int PlayersCar(); // in the log
    static void Do(std::shared_ptr<GameAction> action);
    void Forget() { wasThere = false; }

    bool wasThere = false; // in the frame before, in this game
};
