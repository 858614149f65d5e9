#pragma once

#include "game/cars/ai/Opponents.h"
#include "game/world/paths/DriftPath.h"
#include "platform/render/Visible.h"
#include "platform/scene/Only.h"
#include "platform/ui/UILabel.h"

class CarControl;
class GameSession;
class RacingLine;
class Signpost;
class LocalizeContainer;

/// A painted path to be driven sideways: it burns where the slide was right. It is a game of its own, in which who
/// leaves the path stands at its start again a moment later. Who drives freely finds it as well, and does with it what
/// he likes. In the game an opponent drives ahead, who is the one to beat.
class PathDrift : public Visible {
public:
    static inline Only<PathDrift> instance;
    static PathDrift* Current(); // when it is what the player has chosen
    static PathDrift* Painted(); // when it is there, also for who drives freely

    TexturePtr flame;
    Ref<RacingLine> line; // of opponents; it follows the path

    const DriftPath& Path() const; // of the difficulty that was chosen
    Pose Start() const;
    Pose RivalsStart() const; // a little before the player
    const PathRun& Run() const { return run; }
    const std::vector<DriftPath::Line>& Lines() const { return lines; }
    float SlideAhead(const PathRun& driver) const; // degrees that the path asks for a little farther on
    int Points() const { return run.Points(Path(), lines); }
    bool HasReachedGoal() const { return Points() >= Path().goal; }
    bool IsPerfect() const { return Points() > 75; }
    const char* Verdict() const;                              // a text of the game
    std::vector<FollowCone::AIPlayerInfo> GetRanking() const; // by points, the best one last

    static void Describe(Description<PathDrift>& drift);
    void OnCreate() override { instance = this; }
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void AddTo(DrawList& list) override;

private:
    struct Rival {
        Ref<NetworkRigidbody> car;
        PathRun run;
    };
    void BeginAnew();
    void LayLine();
    void TakeInRivals(const GameSession& session);
    void Lead(const Rival& rival, const CarControl& player) const;
    void SendBackRivals();
    void Follow(const Pose& car, float now);
    void Follow(Rival& rival, const Pose& car, float now) const;
    void Recount(const GameSession& session);
    void Finish(GameSession& session);
    float FireAt(std::size_t line) const; // 0 to 1
    void LightTrails();
    void AddPaint(DrawList& list) const;
    void AddFlames(DrawList& list) const;

    const TexturePtr paint = Texture::OneColor({});
    Ref<Signpost> signpost;
    std::vector<DriftPath::Line> lines;
    PathRun run;
    std::vector<Rival> rivals;
    float latest = 0;           // on the session's clock
    std::optional<Vector3> lit; // where the car last lit the trails behind its rear wheels; none while it doesn't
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
