// Bodies to come; each goes when the real one stands.
#include "camera/playerCamera.h"

void playerCamera::setNewCameraForwardPosition(float newCameraForwardPosition) {}
void playerCamera::movePlayerToDefaultHorizontalValue2_5d() {}
void playerCamera::aimFromTheSide(vector2 way) {}
void playerCamera::aimFromAbove(vector2 way) {}
void playerCamera::endAimOnLine() {}
void playerCamera::lookWithoutAim() {}
vector3 playerCamera::addSideOffsets(vector3 followed) { return followed; }
routine playerCamera::movePlayerToDefaultHorizontalValue2_5dRoutine() { co_return; }
