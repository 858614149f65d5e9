/*
 * On start, turns the "satin" material of the ball's mesh into a cutout of plain white.
 */
#include "game/world/football/BallSkin.h"

#include "platform/render/MeshRenderer.h"

static const Register<BallSkin> registerBallSkin;

void BallSkin::OnStart() {
    Material& leather = *object.GetInChildren<MeshRenderer>()->OwnMaterial("satin");
    leather.kind = Material::Kind::Cutout;
    leather.colorMap = Texture::OneColor(Color::White);
}
