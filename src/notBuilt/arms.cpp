// Not built yet: whoever builds a thing deletes its line here.
#include "character/ik/IKSystem.h"

void IKSystem::updatePowerArm() {}
void IKSystem::updateZipline() {}
void IKSystem::placeOnSeat() {}
void IKSystem::placePowerArm() {}
void IKSystem::lookWithPower() {}
void IKSystem::placeOnZipline() {}
void IKSystem::placeGrabbedObjectHands() {}
void IKSystem::setGrabedObjectState(bool, bool, const std::vector<std::shared_ptr<handInfo>>&) {}
