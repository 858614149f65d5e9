#include "game/cars/cameras/CarCameras.h"

static const Register<CarCameras> registerCarCameras;

void CarCameras::Describe(Description<CarCameras>& cameras) {
    using C = CarCameras;
    cameras.Fields<&C::CameraLookAtPoint, &C::DriverFront, &C::FixedCameras, &C::viewDistance, &C::viewHeight,
                   &C::viewDamping, &C::overrideConeCamY>();
}
