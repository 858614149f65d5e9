#pragma once

#include "game/session/actions/ActionFields.h"
#include "platform/base/Math.h"

class NetworkRigidbody;

/// The level's cone went to a new place.
class SpawnConeAction : public ActionOf<SpawnConeAction, 3> {
public:
    static constexpr std::string_view ClassName = "SpawnConeAction";

    Vector3 Pos;
    Vector3 Up{0, 1, 0}; // where the cone's tip points

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("", action.Pos);
        field("", action.Up);
    }

private:
    Pose oldPlace; // where it stood before
};

/// A car took it.
class CollectConeAction : public ActionOf<CollectConeAction, 7> {
public:
    static constexpr std::string_view ClassName = "CollectConeAction";

    std::int32_t CarId = 0; // NetworkRigidbody::sessionId

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) { field("    CarId : ", action.CarId); }

private:
    void Take(GameSession& session, NetworkRigidbody& car);
    void GiveBack(GameSession& session, NetworkRigidbody& car) const;

    // Until then:
    std::string oldEffect; // shown at the cone
    float effectEnd = 0;   // until when it would have stood there
    int oldSpree = 0;      // cones in a row
    bool wasFirst = false; // nobody had taken one
};

/// Among players: a driver has another number of cones than his car took here. He had some before this player came, or
/// both were at one at the same moment. Files keep these behind all other actions.
class ConeCountAction : public ActionOf<ConeCountAction, 36> {
public:
    static constexpr std::string_view ClassName = "ConeCountAction";

    std::int32_t CarId = 0, Cones = 0;

    void Start(GameSession& session, bool forward) override;

    static void Fields(auto& action, auto&& field) {
        field("    CarId : ", action.CarId);
        field(", Cones : ", action.Cones);
    }

private:
    int oldCones = 0; // until then
};
