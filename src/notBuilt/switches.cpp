// Deleted by whoever builds these.
#include "devices/core/simpleSwitch.h"
// Takes a press on a simpleSwitch and does nothing: no device is activated and no animation
// played.
void simpleSwitch::activateDevice() {}
void simpleSwitch::setDeviceStringActionState(bool) {}
void simpleSwitch::playSingleAnimation() {}
void simpleSwitch::playDualAnimation(bool) {}
void simpleSwitch::start() {}
