#pragma once

#include "game/cars/addons/TyreTraces.h"
#include "game/cars/physics/CarControl.h"

#include <array>

/// What one sees of a car's wheels: they turn, steer and hang on their springs, and where they slide they leave marks
/// and smoke. Sound, scoring and everybody else who asks how a tyre slides goes by `m_wheelData`, too.
class CarVisuals : public Component {
public:
    struct WheelVisualData {
        float skidValue = 0;        // 0 grips, 1 slides with all its load
        float angularVelocity = 0;  // radians per second; positive forwards
        float suspensionStress = 0; // how much harder the spring pushes than in the frame before, in newtons

        Ref<Object> pivot; // steers and moves up and down
        Ref<Object> mesh;  // turns within it

        std::optional<Vector3> contact; // where it touches the ground

    private:
        friend class CarVisuals;
        Ref<CarWheel> wheel;
        Vector3 rest; // of the pivot
        float springForce = 0;
        float heat = 0;  // seconds of sliding that the tyre hasn't cooled down from
        float puffs = 0; // that are due
        Trail::End mark;
    };
    std::array<WheelVisualData, 4> m_wheelData; // FL, FR, RL, RR

    // ---- What the body has run into, in the car's own space ----
    // An impact is there for exactly one frame; there are five a second at most.
    Vector3 localImpactPosition, localImpactVelocity; // the velocity points into the car
    Vector3 localDragPosition, localDragVelocity;     // while it scrapes along something
    SurfacePtr struck, touched; // by the latest impact, and while it scrapes; null for hard things without a surface

    // ---- Tuning ----
    float skidBegin = 1.3f;       // slip ratio (see CarWheel) at which tyres begin to slide
    float skidRange = 1;          // from there to where they slide with all their load
    float skidmarksWidth = 0.24f; // metres
    static constexpr float UsualSmokeStart = 0.25f;
    float smokeStartTime = UsualSmokeStart; // seconds of sliding before smoke rises; 0 for a launch that smokes at once
    float smokeFactor = 1;                  // share of the smoke that is shown: less for cars far away
    bool isFar = false;                     // too far away for anybody to see the driver move, or tyres splash
    Color smokeColor;
    float smokeLife = 1;          // factor on how long it stays in the air
    float steeringWheelMax = 400; // degrees; there its spokes leave the speed behind it free
    float roomOverWheels = 0.12f; // metres that one may rise before it would come out of its wing, as after a jump
    bool disableWheelVisuals = false;

    /// Whether tyres wear off where they slide, and burst in the end: only where one drives alone and without a goal.
    static bool TyresWear();
    static constexpr float WearPerSecond = 50; // of a wheel's health

    /// Leaves the marks of a car that drives there like this with the present inputs; nothing moves. In a replay these
    /// are all that there are. `spin` is in radians per second about each axis.
    void LeaveMarks(const Pose& place, const Vector3& velocity, const Vector3& spin);
    void EndMarks(); // the next ones begin anew: the car was put somewhere else

    /// The car's impact in the next frame; the hardest counts. Those of another player's car are told by him: here it
    /// may have hit nothing.
    void Hit(Vector3 position, Vector3 velocity) {
        if (velocity.Length() > hit.velocity.Length()) hit = {position, velocity};
    }

    static constexpr int callOrder = -5; // before those who read it
    static void Describe(Description<CarVisuals>& visuals);
    void OnStart() override;
    void OnFrame() override;
    void OnContactEnter(const Contact& contact) override;
    void OnContactStay(const Contact& contact) override;

private:
    std::optional<RayHit> GroundBelow(const WheelCollider& wheel, float reach) const;
    void PlaceWheel(WheelVisualData& data, float drop) const;
    float SkidOf(const CarWheel& wheel) const;
    void LeaveTraces(WheelVisualData& data, const RayHit& ground);
    static void EndTraces(WheelVisualData& data);
    void Mark(WheelVisualData& data, const RayHit& ground, const Vector3& velocity, float skid) const;
    void Smoke(WheelVisualData& data, const RayHit& ground, const TyreTraces::Ground& kind);
    void TurnSteeringWheel() const;
    void ForgetContacts(); // with each new game
    void ReportImpacts();
    SurfacePtr SurfaceAt(const Vector3& position, const Vector3& velocity) const;

    Ref<CarControl> car;
    bool isCopy = false; // of another player's, who tells how his tyres wear
    Ref<Object> steeringWheel;
    Quaternion steeringWheelRest;
    struct {
        Vector3 position, velocity; // of the hardest, and of all
        float hardest = 0;          // m/s
    } impacts;                      // since the latest report
    struct {
        Vector3 position, velocity;
    } hit;
    double nextReport = 0;
};
