#pragma once

#include "game/core/GameChoice.h"
#include "platform/scene/Object.h"

/// The chosen game: what the player wants to play, from one run to the next. The menus write it, the session reads it.
/// While he plays, it has the session write down where the cars are.
class GameManager : public Component {
public:
    static inline GameChoice choice;
    static inline bool isWatcher = false; // the player only looks on

    /// The player has chosen a saved replay: the next level begins as one, and what still happens in this one doesn't
    /// count. Whether a replay plays here says Playing::IsReplay.
    static inline bool IsFullReplay = false;

    /// The one of this run, made when somebody first asks. It brings back the choice of the run before: empty texts
    /// when there was none.
    static GameManager& Instance();

    /// Call it before a level starts, or the level takes itself for the replay that played last.
    static void SetGameLogicType(std::string logic);

    void OnCreate() override;
    void OnPhysicsStep() override;
    void OnQuit() override;

private:
    static inline Ref<GameManager> instance;

    float recordElapsed = 0.2f; // seconds since the cars were last written down; the first step does it at once
};
