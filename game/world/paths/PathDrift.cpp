/*
 * Runs a drift path, both as a game of its own and for those who drive freely. BeginAnew cuts the
 * path into `lines`; each physics step then feeds the cars' places to the player's run and the
 * rivals' runs, steers the rivals and acts on changes of state. Painting, flames, sound and
 * display only read those runs. Time is the session's, and `latest` holds that of the last step:
 * when it jumps or runs backwards, and at a replay's end, Recount builds the runs again from the
 * log.
 */
#include "game/world/paths/PathDrift.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/cars/ai/OpponentDriver.h"
#include "game/core/text/Dates.h"
#include "game/core/text/LocalizeContainer.h"
#include "game/session/GameManager.h"
#include "game/session/GameSession.h"
#include "game/session/Tricks.h"
#include "game/session/actions/ActionLog.h"
#include "game/session/actions/CarActions.h"
#include "game/session/hud/Signpost.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/paths/FlameTrails.h"
#include "platform/audio/AudioSource.h"
#include "platform/base/Colors.h"
#include "platform/physics/AllGround.h"

static const Register<PathDrift> registerPathDrift;
static const Register<PathHud> registerPathHud;
static const Register<NextPathButton> registerNextPathButton;

void PathDrift::Describe(Description<PathDrift>& drift) { drift.Fields<&PathDrift::flame, &PathDrift::line>(); }

// Null outside the path's own mode; further down this also serves as the test for whether the
// player is in that game or drives freely.
PathDrift* PathDrift::Current() {
    const GameSession* const session = GameSession::instance.Get();
    return session && session->gameMode == GameSession::PathMode ? instance.Get() : nullptr;
}

// Wider than Current: in free mode the path is there as well, without being the game.
PathDrift* PathDrift::Painted() {
    const GameSession* const session = GameSession::instance.Get();
    return session && session->isFreeMode ? instance.Get() : Current();
}

const DriftPath& PathDrift::Path() const {
    // The chosen difficulty is the name of a path. If there is none of that name, the first one is
    // taken.
    const DriftPath* const chosen = DriftPaths::GetDataOf(GameSession::instance->choice.gameDifficulty);
    return chosen ? *chosen : DriftPaths::All().front();
}

Pose PathDrift::Start() const {
    constexpr float before = 7, above = 0.6f; // metres
    const std::vector<Vector3>& marks = Path().marks;
    // The direction comes from the first two marks, so a path needs at least two.
    const Vector3 ahead = (marks[1] - marks[0]).Normalized();
    return {marks[0] - ahead * before + Vector3::Up * above, Quaternion::Look(ahead)};
}

Pose PathDrift::RivalsStart() const {
    constexpr float ahead = 10; // metres
    const Pose start = Start();
    // The player starts 7 metres before the first mark, so 10 ahead of him is 3 metres past it.
    return {start.position + start.rotation * Vector3(0, 0, ahead), start.rotation};
}

// ---- Following the car ----

constexpr float burns = 9; // seconds

void PathDrift::OnStart() {
    GameSession::begins.Listen(*this, &PathDrift::BeginAnew);
    signpost = Signpost::Add();
}

void PathDrift::BeginAnew() {
    // Until this has run there are no lines, which is why stepping and drawing check for that
    // first.
    lines = Path().Lines();
    run = {};
    rivals.clear();
    latest = 0;
    if (Current()) LayLine();
}

void PathDrift::OnPhysicsStep() {
    GameSession* const session = GameSession::instance.Get();
    // A path counts as painted only when there is a session, so the pointer can be used from here
    // on.
    if (!Painted() || !session->rigidPlayer || lines.empty()) return;
    // Comes before the check for a free way, so that rivals are known by the time the start is
    // cleared. It also drops those whose car is gone, which the loop below relies on.
    TakeInRivals(*session);
    if (!session->isWayFree) return;
    // Reads the time of the last step and stores the new one at once, so that each way out further
    // down leaves `latest` up to date.
    const float now = session->CurrentTime, passed = now - std::exchange(latest, now);
    const bool isReplaysEnd = session->IsReplay && session->isGameOver;
    if (passed < 0 || passed > ReplayPlayer::Leap || isReplaysEnd) return Recount(*session);
    if (ReplayPlayer::ShowsCountdown()) return; // which costs no points
    const PathRun::State before = run.state;
    Follow(session->rigidPlayer->object.WorldPose(), now);
    for (Rival& rival : rivals) {
        Follow(rival, rival.car->object.WorldPose(), now);
        // In a replay the rivals are followed for their points but not steered.
        if (!session->IsReplay) Lead(rival, *session->carControl);
    }
    // A replay only counts: it sends nobody back and stores no result.
    if (session->IsReplay || run.state == before) return;
    // Rivals go back at the moment the player leaves the path, he himself only when his run turns
    // from Left to another state, after its pause.
    if (run.state == PathRun::Left) SendBackRivals();
    if (before == PathRun::Left && Current()) {
        const Pose start = OnGround(Start());
        session->rigidPlayer->Teleport(start.position, start.rotation);
    }
    if (run.state == PathRun::Finished) Finish(*session);
}

/// Who drives freely may come again when the fire is out.
void PathDrift::Follow(const Pose& car, float now) {
    // Only outside the path's own game; there a finished run stays until the next beginning.
    if (run.state == PathRun::Finished && !Current() && now - run.driven.back().time > burns) run = {};
    const PathRun::State before = run.state;
    const bool canMissStart = Current() && !GameSession::instance->IsReplay; // there he may still stand where he left
    run.Follow(Path(), lines, car, now, canMissStart);
    if (run.state == before || run.state != PathRun::Left) return;
    for (Rival& rival : rivals) rival.run = {}; // she begins anew as well
}

/// Who was pushed off the path keeps her points until the player begins anew.
void PathDrift::Follow(Rival& rival, const Pose& car, float now) const {
    if (rival.run.state != PathRun::Left) rival.run.Follow(Path(), lines, car, now);
}

/// Follows the cars through the log, up to where they are now. They get the points that they got as they drove, since it
/// looks as often.
void PathDrift::Recount(const GameSession& session) {
    constexpr float near = 30; // metres
    run = {};
    rivals.clear();
    TakeInRivals(session);
    // All cars are followed in one pass, since the player's leaving also clears the rivals' runs;
    // one car after the other would give different points.
    for (const auto& state : GetActions<CarStateAction>(session.actions, session.CurrentTime)) {
        const bool isPlayers = state->CarId == session.rigidPlayer->sessionId;
        const auto rival = std::ranges::find(rivals, state->CarId, [](const Rival& one) { return one.car->sessionId; });
        if (!isPlayers && rival == rivals.end()) continue;
        // Only a waiting run may skip places far from the start. Once under way, each step counts.
        const bool isWaiting = (isPlayers ? run : rival->run).state == PathRun::Waiting;
        if (isWaiting && Distance(state->Position, lines[0].from) > near) continue; // drives freely, maybe for long
        const auto before = state->Before();
        const CarStateAction& from = before ? *before : *state;
        // If a physics step is 0.02 seconds, a state 0.1 seconds after the one before is followed
        // in 5 steps. A car's first state has none before it and would give 0; it is raised to 1,
        // which follows the place itself and avoids a division by zero.
        const int steps = std::max(int(std::lround((state->TimeStart - from.TimeStart) / Time::PhysicsStep)), 1);
        for (int step = 1; step <= steps; ++step) {
            const float share = float(step) / float(steps), time = Lerp(from.TimeStart, state->TimeStart, share);
            const Pose place(Lerp(from.Position, state->Position, share), Slerp(from.Rotation, state->Rotation, share));
            if (isPlayers) Follow(place, time);
            else Follow(*rival, place, time);
        }
    }
}

const char* PathDrift::Verdict() const {
    return !HasReachedGoal() ? "Slide more!" : IsPerfect() ? "Perfect slide!" : "Path driven!";
}

void PathDrift::Finish(GameSession& session) {
    PathProgress::Keep(Path(), Points());
    const DriftPath* const next = PathProgress::After(Path());
    // What counts is the run just finished, not the best one stored.
    if (next && HasReachedGoal()) PathProgress::Unlock(*next);
    if (IsPerfect()) session.playerCar->Send("FireToggle");
    // Who drives freely gets a message for 4 seconds and drives on; the game does not end.
    if (!Current()) return Tricks::instance->ShowEvent(std::to_string(Points()), "drifting2", Verdict(), 4);
    session.recordCarState(*session.rigidPlayer); // so that a replay comes home as well
    session.ShowGameOver();
}

// ---- The one to beat ----

/// The path, and some metres to come to rest on, out of the way of who rolls on behind its end.
void PathDrift::LayLine() {
    constexpr float beyond = 14, aside = 10; // metres
    const std::vector<Vector3>& marks = Path().marks;
    line->nodes.clear();
    for (const Vector3& mark : marks) line->nodes.emplace_back().position = mark;
    // Taken from the last two marks, so the added node carries on in the direction in which the
    // path ends.
    const Vector3 ahead = (marks.back() - marks[marks.size() - 2]).Normalized();
    line->nodes.emplace_back().position = marks.back() + ahead * beyond + Cross(Vector3::Up, ahead) * aside;
    line->ApplyChanges();
}

/// They come after the game has begun, and in its replay when it gets there.
void PathDrift::TakeInRivals(const GameSession& session) {
    std::erase_if(rivals, [](const Rival& rival) { return !rival.car; });
    for (const Ref<NetworkRigidbody>& car : session.cars)
        if (car && car->IsAI && std::ranges::find(rivals, car, &Rival::car) == rivals.end())
            rivals.push_back({.car = car, .run = {}});
}

float PathDrift::SlideAhead(const PathRun& driver) const {
    constexpr std::size_t foresight = 2; // lines
    return lines[std::min(driver.driven.size() + foresight, lines.size() - 1)].slide;
}

/// She cuts the bends, which costs her points, and hurries when the player is about to run into her.
void PathDrift::Lead(const Rival& rival, const CarControl& player) const {
    constexpr float near = 8, fastest = 17.5f; // metres, m/s
    constexpr float inside = 0.013f;           // of the path's width, for each degree of slide
    AI4OrvikVehiclePhysics* const driver = rival.car->object.Get<AI4OrvikVehiclePhysics>();
    if (!driver) return;
    const bool isPressed = Distance(rival.car->object.Position(), player.object.Position()) < near;
    driver->AI.slide = SlideAhead(rival.run);
    // A slide of 20 degrees on a path 5 metres wide puts her 20 * 0.013 * 5 = 1.3 metres aside, to
    // the side that the bend turns to, as both share their sign.
    driver->AI.aside = *driver->AI.slide * inside * Path().width;
    // Pressed by a player at 20 m/s she may drive 17.5, and at 16 m/s as fast as he does.
    const float pressed = isPressed ? std::min(player.Speed(), fastest) : 0;
    // The path's own speed is the lower bound: with 15 m/s, a player who creeps up at 10 does not
    // slow her down.
    driver->AI.speedLimit = std::max(pressed, Path().rivalSpeed);
}

/// She sets off again while the player still sees what went wrong.
void PathDrift::SendBackRivals() {
    // The place is worked out once and is the same as at the beginning of the game.
    const Pose start = RivalsStart();
    for (const Rival& rival : rivals) {
        rival.car->Teleport(start.position, start.rotation);
        if (AI4OrvikVehiclePhysics* const driver = rival.car->object.Get<AI4OrvikVehiclePhysics>())
            driver->applyInput = true;
    }
    FollowCone::SetracingLine(*line);
}

std::vector<FollowCone::AIPlayerInfo> PathDrift::GetRanking() const {
    std::vector<FollowCone::AIPlayerInfo> ranking{{GameSession::instance->playerName, Points(), 0}};
    for (const Rival& rival : rivals)
        if (const FollowCone* const driver = rival.car ? rival.car->object.Get<FollowCone>() : nullptr)
            ranking.push_back({driver->name, rival.run.Points(Path(), lines), rival.car->sessionId});
    std::ranges::stable_sort(ranking, {}, &FollowCone::AIPlayerInfo::score);
    return ranking;
}

// ---- What one sees ----

void PathDrift::AddTo(DrawList& list) {
    if (!Painted() || lines.empty()) return;
    AddPaint(list);
    AddFlames(list);
}

constexpr float HalfWidth = 2; // metres, of what is painted

/// To the right of a line's beginning. Neighbours share it, so that the edges have no gaps.
static Vector3 SideOf(const std::vector<DriftPath::Line>& lines, std::size_t line) {
    // The index may equal the number of lines. Both then fall on the last line, which gives the
    // side at its far end.
    const DriftPath::Line& before = lines[line > 0 ? line - 1 : 0];
    const DriftPath::Line& here = lines[std::min(line, lines.size() - 1)];
    return Cross(Vector3::Up, here.to - before.from).Normalized();
}

void PathDrift::AddPaint(DrawList& list) const {
    LooseBatch& batch = list.AddLoose(paint, object.layer);
    const Color fresh = ColorNamed("plate"), hot = ColorNamed("signal"), missed = ColorNamed("sky");
    // Lifted by 3 centimetres, or paint and ground would lie in one plane and flicker.
    const Vector3 above = Vector3::Up * 0.03f;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const DriftPath::Line& line = lines[i];
        const Vector3 from = SideOf(lines, i), to = SideOf(lines, i + 1);
        const bool isDriven = i < run.driven.size();
        // Lines already driven run from the missed colour to the hot one by how well they were
        // driven: a perfection of 0.5 lies halfway.
        const Color color = isDriven ? Lerp(missed, hot, run.driven[i].Perfection()) : fresh;
        const auto band = [&](float left, float right, float strength) {
            const Color shown = color.WithAlpha(strength);
            batch.AddQuad({{line.from + from * left + above, {0, 0}, shown},
                           {line.from + from * right + above, {1, 0}, shown},
                           {line.to + to * right + above, {1, 1}, shown},
                           {line.to + to * left + above, {0, 1}, shown}});
        };
        band(-HalfWidth, HalfWidth, isDriven ? 0.3f : 0.13f);
        band(-HalfWidth - 0.16f, -HalfWidth, 0.95f);
        band(HalfWidth, HalfWidth + 0.16f, 0.95f);
        if (i % 4 != 2) continue;
        // An arrow that looks where the car's nose should.
        const Quaternion nose = Quaternion::AngleAxis(line.slide, Vector3::Up) * Quaternion::Look(line.to - line.from);
        const auto corner = [&](float x, float z) {
            return LooseBatch::Corner{line.from + nose * Vector3(x, 0, z) + above, {0.5f, 0.5f}, hot.WithAlpha(0.95f)};
        };
        for (const float side : {-1.0f, 1.0f})
            batch.AddQuad({corner(0, 1), corner(side * 0.85f, 0), corner(side * 0.85f, -0.5f), corner(0, 0.5f)});
    }
}

/// The better the car slid there, the higher; it runs a little ahead, where the driver sees it.
float PathDrift::FireAt(std::size_t line) const {
    constexpr float least = 0.5f, steep = 25; // of perfection, degrees
    constexpr float ahead = 7;                // lines
    if (run.driven.empty()) return 0;
    const std::size_t last = run.driven.size() - 1;
    // Lines ahead of the car have no entry yet and borrow that of the last one driven.
    const PathRun::DrivenLine& driven = run.driven[std::min(line, last)];
    // Half perfection or less gives no fire; 0.75 gives (0.75 - 0.5) / 0.5 = 0.5.
    const float quality = Clamp01((driven.Perfection() - least) / (1 - least));
    // From 25 degrees on a bend burns fully, at 12.5 half as high; a straight line does not burn
    // at all.
    const float sideways = std::min(std::abs(lines[line].slide) / steep, 1.0f);
    // Two lines ahead of the car leave 1 - 2 / 7, about 0.71, and seven leave nothing.
    const float begins = line > last ? Clamp01(1 - float(line - last) / ahead) : 1;
    // The parts are multiplied, so a single one at zero puts the fire out. The last one fades each
    // line over 9 seconds from when the car was last on it.
    return quality * sideways * begins * Clamp01(1 - (latest - driven.time) / burns);
}

/// One hears what burns beside the car.
void PathDrift::OnFrame() {
    // Takes the step here when a replay has moved away from the last counted time, so that what
    // follows goes by the new one without waiting for the physics.
    if (ReplayPlayer::HasLeft(latest)) OnPhysicsStep();
    const bool isDriven = Painted() && run.state == PathRun::Driving;
    if (signpost && isDriven) signpost->Hide();
    else if (signpost) signpost->LeadTo(Start().position, "Drift path", PathProgress::Best(Path()) > 0);
    LightTrails();
    AudioSource& fire = *object.Get<AudioSource>();
    // The volume moves by at most 2 a second, so from silence to full takes half a second. The
    // index is formed only while driving, when there is at least one driven line.
    fire.volume = MoveTowards(fire.volume, isDriven ? FireAt(run.driven.size() - 1) : 0, Time::Delta() * 2);
}

/// Who slides as he should draws with fire.
void PathDrift::LightTrails() {
    constexpr float apart = 0.5f, leap = 10, least = 0.35f; // metres; of the fire's height
    PlayerPathMeshFlame* const trails = PlayerPathMeshFlame::Instance.Get();
    const bool isDriven = Painted() && run.state == PathRun::Driving && GameSession::instance->rigidPlayer;
    // Forgetting the last place makes the next good slide begin new flames instead of drawing on
    // from where this one ended.
    if (!trails || !isDriven || FireAt(run.driven.size() - 1) < least) return lit.reset();
    const Object& car = GameSession::instance->rigidPlayer->object;
    // With no last place the distance counts as a leap, which begins a new pair. A real leap, such
    // as a teleport, does the same, so that no wall of fire spans the gap.
    const float gone = lit ? Distance(*lit, car.Position()) : leap;
    if (gone < apart) return;
    // The two newest flames belong to the two wheels. Of 6 flames, 4 and 5 are led on, while a new
    // pair gets 6 and 7. Counted anew each time, because burnt out flames leave the list at its
    // front.
    const int count = int(trails->Flames().size()), first = gone < leap ? std::max(count - 2, 0) : count;
    // The order matters for a new pair: the first wheel's flame has to exist before the index of
    // the second equals the number of flames.
    for (const int wheel : {0, 1}) {
        Vector3 place = car.ToWorld({wheel == 0 ? -0.75f : 0.75f, 0, -1.4f});
        // The height is the driven line's, not the car's, so the trail keeps to the ground when
        // the body rises or tilts.
        place.y = lines[run.driven.size() - 1].from.y + 0.05f;
        trails->FireItUp(first + wheel, place);
    }
    lit = car.Position();
}

/// Only the outer edge of bends burns, never between the driver's eye and the car.
void PathDrift::AddFlames(DrawList& list) const {
    constexpr float cycle = 0.9f; // seconds
    constexpr int tiles = 4, perLine = 6;
    BillboardBatch& batch = list.billboards.emplace_back();
    batch = {
        .picture = flame, .columns = tiles, .rows = tiles, .shines = true, .layer = object.layer, .billboards = {}};
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const float height = FireAt(i);
        if (height <= 0) continue;
        for (int spot = 0; spot < perLine; ++spot) {
            // A positive slide belongs to a bend to the right, whose outer edge is on the left,
            // hence the negative side.
            const float edge = lines[i].slide > 0 ? -HalfWidth : HalfWidth, share = float(spot) / perLine;
            const float part = std::fmod(latest / cycle + float(i * 7 + std::size_t(spot)) * 0.618f, 1.0f);
            const Vector3 foot = Lerp(lines[i].from, lines[i].to, share) + SideOf(lines, i) * edge;
            // Over a cycle a flame climbs from 0.5 to 1.2 times the height and grows. The frame
            // stays below 16, the number of tiles, and the colour fades only in the second half:
            // at 0.75 its alpha is 0.5.
            batch.billboards.push_back({.position = foot + Vector3::Up * (0.5f + part * 0.7f) * height,
                                        .size = (1.5f + 1.1f * part) * height,
                                        .frame = part * (tiles * tiles - 0.01f),
                                        .color = Color(1.6f, 1.2f, 0.8f).WithAlpha(std::min((1 - part) * 2, 1.0f))});
        }
    }
}

// ---- The display ----

void PathHud::Describe(Description<PathHud>& display) {
    display.Fields<&PathHud::points, &PathHud::time, &PathHud::hint>();
}

/// Who drives freely is told only what he needs on the path and at its start.
void PathHud::OnFrame() {
    constexpr float near = 25; // metres
    const PathDrift* const drift = PathDrift::Painted();
    const GameSession* const session = GameSession::instance.Get();
    const bool isGame = PathDrift::Current(), isOn = drift && session->isWayFree && session->rigidPlayer;
    const PathRun::State state = isOn ? drift->Run().state : PathRun::Driving;
    const bool isAside = state == PathRun::Left, isOnPath = state == PathRun::Driving || state == PathRun::Finished;
    // The labels' parents are switched, so what surrounds the text goes with it. In the path's own
    // game they stay on while waiting, too.
    for (const Ref<UILabel>& label : {points, time}) label->object.Parent()->SetActive(isOn && (isGame || isOnPath));
    const bool isAtStart = isOn && state == PathRun::Waiting &&
                           Distance(session->rigidPlayer->object.Position(), drift->Start().position) < near;
    const bool isDriven = isOn && !session->IsReplay; // who watches needn't know what to do
    // In the path's own game the hint shows while waiting and after leaving; who drives freely
    // sees it only when waiting near the start.
    hint->object.Parent()->SetActive(isDriven && (isGame ? !isOnPath : isAtStart));
    // Comes after the switches, so that the display is also hidden when there is nothing to show,
    // and before the first use of the drift.
    if (!isOn) return;
    hint->SetKey(isAside ? "GET BACK TO START" : "Slide as the arrows point");
    points->text = std::to_string(drift->Points());
    time->text = ClockText(drift->Run().Seconds());
}

void NextPathButton::OnClick() {
    // Looked up before the choice changes, since the current path is itself found by the chosen
    // difficulty. After the last path there is no next one and the click does nothing.
    const DriftPath* const next = PathProgress::After(PathDrift::instance->Path());
    if (!next) return;
    GameManager::choice.gameDifficulty = next->name;
    GameSession::instance->StartGamePlay();
}
