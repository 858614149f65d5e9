#include "game/cars/input/CaptureInput.h"

static const Register<CaptureInput> registerCaptureInput;
