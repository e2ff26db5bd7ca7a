#include "devices/world/mechanismPart.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
#include "core/MVX_Utils.h"
#include "devices/core/electronicDevice.h"
#include "devices/world/rotatoryGear.h"
#include "melee/grab/grabbedObjectState.h"

void mechanismPart::start() { assignMissing(object(), electronicDeviceManager); }

void mechanismPart::frame() {
    if (!enableRotation) return;
    if (mechanimType == 0) return turnRotor();
    if (!gear) return;
    transform& gearTransform = gear->transform;
    if (rotatoryGearEngaged) {
        gearTransform.turn({0, 0, rotationSpeed * frameTime()});
        turnRotor();
    }
    const auto grabState = getFrom<grabbedObjectState>(gear);  // without a holder it is upright by chance
    if (gearActivated && grabState && grabState->currentHolder
            && std::fabs(signedAngle(gearTransform.up(), object().transform.up(), gearTransform.forward())) < 10)
        engage();
}

void mechanismPart::turnRotor() {
    if (rotor) rotor->transform.turn(rotateDirection * (-rotationSpeed * frameTime()));
}

void mechanismPart::engage() {
    MVX_Utils::checkDropObject(gear);  // first: that restores its tag
    if (gear) gear->setTag("Untagged");
    gearActivated = false;
    rotatoryGearEngaged = true;
    if (electronicDeviceManager) electronicDeviceManager->unlockObject();
}

void mechanismPart::setGearActivatedState(bool state) {
    gearActivated = state;
    const auto rotatable = getFrom<rotatoryGear>(gear);
    if (!rotatable) return;
    rotatable->setRotationEnabledState(true);
    gear->setTag("box");
}
