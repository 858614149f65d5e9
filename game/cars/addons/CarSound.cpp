#include "game/cars/addons/CarSound.h"

static const Register<CarSound> registerCarSound;

void CarSound::Describe(Description<CarSound>&) {}
