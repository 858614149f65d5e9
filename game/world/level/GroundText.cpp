/*
 * Lays out words as a flat batch of corners in the world and drops each corner onto the ground
 * below it. NameBeforeStart writes text and pose into its label each frame; the label compares
 * them with what it last painted when it is drawn. So the raycasts for the corners run again only
 * after a change.
 */
#include "game/world/level/GroundText.h"

#include "game/core/text/Translations.h"
#include "game/session/GameSession.h"
#include "game/startup/PlayerName.h"
#include "game/world/level/TrackList.h"
#include "platform/physics/AllGround.h"
#include "platform/physics/Physics.h"
#include "platform/scene/Scene.h"
#include "platform/ui/Skin.h"
#include "platform/ui/Text.h"
#include "platform/ui/WorldText.h"

static const Register<DecalLabelDynamic> registerDecalLabelDynamic;
static const Register<NameBeforeStart> registerNameBeforeStart;

void DecalLabelDynamic::Describe(Description<DecalLabelDynamic>& label) {
    using D = DecalLabelDynamic;
    label.Fields<&D::text, &D::role, &D::scale, &D::width, &D::stretch, &D::depth, &D::color>();
}

void DecalLabelDynamic::AddTo(DrawList& list) {
    if (text.empty()) return;
    // The corners are world positions, so a moved object needs new ones just as a new text does.
    if (text != painted || scale != paintedScale || !(object.WorldPose() == paintedAt)) Paint();
    list.loose.push_back(words);
}

void DecalLabelDynamic::Paint() {
    constexpr float offset = 0.02f; // metres from the ground
    painted = text;
    paintedScale = scale;
    paintedAt = object.WorldPose();
    // Natural is the width in metres at full scale: 26 m of text with a width of 13 is painted at
    // half scale, while shorter text isn't enlarged.
    const float natural = LayOutText(*Skin::Text(role).font, text, {.marks = false}).size.x * scale;
    const Pose flat(paintedAt.position, paintedAt.rotation * Quaternion::Euler({90, 0, 0}));
    words = MakeWorldText(role, text, scale * std::min(width / natural, 1.0f), flat, color);
    words.layer = object.layer;
    for (LooseBatch::Corner& corner : words.corners) {
        // Only the part of the offset that lies along the object's forward axis grows: with a
        // stretch of 3, a corner 0.5 m ahead moves to 1.5 m.
        const Vector3 along = object.Forward() * Dot(corner.position - object.Position(), object.Forward());
        corner.position = corner.position + along * (stretch - 1);
        const auto ground =
            Physics::Raycast(corner.position + object.Up() * depth, -object.Up(), 2 * depth, {.layers = AllGround()});
        // Lifted along the normal so that ground and letters don't share a plane; a corner without
        // ground in reach stays where the flat layout put it.
        if (ground) corner.position = ground->point + ground->normal * offset;
    }
}

void NameBeforeStart::Describe(Description<NameBeforeStart>& name) {
    name.Fields<&NameBeforeStart::label, &NameBeforeStart::distance>();
}

/// Who still bears the name that the game gave him reads where he is.
static std::string NameFor(const std::string& player) {
    const std::string place = TrackListData::getTrackReadableName(Scene::Name());
    return IsNumberedName(player) && !place.empty() ? Translations::Get(place) : player;
}

void NameBeforeStart::OnFrame() {
    const GameSession* const session = GameSession::instance.Get();
    if (!session) return;
    const Pose& start = session->spawnPosition;
    label->text = NameFor(session->playerName);
    label->object.SetWorldPose({start.position + start.rotation * Vector3::Forward * distance, start.rotation});
}
