/*
 * Draws lines as beams of light until their time is up. DrawRay() and DrawLine() add to one shared
 * list, OnFrame drops what has ended, and AddTo hands the rest to the renderer.
 */
#include "game/core/scene/DebugLines.h"

#include "platform/render/Camera.h"
#include "platform/render/LightBeam.h"
#include "platform/render/Visible.h"

namespace {

class Lines final : public Visible {
public:
    struct Line {
        Vector3 from, to;
        Color color;
        double end; // real time
    };
    std::vector<Line> all;

    static Lines& Instance() {
        static Ref<Lines> instance;
        // Made at the first line, and again if the object is gone.
        if (!instance) instance = Object::Create("DebugLines").Add<Lines>();
        return *instance;
    }

    static void Describe(Description<Lines>&) {}
    void OnFrame() override {
        // Real time lets lines end while game time stands still.
        std::erase_if(all, [](const Line& line) { return line.end < Time::RealNow(); });
    }

    void AddTo(DrawList& list) override {
        const Camera* const camera = Camera::Main();
        // The beams are built for the camera's position, so without a camera nothing is drawn.
        if (!camera || all.empty()) return;
        LooseBatch& batch = list.AddLoose(FindTexture("effects/glow"), object.layer, LooseBatch::Kind::Light);
        constexpr BeamStop stops[] = {{0, 0.05f, 1}, {1, 0.05f, 1}};
        for (const auto& [from, to, color, end] : all)
            AddBeam(batch, camera->object.Position(), from, to, color, stops);
    }
};

} // namespace

void Debug::DrawLine(const Vector3& from, const Vector3& to, const Color& color, float seconds) {
    if (Enable) Lines::Instance().all.push_back({from, to, color, Time::RealNow() + seconds});
}

void Debug::DrawRay(const Vector3& from, const Vector3& way, const Color& color, float seconds) {
    DrawLine(from, from + way, color, seconds);
}
