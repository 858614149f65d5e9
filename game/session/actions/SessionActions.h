#pragma once

#include "game/core/GameChoice.h"
#include "game/session/actions/ActionFields.h"

/// The first of each game: all that it takes to set the same one up again.
class SessionInitializeAction : public ActionOf<SessionInitializeAction, 1> {
public:
    static constexpr std::string_view ClassName = "SessionInitializeAction";

    std::int32_t MainCarId = 0; // the player's
    std::string Scene, CarModel;
    GameChoice Choice;
    std::string EffectToUse;
    double Date = 0; // days since 30 December 1899, local time
    bool IsWatcher = false;
    bool IsPrivate = false;                                                 // the room has a password
    std::int32_t AvailableSmoke = 0, AvailableNos = 0, AvailableEffect = 0; // uses left at the start
    std::int64_t LastSupplyUseTime = 0;                                     // milliseconds on the server's clock

    static void Fields(auto& action, auto&& field) {
        field("    CarId : ", action.MainCarId);
        field(", Scene : ", action.Scene);
        field(", CarModel : ", action.CarModel);
        field(", GameType ", action.Choice.gameType);
        field(", GameMode ", action.Choice.gameMode);
        field(" ,GameDifficulty : ", action.Choice.gameDifficulty);
        field(",GameLogicType : ", action.Choice.gameLogicType);
        field(" ,RoomType : ", action.Choice.roomType);
        field(" ,EffectToUse : ", action.EffectToUse);
        field("", action.Date);
        field(" IsWatcher : ", action.IsWatcher);
        field(", IsPrivate ", action.IsPrivate);
        field(" , AvailableSmoke : ", action.AvailableSmoke);
        field(", AvailableNos", action.AvailableNos);
        field(", AvailableEffect : ", action.AvailableEffect);
        field("", action.LastSupplyUseTime, 0.1f);
    }

    Routine Apply(GameSession& session) override; // in the next frame, when the whole level is there
    void Start(GameSession& session, bool forward) override;
};

/// The look round is over, the player may drive.
class SessionStartAction : public ActionOf<SessionStartAction, 2> {
public:
    static constexpr std::string_view ClassName = "SessionStartAction";

    void Start(GameSession& session, bool forward) override;
};

class ShowGameOverAction : public ActionOf<ShowGameOverAction, 8> {
public:
    static constexpr std::string_view ClassName = "ShowGameOverAction";

    ShowGameOverAction() { TimeEnd = Never; }

    void Start(GameSession& session, bool forward) override;

private:
    int oldView = 0; // through which the player saw his car until then
};

/// The time left to play was set, by the clock or by a bonus.
class SetTimeAction : public ActionOf<SetTimeAction, 12> {
public:
    static constexpr std::string_view ClassName = "SetTimeAction";

    float GameTime = 0; // seconds

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("    TimeLeft : ", action.GameTime); }

private:
    float oldGameTime = 0; // until then
};

/// The player was fined in a race. Files keep these behind all other actions.
class RaceFineAction : public ActionOf<RaceFineAction, 33> {
public:
    static constexpr std::string_view ClassName = "RaceFineAction";

    std::int32_t Offence = 0; // as in RacingSystem

    bool IsAllowed(const GameSession& session) const override;
    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("    Offence : ", action.Offence); }
};
