#include "online/MineSetTarget.h"
#include "blocks/eventMachine.h"

void MineSetTarget::start() {
    if (!lookAtTargetFSM) lookAtTargetFSM = object().get<eventMachine>();
}

void MineSetTarget::SetNewTarget(ref<sceneObject> target) {
    start();  // the caller may start earlier
    if (!lookAtTargetFSM) return;
    lookAtTargetFSM->setVariable("Target", target);
    lookAtTargetFSM->setEnabled(true);
    if (arrowLookAt) arrowLookAt->setActive(true);
}

void MineSetTarget::DeActivateLookAtTarget() {
    if (arrowLookAt) arrowLookAt->setActive(false);
    if (lookAtTargetFSM) lookAtTargetFSM->setEnabled(false);
}
