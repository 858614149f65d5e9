#pragma once

#include "game/world/paths/DriftPath.h"
#include "platform/render/Visible.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"

class GameSession;
class LocalizeContainer;

/// The game of driving a painted path sideways: it shows the path, which burns where the slide was right, and follows the
/// player. Who leaves it stands at its start again a moment later. It does nothing unless that is what he chose.
class PathDrift : public Visible {
public:
    static inline Only<PathDrift> instance;
    static PathDrift* Current(); // the path that is driven; null when something else is played

    TexturePtr flame;

    const DriftPath& Path() const; // of the difficulty that was chosen
    Pose Start() const;
    const PathRun& Run() const { return run; }
    const std::vector<DriftPath::Line>& Lines() const { return lines; }
    int Points() const { return run.Points(Path(), lines); }
    bool HasReachedGoal() const { return Points() >= Path().goal; }
    bool IsPerfect() const { return Points() > 75; }

    static void Describe(Description<PathDrift>& drift);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    void BeginAnew();
    void Recount(const GameSession& session);
    void Finish(GameSession& session);
    float FireAt(std::size_t line) const; // 0 to 1
    void AddPaint(DrawList& list) const;
    void AddFlames(DrawList& list) const;

    const TexturePtr paint = Texture::OneColor({});
    std::vector<DriftPath::Line> lines;
    PathRun run;
    float latest = 0; // on the session's clock
};

/// The path in numbers: points and seconds, and what to do before its start and beside it.
class PathHud : public Component {
public:
    Ref<UILabel> points, time;
    Ref<LocalizeContainer> hint;

    static void Describe(Description<PathHud>& display);
    void OnFrame() override;
};

/// Leads to the next path at the end of one. It is there only when that is open.
class NextPathButton : public Component {
public:
    void OnClick();

    static void Describe(Description<NextPathButton>& button) { button.Messages<&NextPathButton::OnClick>(); }
};
