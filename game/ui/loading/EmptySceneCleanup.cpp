#include "game/ui/loading/EmptySceneCleanup.h"

static const Register<EmptySceneCleanup> registerCleanup;
