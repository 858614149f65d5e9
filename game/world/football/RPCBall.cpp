/*
 * Passes pushes between the players' own copies of a ball. OnContactEnter sends the velocity of
 * the body that hit it, and SendCollisionInfo adds that to the others' balls as an impulse.
 */
#include "game/world/football/RPCBall.h"

#include "game/cars/CarStream.h"
#include "platform/audio/AudioSource.h"
#include "platform/net/NetworkView.h"
#include "platform/physics/Physics.h"
#include "platform/physics/RigidBody.h"

static const Register<RPCBall> registerRPCBall;

void RPCBall::Describe(Description<RPCBall>& ball) { ball.Calls<&RPCBall::SendCollisionInfo>(); }

void RPCBall::SendCollisionInfo(Vector3 velocity) {
    if (IsPossible(velocity)) object.Get<RigidBody>()->AddImpulse(velocity);
}

void RPCBall::OnContactEnter(const Contact& contact) {
    const RigidBody* const body = contact.otherObject.Get<RigidBody>();
    // Things without a body, which have no velocity to send, make no sound either.
    if (!body) return;
    object.Get<AudioSource>()->Play();
    object.Get<NetworkView>()->Call<&RPCBall::SendCollisionInfo>(Receivers::Others, body->Velocity());
}
