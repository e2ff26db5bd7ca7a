// The throw, what it catches, and the end. Both pulls stand in grapplingHookSystemPull.cpp.
#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "blocks/aimRay.h"
#include "blocks/fill.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "platform/animation/animator.h"
#include "platform/physics/queries.h"

void grapplingHookSystem::start() {
    fillFrom(object(), mainPlayerController, mainGravitySystem);
    if (!playerControllerTransform) playerControllerTransform = &(mainPlayerController ? mainPlayerController->object() : object()).transform;
    if (grapplingHookTipTransform) grapplingHookTipTransform->setOutlivesParent(true);
}
void grapplingHookSystem::switchedOff() { if (!world().isClosing()) letGo(); }
vector3 grapplingHookSystem::chest() const { return playerControllerTransform->position() + playerControllerTransform->up(); }

// Thrown

bool grapplingHookSystem::canThrow() const {
    const playerController* who = mainPlayerController.get();
    const bool isFree = who && who->canPlayerMove() && !who->playerIsBusy() && !who->isPlayerDriving();
    const bool isHookAtRest = !grapplingHookActive && !throwAnimationInProcess;
    return isFree && isHookAtRest && grapplingHookEnabled && grapplingHookTipTransform;
}
/// Where one looks; on a view that shows him from afar, where he faces.
bool grapplingHookSystem::findPlace(rayHit& met, vector3& direction) const {
    const transform& body = *playerControllerTransform;
    ray way{body.position() + body.up() * 1.3f, body.forward()};
    const bool looks = !mainPlayerCamera || mainPlayerCamera->isCameraTypeFree() || mainPlayerController->isPlayerAiming();
    if (looks && mainCameraTransform) way = aimRay(*mainCameraTransform, chest());
    if (currentGrapplingHookTarget) way.direction = normalized(currentGrapplingHookTarget->position() - way.origin);
    direction = way.direction;
    return findSolid(way.origin, way.direction, met, maxRaycastDistance, layerToCheckSurfaces, {playerControllerTransform});
}
void grapplingHookSystem::inputThrowGrapplingHook() {
    if (!canThrow()) return;
    if (!useAnimationToThrowHook || mainPlayerController->isPlayerOnFirstPerson()) return throwHook();
    rayHit met;
    vector3 direction;
    if (!checkIfSurfaceDetectedBeforeAnimation || findPlace(met, direction)) animationRoutine = throwAfterAnimation();
}
routine grapplingHookSystem::throwAfterAnimation() {
    {
        const whileRunning inProcess(throwAnimationInProcess, animationRoutine);
        if (mainAnimator) {
            mainAnimator->crossFade(throwHookAnimationName, 0.1f);
            mainAnimator->setBool(actionActiveAnimatorName, true);
        }
        co_await seconds(throwHookAnimationDuration);
    }
    if (mainAnimator) mainAnimator->setBool(actionActiveAnimatorName, false);
    if (!canThrow()) co_return;
    throwHook();
    checkingToRemoveHookActive = grapplingHookActive;      // its key was let go long ago
}
void grapplingHookSystem::stopThrowHookAnimationRoutine() {
    if (throwAnimationInProcess && mainAnimator) mainAnimator->setBool(actionActiveAnimatorName, false);
    animationRoutine.stop();
}
void grapplingHookSystem::throwHook() {
    rayHit met;
    vector3 direction;
    if (!findPlace(met, direction)) return;
    restoreCameraState();
    grapplingHookActive = true;
    caught = met.object;
    grapplingHookTipTransform->setPosition(met.point);
    grapplingHookTipTransform->setParent(&caught->transform);
    lastTimeHookActive.set();
    lastTimeObjectMoving.forget();
    checkingToRemoveHookActive = closeToReachTargetChecked = attractionHookRemovedByDistance = false;
    currentForceToApply = {};
    if (attractObjectsEnabled && catchObject(caught)) {
        if (!grapplingHookActive) return;
        raise(true);
    } else {
        takeBodyFor(*this);
        mainPlayerController->endWaysOfMoving();
        pauseOrResumePlayerState(true);
    }
    if (!grapplingHookActive) return;                      // somebody heard of it and cut the rope
    eventWithDirectionOnHookActive(direction);
    initialDistanceToTarget = distance(chest(), grapplingHookTipTransform->position());
    hookRoutine = updateGrapplingHook();
}
/// A vehicle comes as a whole.
bool grapplingHookSystem::catchObject(const ref<sceneObject>& what) {
    const auto vehicle = applyDamage::getVehicle(what);
    const auto thing = vehicle ? vehicle->get<objectToAttractWithGrapplingHook>() : what->getAbove<objectToAttractWithGrapplingHook>();
    if (!thing || !thing->setAttractObjectState(true)) return false;
    attractingObjectActive = true;
    currentobjectToAttractWithGrapplingHook = thing;
    if (const auto body = thing->getRigidbodyToAttract()) {
        caught = &body->object();
        grapplingHookTipTransform->setParent(&caught->transform);
        grapplingHookTipTransform->setPosition(caught->transform.position());
        return true;
    }
    logWarning("WARNING: No rigidbody has been configured in the object " + thing->object().name, this);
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
    currentForceToApply = {};                              // nothing pushes him on
    removeHook();
    restoreCameraState();
}
void grapplingHookSystem::removeHook() {
    if (!std::exchange(grapplingHookActive, false)) return;
    grapplingHookTipTransform->setParent(&object().transform);
    caught = nullptr;
    const bool wasPull = std::exchange(attractingObjectActive, false);
    if (wasPull) {
        stopGrapplingHookRoutine();
        raise(false);
    } else pauseOrResumePlayerState(false);
    increaseSpeedActive = false;
    const auto thing = std::exchange(currentobjectToAttractWithGrapplingHook, nullptr);
    if (!thing) return;
    thing->setAttractionHookRemovedByDistanceState(attractionHookRemovedByDistance);
    thing->setAttractObjectState(false);
}
