// Deleted by whoever builds these.
#include "devices/world/doorSystem.h"
// Defines doorSystem members that move no leaf, play no sound and set no state. Opening, closing,
// locking and unlocking therefore have the same outcome in whatever order they come, and the three
// bool queries answer false.
void doorSystem::changeDoorsStateByButton() {}
void doorSystem::openDoors() {}
void doorSystem::closeDoors() {}
void doorSystem::lockDoor() {}
void doorSystem::unlockDoor() {}
void doorSystem::openOrCloseElevatorDoor() {}
void doorSystem::doorsShooted(ref<sceneObject>) {}
bool doorSystem::checkIfTagCanOpen(const std::string&) const { return {}; }
void doorSystem::start() {}
void doorSystem::frame() {}
void doorSystem::triggerEntered(ref<collider>) {}
void doorSystem::triggerLeft(ref<collider>) {}
void doorSystem::switchedOff() {}
void doorSystem::setState(state) {}
void doorSystem::move(bool) {}
void doorSystem::aim(singleDoorInfo&, bool) {}
// The singleDoorInfo comes back unchanged and the result stays false, so a loop that repeats until
// this gives true would not end.
bool doorSystem::bringLeaf(singleDoorInfo&) { return {}; }
bool doorSystem::turnsAwayFromFront() const { return {}; }
void doorSystem::playDoorAnimation(bool) {}
void doorSystem::playSound(const ref<soundClip>&) {}
void doorSystem::setDeviceStringActionState(bool) {}
void doorSystem::showOnMap(const std::string&) {}
// Ends without suspending and does not call lockNow.
routine doorSystem::lockDoorRoutine() { co_return; }
routine doorSystem::unlockDoorRoutine() { co_return; }
void doorSystem::lockNow() {}
void doorSystem::unlockNow() {}
