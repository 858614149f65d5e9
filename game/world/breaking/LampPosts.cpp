/*
 * Topples the posts that cars run into. At the start each gets a trigger and a LampPost, while its
 * parts move from the level's model into `standing`, which draws the upright ones together. Fall
 * pulls them out into the post's own renderer, and `all` keeps the copies from which StandUp puts
 * them back. When the session's clock goes back, posts that fell later rise; when a replay jumps
 * ahead, those run over meanwhile are laid down. `isFalling` stays true for a post at rest, until
 * it stands again.
 */
#include "game/world/breaking/LampPosts.h"

#include "game/cars/NetworkRigidbody.h"
#include "game/core/Playing.h"
#include "game/session/actions/CarActions.h"
#include "game/session/replay/ReplayPlayer.h"
#include "game/world/effects/LightPools.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Collider.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"
#include "platform/render/MeshRenderer.h"
#include "platform/scene/Time.h"

static const Register<LampPosts> registerLampPosts;
static const Register<LampPost> registerLampPost;

void LampPosts::Describe(Description<LampPosts>& lamps) {
    lamps.Fields<&LampPosts::posts, &LampPosts::hit, &LampPosts::slowing, &LampPosts::goesOut>();
}

/// What a car meets of it: not the arm of a lamp, nor a tree's crown.
static Bounds FootOf(const std::vector<StillModel::Part>& all, const std::string& post) {
    // The box is at least 0.25 m wide and 2 m high, and only corners below 1.2 m can widen it: an
    // arm that sticks out 2 m at a height of 5 adds nothing.
    constexpr float thinnest = 0.125f, highest = 1.2f; // metres
    Bounds foot;
    foot.Add({-thinnest, 0, -thinnest});
    foot.Add({thinnest, 2, thinnest});
    for (const StillModel::Part& part : all)
        if (part.name == post)
            for (const Vector3& corner : part.shown.mesh->positions)
                if (corner.y < highest) foot.Add(corner);
    return foot;
}

void LampPosts::OnStart() {
    StillModel& level = *Object::FindFirst<StillModel>();
    const auto isPost = [this](const StillModel::Part& part) {
        return std::ranges::any_of(posts, [&](const std::string& kind) { return part.name.starts_with(kind); });
    };
    std::ranges::copy_if(level.parts, std::back_inserter(all), isPost);
    std::erase_if(level.parts, isPost);
    level.Changed();
    for (const StillModel::Part& part : all) {
        if (object.FindChild(part.name)) continue; // each has several parts
        Object& post = Object::Create(part.name, &object);
        post.SetLocalPose(part.pose);
        post.SetLocalScale(part.scale);
        BoxCollider& shaft = post.Add<BoxCollider>();
        shaft.isTrigger = true;
        const Bounds foot = FootOf(all, part.name);
        shaft.center = foot.Middle();
        shaft.size = foot.HalfSize() * 2;
        post.Add<LampPost>().SetEnabled(false); // until it falls
    }
    standing = &object.Add<StillModel>();
    standing->parts = all;
    Playing::begins.Listen(*this, &LampPosts::BeginAnew);
}

void LampPosts::BeginAnew() {
    clock = 0;
    StandUp();
}

/// In a replay that jumps, they are as they were then.
void LampPosts::OnFrame() {
    const float before = std::exchange(clock, Playing::Now().CurrentTime);
    if (clock < before) StandUp();
    else if (ReplayPlayer::HasJumped(before)) LayDown(before);
}

void LampPosts::StandUp() {
    const std::size_t stood = standing->parts.size();
    for (LampPost* const post : object.GetAllInChildren<LampPost>())
        if (post->StandUp(clock))
            std::ranges::copy_if(all, std::back_inserter(standing->parts),
                                 [post](const StillModel::Part& part) { return part.name == post->object.name; });
    if (standing->parts.size() > stood) Changed();
}

/// Those that a car has run over since that moment.
void LampPosts::LayDown(float since) {
    const auto cars = CarsSince(since);
    for (LampPost* const post : object.GetAllInChildren<LampPost>()) {
        const Vector3 foot = post->object.Position();
        const CarStateAction* const car = FirstOver(foot, cars);
        // It counts as fallen when the car came, not now, so that going back before that moment
        // raises it again.
        if (car) post->LieDown(foot - car->Position, car->TimeStart);
    }
}

/// Their light goes and comes with them.
void LampPosts::Changed() {
    standing->Changed();
    for (LightPools* const light : Object::FindAll<LightPools>()) light->Gather();
}

std::vector<Model::Part> LampPosts::Pull(const std::string& post) {
    std::vector<Model::Part> parts;
    for (const StillModel::Part& part : standing->parts)
        if (part.name == post) parts.push_back(part.shown);
    std::erase_if(standing->parts, [&](const StillModel::Part& part) { return part.name == post; });
    Changed();
    return parts;
}

// ---- One of them ----

void LampPost::OnTriggerEnter(Collider& other) {
    const NetworkRigidbody* const car = NetworkRigidbody::Of(other);
    if (!car || isFalling || Playing::Now().speed < 0) return; // a replay runs back through it
    RigidBody& body = *car->rigidbody();
    const Vector3 motion = body.Velocity();
    const LampPosts& all = *object.GetInParents<LampPosts>();
    // `motion` was read before this, so the fall takes the full speed: at 20 m/s one's own car
    // loses 3, but the post is hit with 20.
    if (car->IsMine) body.AddVelocity(motion * -all.slowing);
    Audio::PlayAt(all.hit, object.Position());
    Fall(object.Position() - car->object.Position(), motion.Length());
}

void LampPost::Fall(const Vector3& fromCar, float hitSpeed) {
    MeshRenderer& shown = object.GetOrAdd<MeshRenderer>();
    LampPosts& all = *object.GetInParents<LampPosts>();
    // The order counts: the parts must be here before their bounds are asked for, and WayToFall
    // and WayToRoll read `upright` and `way`.
    shown.parts = all.Pull(object.name);
    if (all.goesOut) shown.glow = 0;
    upright = object.WorldPose();
    way = Horizontal(fromCar, object.Up()).Normalized();
    lies = WayToFall(shown.LocalBounds().high.y * object.WorldScale().y);
    roll = WayToRoll(shown.LocalBounds().Middle());
    // 10 m/s give 280 degrees a second, and from about 15.5 m/s on it is 400.
    speed = std::min(60 + 22 * hitSpeed, 400.0f);
    fell = Playing::Now().CurrentTime;
    isFalling = true;
    SetEnabled(true);
}

/// Until it leans on a wall or its top lies on the ground, in degrees.
float LampPost::WayToFall(float height) const {
    constexpr float thick = 0.25f; // metres; else the lamp would lie in the sand
    const Vector3 foot = upright.position, up = object.Up();
    // A wall 3 m away stops a pole of 6 m at asin(3 / 6) = 30 degrees. The ray is no longer than
    // the pole, so the quotient stays within 1.
    const auto wall = Physics::Raycast(foot + up * 2, way, height, {.layers = MaskOf("wall", "Buildings")});
    if (wall) return std::asin(wall->distance / height) * RadiansToDegrees;
    // The ground is sought from one pole's length above the foot to one below. If it is flat, a
    // pole of 5 m stops at about 87 degrees, its top 0.25 m up.
    const auto ground = Physics::Raycast(foot + (way + up) * height, -up, 2 * height, {.layers = AllGround()});
    return ground ? AngleBetween(up, ground->point + up * thick - foot) : 89;
}

/// An arm that would come down first gives way to the nearer side, or it would stick in the ground.
float LampPost::WayToRoll(const Vector3& middle) const {
    const Vector3 arm = upright.rotation * Horizontal(middle);
    const Vector3 right = Cross(upright.rotation * Vector3::Up, way);
    const float angle = std::atan2(Dot(arm, right), Dot(arm, way)) * RadiansToDegrees;
    // An arm 30 degrees off the way of the fall rolls by 60 and ends up sideways; one at 120
    // points away from the ground already and needs none.
    return std::copysign(std::max(90 - std::abs(angle), 0.0f), angle);
}

/// As a pole does that turns about its foot.
void LampPost::OnFrame() {
    // Upright, the sine would be 0, so the tilt counts as 5 degrees at least.
    speed += 110 * std::sin(std::max(tilt, 5.0f) * DegreesToRadians) * Time::Delta();
    tilt += speed * Time::Delta();
    if (tilt >= lies) {
        tilt = lies;
        // After a bounce it comes back with about 25, which is under 30, so the second time it
        // stays and gets no more frames.
        speed = speed > 30 ? -25 : 0; // it bounces a little
        SetEnabled(speed != 0);
    }
    const Vector3 up = upright.rotation * Vector3::Up;
    const Quaternion turn = Quaternion::AngleAxis(tilt, Cross(up, way)) * Quaternion::AngleAxis(roll * tilt / 90, up);
    object.SetWorldPose({upright.position, turn * upright.rotation});
}

void LampPost::LieDown(const Vector3& fromCar, float then) {
    if (isFalling) return;
    // Fall prepares pose and parts, then the tilt jumps to its end; the next OnFrame puts the post
    // there.
    Fall(fromCar, 0);
    fell = then;
    tilt = lies;
    speed = 0;
}

bool LampPost::StandUp(float now) {
    if (!isFalling || fell <= now) return false;
    isFalling = false;
    SetEnabled(false);
    tilt = speed = 0;
    object.SetWorldPose(upright);
    // The joined model draws them again, and they must not show twice.
    object.Get<MeshRenderer>()->parts.clear();
    return true;
}
