#include "game/session/detectors/WallTapper.h"

#include "game/core/Playing.h"
#include "platform/physics/Collider.h"
#include "platform/render/MeshRenderer.h"

static const Register<WallTapper> registerWallTapper;
static const Register<ChangeColorOnHit> registerChangeColorOnHit;

void WallTapper::Describe(Description<WallTapper>& tapper) {
    tapper.Fields<&WallTapper::minSpeed, &WallTapper::timeOffset>();
}

void WallTapper::OnStart() { car = object.Get<CarControl>(); }

void WallTapper::SwitchPadsOn() {
    for (const ChangeColorOnHit* pad : object.GetAllInChildren<ChangeColorOnHit>()) pad->object.SetActive(true);
}

void WallTapper::RegisterHit(ChangeColorOnHit& pad) {
    UnRegisterHit(pad);
    walltaps.push_back(&pad);
}

void WallTapper::UnRegisterHit(ChangeColorOnHit& pad) {
    std::erase_if(walltaps, [&](const auto& known) { return !known || known.Get() == &pad; });
}

void WallTapper::OnFrame() {
    if (!car || Playing::Now().isGameOver) return;
    if (!walltaps.empty() && car->Speed() > minSpeed) {
        elapsed += Time::Delta();
        currentTime = std::max(elapsed - timeOffset, 0.0f);
        return;
    }
    currentTime = elapsed = 0;
}

// ---- Sensor pads ----

static bool IsWall(const Collider& collider) {
    static const int wall = Layer::Named("wall");
    return collider.object.layer == wall;
}

static constexpr Color Green{0, 1, 0}, Red{1, 0, 0};

void ChangeColorOnHit::OnStart() {
    wallTapper = object.GetInParents<WallTapper>();
    if (lamp) lamp->SetActive(true);
    Shine(Green);
}

void ChangeColorOnHit::Shine(const Color& color) const {
    MeshRenderer* const bulb = lamp ? lamp->GetInChildren<MeshRenderer>() : nullptr;
    if (bulb) bulb->OwnMaterial(bulb->parts.front().material->name)->glow = color;
}

void ChangeColorOnHit::OnTriggerEnter(Collider& other) {
    if (!wallTapper || !IsWall(other)) return;
    wallTapper->RegisterHit(*this);
    Shine(Red);
}

void ChangeColorOnHit::OnTriggerExit(Collider& other) {
    if (!wallTapper || !IsWall(other)) return;
    wallTapper->UnRegisterHit(*this);
    Shine(Green);
}
