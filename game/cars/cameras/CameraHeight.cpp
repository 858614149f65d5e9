#include "game/cars/cameras/CameraHeight.h"

static const Register<CameraHeight> registerCameraHeight;

void CameraHeight::Describe(Description<CameraHeight>& camera) { camera.Fields<&CameraHeight::height>(); }
