#include "devices/world/mechanismPart.h"
#include "blocks/fill.h"
#include "blocks/on.h"
#include "core/MVX_Utils.h"
#include "devices/core/electronicDevice.h"
#include "devices/world/rotatoryGear.h"
#include "melee/grab/grabbedObjectState.h"

void mechanismPart::start() { fillFrom(object(), electronicDeviceManager); }
void mechanismPart::frame() {
    if (!enableRotation) return;
    if (mechanimType == 0) return turnRotor();
    if (!gear) return;
    transform& its = gear->transform;
    if (rotatoryGearEngaged) {
        its.turn({0, 0, rotationSpeed * frameTime()});
        turnRotor();
    }
    const auto held = on<grabbedObjectState>(gear);    // upright by chance, it has not been turned
    if (gearActivated && held && held->currentHolder && std::fabs(signedAngle(its.up(), object().transform.up(), its.forward())) < 10) engage();
}
void mechanismPart::turnRotor() { if (rotor) rotor->transform.turn(rotateDirection * (-rotationSpeed * frameTime())); }
void mechanismPart::engage() {
    MVX_Utils::checkDropObject(gear);                  // first: hands put back what they found
    if (gear) gear->setTag("Untagged");
    gearActivated = false;
    rotatoryGearEngaged = true;
    if (electronicDeviceManager) electronicDeviceManager->unlockObject();
}
void mechanismPart::setGearActivatedState(bool state) {
    gearActivated = state;
    const auto its = on<rotatoryGear>(gear);
    if (!its) return;
    its->setRotationEnabledState(true);
    gear->setTag("box");
}
