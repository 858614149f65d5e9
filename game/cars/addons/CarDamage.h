#pragma once

#include "platform/render/MeshRenderer.h"

#include <deque>

class CarVisuals;
struct RoomPlayer;

/// Dents a car where it is hit, and where it scrapes along something. DoBounce() lets it spring back into shape, as it
/// does when the car is put on its wheels.
class CarDamage : public Component {
public:
    float minForce = 3;        // speed of a hit that leaves a dent, m/s
    float multiplier = 0.03f;  // depth of the dent for each m/s, metres
    float deformRadius = 0.9f; // reach of a dent, metres
    float maxDeform = 0.35f;   // how far any point may move from its place, metres
    float bounceSpeed = 0.4f;  // of the repair, m/s

    /// Pushes in what is near a point; both are in the car's own space.
    void Dent(Vector3 point, Vector3 push);

    /// The velocity of the hit that left such a dent, zero if it was only a scrape.
    Vector3 HitOf(const Vector3& push) const;

    /// Whether a replay's log tells of hits as fast as that.
    bool IsTold(const Vector3& velocity) const;

    /// The deepest since it was whole: where, and which way.
    const std::deque<std::pair<Vector3, Vector3>>& Dents() const { return dents; }
    void SetDents(std::deque<std::pair<Vector3, Vector3>> all); // at once, instead of those that it has

    void DoBounce();
    void ResetCarNew();
    bool IsRepairing() const { return m_doBounce; }

    static void Describe(Description<CarDamage>& damage);
    void OnStart() override;
    void OnFrame() override;
    void OnContactStay(const Contact& contact) override;

private:
    struct Panel {
        Ref<MeshRenderer> renderer;
        std::size_t part;
        MeshPtr whole; // what it looks like without a dent
        bool isDented = false;
    };
    struct Plate { // moves as a whole, with what is written on it
        Ref<Object> board;
        Vector3 rest; // its place
        Vector2 size;
    };
    void FindPanels();
    void TellNewcomer(RoomPlayer& player);
    float Yields(const Vector3& place) const; // in the car
    void DentPanel(Panel& panel, const Vector3& point, const Vector3& push) const;
    void DentPlate(const Plate& plate, const Vector3& point, const Vector3& push) const;
    bool Straighten(Panel& panel, float step) const; // true when done
    static bool PutBack(const Plate& plate, float step);
    void BeginAnew();
    void MakeWhole();

    Ref<CarVisuals> visuals;
    std::vector<Panel> panels;
    std::vector<Plate> plates;
    Vector3 cabin;                                 // its middle
    std::deque<std::pair<Vector3, Vector3>> dents; // also for players who come later
    bool areSet = false;                           // and are to be seen in the next frame
    bool m_doBounce = false;
    double nextScrape = 0;
};
