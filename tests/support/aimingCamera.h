#pragma once
#include "camera/playerCamera.h"

/// Only for tests: a camera that aims on a view from the side or from above as soon as it is told to.
class aimingCamera : public playerCamera {
public:
    using playerCamera::addLookAhead, playerCamera::aimFromAbove, playerCamera::aimFromTheSide, playerCamera::prepareFixedView,
            playerCamera::resetAfterAim, playerCamera::updateRigWithoutAim;
};
