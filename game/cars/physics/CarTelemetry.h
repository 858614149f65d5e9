#pragma once

#include "game/cars/physics/CarControl.h"
#include "platform/render/Visible.h"
#include "platform/ui/UILabel.h"
#include "platform/ui/UITexture.h"

class CarAntiRollBar;

/// What goes on in a car, for developers: numbers, also of its race, graphs of how tyres and anti-roll bars answer, with
/// where they are now, and lines at the wheels that show force and slip. F3 shows and hides it while one drives.
class CarTelemetry : public Visible {
public:
    Ref<CarControl> Target;
    bool Enabled = false; // F3 changes it
    bool Gizmos = true, Curves = true;

    Ref<Object> panel;
    Ref<UILabel> text;
    Ref<UITexture> graphs;

    static Color SlipColor(float ratio); // a wheel's

    static void Describe(Description<CarTelemetry>& telemetry);
    void OnStart() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    std::string Wheels() const;
    std::string Tyres() const;
    std::string Motion();
    std::string Driver() const;
    static std::string Race();
    void DrawCurves();

    const CarAntiRollBar* BarAt(const CarWheel& wheel) const;

    std::shared_ptr<Texture> canvas;
    TexturePtr glow;
    Vector2 lastSpeed;            // sideways and forward, m/s
    Vector3 m_MaxAngularVelocity; // radians per second
};
