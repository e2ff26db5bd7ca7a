// The throw, what it catches, and the end. Both pulls stand in grapplingHookSystemPull.cpp.
#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "abilities/powers/powerAim.h"
#include "blocks/assignMissing.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/animation/animator.h"
#include "platform/physics/queries.h"

void grapplingHookSystem::start() {
    assignMissing(object(), mainPlayerController, mainGravitySystem);
    if (!playerControllerTransform)
        playerControllerTransform = &(mainPlayerController ? mainPlayerController->object() : object()).transform;
    if (grapplingHookTipTransform) grapplingHookTipTransform->setOutlivesParent(true);
}

void grapplingHookSystem::switchedOff() {
    if (!world().isClearing()) letGo();
}

void grapplingHookSystem::removedFromScene() {
    if (grapplingHookTipTransform) world().destroy(&grapplingHookTipTransform->object());
}

vector3 grapplingHookSystem::chestPosition() const { return playerControllerTransform->position() + playerControllerTransform->up(); }

// Thrown

bool grapplingHookSystem::canThrow() const {
    const playerController* controller = mainPlayerController.get();
    const bool isPlayerFree = controller && controller->canPlayerMove() && !controller->playerIsBusy() && !controller->isPlayerDriving();
    const bool isHookIdle = !grapplingHookActive && !throwAnimationInProcess;
    return isPlayerFree && isHookIdle && grapplingHookEnabled && grapplingHookTipTransform;
}

/// Along the view; with a fixed camera, where he faces.
bool grapplingHookSystem::findHookPoint(rayHit& hit, vector3& direction) const {
    const transform& body = *playerControllerTransform;
    ray throwRay{body.position() + body.up() * 1.3f, body.forward()};
    const bool followsView = !mainPlayerCamera || mainPlayerCamera->isCameraTypeFree() || mainPlayerController->isPlayerAiming();
    if (followsView && mainCameraTransform) throwRay = aimRayOf(*this, *mainCameraTransform, layerToCheckSurfaces);
    if (currentGrapplingHookTarget) throwRay.direction = normalized(currentGrapplingHookTarget->position() - throwRay.origin);
    direction = throwRay.direction;
    return findSolid(throwRay.origin, throwRay.direction, hit, maxRaycastDistance, layerToCheckSurfaces, {playerControllerTransform});
}

void grapplingHookSystem::inputThrowGrapplingHook() {
    if (!canThrow()) return;
    if (!useAnimationToThrowHook || mainPlayerController->isPlayerOnFirstPerson()) return throwHook();
    rayHit hit;
    vector3 direction;
    if (!checkIfSurfaceDetectedBeforeAnimation || findHookPoint(hit, direction)) animationRoutine = throwAfterAnimation();
}

routine grapplingHookSystem::throwAfterAnimation() {
    {
        const scopedFlag inProcess(throwAnimationInProcess, animationRoutine);
        if (mainAnimator) {
            mainAnimator->crossFade(throwHookAnimationName, 0.1f);
            mainAnimator->setBool(actionActiveAnimatorName, true);
        }
        co_await seconds(throwHookAnimationDuration);
    }
    if (mainAnimator) mainAnimator->setBool(actionActiveAnimatorName, false);
    if (!canThrow()) co_return;
    throwHook();
    checkingToRemoveHookActive = grapplingHookActive;  // its key was released long ago
}

void grapplingHookSystem::stopThrowHookAnimationRoutine() {
    if (throwAnimationInProcess && mainAnimator) mainAnimator->setBool(actionActiveAnimatorName, false);
    animationRoutine.stop();
}

void grapplingHookSystem::throwHook() {
    rayHit hit;
    vector3 direction;
    if (!findHookPoint(hit, direction)) return;
    restoreCameraState();
    grapplingHookActive = true;
    caughtObject = hit.object;
    grapplingHookTipTransform->setPosition(hit.point);
    grapplingHookTipTransform->setParent(&caughtObject->transform);
    lastTimeHookActive.setToNow();
    lastTimeObjectMoving.clear();
    checkingToRemoveHookActive = closeToReachTargetChecked = attractionHookRemovedByDistance = false;
    currentForceToApply = {};
    if (attractObjectsEnabled && tryAttract(caughtObject)) {
        if (!grapplingHookActive) return;
        callStateEvents(true);
    } else {
        cancelMovingPowers(*this);
        mainPlayerController->disableExternalControllers();
        pauseOrResumePlayerState(true);
    }
    if (!grapplingHookActive) return;  // a listener cancelled it
    eventWithDirectionOnHookActive(direction);
    initialDistanceToTarget = distance(chestPosition(), grapplingHookTipTransform->position());
    hookRoutine = runHook();
}

/// Begins to attract it; false if it cannot be attracted. A vehicle comes as a whole.
bool grapplingHookSystem::tryAttract(const ref<sceneObject>& hitObject) {
    const auto vehicle = applyDamage::getVehicle(hitObject);
    const auto attractable =
            vehicle ? vehicle->get<objectToAttractWithGrapplingHook>() : hitObject->getAbove<objectToAttractWithGrapplingHook>();
    if (!attractable || !attractable->setAttractObjectState(true)) return false;
    attractingObjectActive = true;
    currentobjectToAttractWithGrapplingHook = attractable;
    if (const auto body = attractable->getRigidbodyToAttract()) {
        caughtObject = &body->object();
        grapplingHookTipTransform->setParent(&caughtObject->transform);
        grapplingHookTipTransform->setPosition(caughtObject->transform.position());
        return true;
    }
    logWarning("WARNING: No rigidbody has been configured in the object " + attractable->object().name, this);
    removeHook();
    return true;
}

// Let go

void grapplingHookSystem::removeGrapplingHook() {
    if (!grapplingHookActive) return;
    if (checkingToRemoveHookActive) removeHook();
    checkingToRemoveHookActive = true;
}

void grapplingHookSystem::setGrapplingHookEnabledState(bool state) {
    grapplingHookEnabled = state;
    if (!state) letGo();
}

void grapplingHookSystem::letGo() {
    stopThrowHookAnimationRoutine();
    currentForceToApply = {};  // nothing pushes him on
    removeHook();
    restoreCameraState();
}

void grapplingHookSystem::removeHook() {
    if (!std::exchange(grapplingHookActive, false)) return;
    grapplingHookTipTransform->setParent(&object().transform);
    caughtObject = nullptr;
    const bool wasAttracting = std::exchange(attractingObjectActive, false);
    if (wasAttracting) {
        stopGrapplingHookRoutine();
        callStateEvents(false);
    } else pauseOrResumePlayerState(false);
    increaseSpeedActive = false;
    const auto attractable = std::exchange(currentobjectToAttractWithGrapplingHook, nullptr);
    if (!attractable) return;
    attractable->setAttractionHookRemovedByDistanceState(attractionHookRemovedByDistance);
    attractable->setAttractObjectState(false);
}
