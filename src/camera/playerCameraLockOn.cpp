// Locking on: begin and end, turning toward the target, from one target to the next.
#include "blocks/lookInput.h"
#include "blocks/screenPoint.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/math/lists.h"
#include "platform/ui/uiRect.h"
#include "weapons/manager/playerWeaponsManager.h"

// Begin and end

void playerCamera::setLookAtTargetState(bool state, ref<transform> objectToLook) {
    if (!state) return inner->setLockOnState(internals::lockOnKind::none, {});
    if (objectToLook && isCameraTypeFree()) targetsListToLookTransform.clear();
    inner->lockOn({objectToLook, isCameraTypeFree() ? objectToLook : inner->aimPointOf(objectToLook)});
}

/// Without a target it looks for one.
void playerCamera::internals::lockOn(lockTarget target) {
    if (!rig.lookAtTargetEnabled) return;
    lastTimeAimAsisst.setToNow();
    if (rig.isCameraTypeFree()) {
        if (!target.aimPoint) target = findClosestTargetInView();
        return setLockOnState(target.aimPoint ? lockOnKind::target : lockOnKind::none, target);
    }
    const bool keepsCursorOnTarget = std::exchange(rig.activeLookAtTargetOnLockedCamera, false);
    // the aim begins there
    if (!keepsCursorOnTarget && !rig.searchingToTargetOnLockedCamera) return setLockOnState(lockOnKind::point, {{}, rig.targetToLook});
    if (!rig.currentLockedCameraAxisInfo->useAimAssist || rig.settingShowCameraCursorWhenNotAimingBackToActive) target = {};
    else if (!target.aimPoint) target = findFixedViewTarget();
    if (!target.aimPoint) return setLockOnState(keepsCursorOnTarget && !rig.playerAiming ? lockOnKind::none : lockOnKind::point, {});
    placeCursorOver(target.aimPoint->position());
    setLockOnState(keepsCursorOnTarget ? lockOnKind::target : lockOnKind::point, target);
}

void playerCamera::internals::setLockOnState(lockOnKind state, const lockTarget& target) {
    lockOnState = state;
    rig.lookingAtTarget = state != lockOnKind::none;
    rig.lookingAtPoint = state == lockOnKind::point;
    rig.lookingAtFixedTarget = state == lockOnKind::target && !rig.isCameraTypeFree();
    rig.lookintAtTargetByInput = rig.lookingAtTarget && (rig.lookintAtTargetByInput || !rig.isCameraTypeFree());
    rig.targetToLook = target.aimPoint;
    rig.checkTargetToLookShader(target.object);
    if (!rig.lookingAtTarget) {
        rig.searchingToTargetOnLockedCamera = rig.activeLookAtTargetOnLockedCamera = false;
        rig.setMaxDistanceToCameraCenter(rig.originalLockOnSettings.useMaxDistanceToCameraCenter,
                rig.originalLockOnSettings.maxDistanceToCameraCenter);
        if (rig.lookAtTargetIcon) rig.lookAtTargetIcon->setActive(false);
    }
    const bool usesIdleIcon = std::exchange(rig.activateIconWhenNotAiming, false);
    if (rig.lookAtTargetRegularIconSceneObject) rig.lookAtTargetRegularIconSceneObject->setActive(!usesIdleIcon);
    if (rig.lookAtTargetIconWhenNotAiming) rig.lookAtTargetIconWhenNotAiming->setActive(usesIdleIcon);

    if (target.object) rig.checkRemoveEventOnLockedOnStart(target.object);
    else rig.checkRemoveEventOnLockOnEnd();
}

/// It is gone, or the player has enough of it. On a fixed view one goes on aiming.
void playerCamera::internals::dropTarget() {
    if (showsIdleCursor() && rig.lookAtTargetEnabled) switchToIdleCursor();
    else setLockOnState(!rig.isCameraTypeFree() && rig.playerAiming ? lockOnKind::point : lockOnKind::none, {});
}

bool playerCamera::internals::showsIdleCursor() const {
    return !rig.isCameraTypeFree() && rig.currentLockedCameraAxisInfo->showCameraCursorWhenNotAiming;
}

void playerCamera::activateShowCameraCursorWhenNotAimingState() {
    activateIconWhenNotAiming = searchingToTargetOnLockedCamera = true;
    if (weaponsManager) setCurrentLockedCameraCursor(weaponsManager->cursorRectTransform);
    setLookAtTargetState(true, nullptr);
    moveCameraLimitsXTopDown = {-9, 9};
    moveCameraLimitsYTopDown = {-7, 7};
}

/// Steered by the player, and on nobody.
void playerCamera::internals::switchToIdleCursor() {
    rig.settingShowCameraCursorWhenNotAimingBackToActive = true;
    rig.activateShowCameraCursorWhenNotAimingState();
    rig.settingShowCameraCursorWhenNotAimingBackToActive = false;
}

void playerCamera::checkIfPlayerIsLookingAtDeadTarget(bool findsNext) {
    if (lookintAtTargetByInput && inner->tryLockOnNearby()) return;  // on to who still stands
    if (!findsNext || inner->showsIdleCursor()) return inner->dropTarget();
    setLookAtTargetStateManual(true, nullptr);
}

void playerCamera::setMaxDistanceToCameraCenter(bool useMaxDistance, float maxDistance) {
    useMaxDistanceToCameraCenter = useMaxDistance;
    maxDistanceToCameraCenter = maxDistance;
}

void playerCamera::setLookAtTargetEnabledStateDuration(bool stateNow, float duration, bool nextState) {
    lookAtTargetEnabledRoutine = internals::setLookAtTargetEnabledStateDurationRoutine(*this, stateNow, duration, nextState);
}

routine playerCamera::internals::setLookAtTargetEnabledStateDurationRoutine(playerCamera& rig, bool stateNow, float duration,
        bool nextState) {
    rig.lookAtTargetEnabled = stateNow;
    const setOnExit enabledOnExit(rig.lookAtTargetEnabled, nextState, rig.lookAtTargetEnabledRoutine);
    std::optional<setOnExit<float>> speedOnExit;
    if (nextState) speedOnExit.emplace(rig.lookAtTargetSpeed, rig.originalLockOnSettings.lookAtTargetSpeed, rig.lookAtTargetEnabledRoutine);
    co_await seconds(duration);
    rig.setLookAtTargetStateInput(false);
}

// By key

void playerCamera::setLookAtTargetStateManual(bool state, ref<transform> objectToLook) {
    setLookAtTargetState(state, objectToLook);
    lookintAtTargetByInput = lookingAtTarget;
}

void playerCamera::setLookAtTargetStateInput(bool state) {
    if (!state || !searchingToTargetOnLockedCamera) return setLookAtTargetStateManual(state, nullptr);
    const auto& list = targetsListToLookTransform;
    const ref<transform> previousTarget =
            currentTargetToLookIndex < static_cast<int>(list.size()) ? list[currentTargetToLookIndex] : nullptr;
    inner->findFixedViewTarget();  // fills `list` anew: all may have moved
    if (list.empty()) return setLookAtTargetState(true, nullptr);
    const auto previousEntry = std::find(list.begin(), list.end(), previousTarget);
    if (previousEntry != list.end() && previousEntry + 1 != list.end())
        currentTargetToLookIndex = static_cast<int>(previousEntry + 1 - list.begin());
    const ref<transform> next = list[currentTargetToLookIndex];
    logInformation("new " + next->object().name);
    inner->lockOn({next, inner->aimPointOf(next)});
}

/// Those beside and behind him, too.
bool playerCamera::internals::tryLockOnNearby() {
    const lockTarget found = rig.isCameraTypeFree() ? findNearbyTarget() : lockTarget();
    if (!found.aimPoint) return false;
    lockOn(found);
    return rig.lookintAtTargetByInput = rig.lookingAtTarget;
}

void playerCamera::inputLookAtTarget() {
    if (!acceptsKeys() || !lookAtTargetEnabled || !isControllable()) return;
    const bool showsCursor = inner->showsIdleCursor(), isSearching = searchingToTargetOnLockedCamera;
    const bool isEnding = isCameraTypeFree() ? lookingAtTarget : targetToLook && (showsCursor || !isSearching);
    if (!isEnding && !canActivateLookAtTargetEnabled) return;
    if (isCameraTypeFree()) {
        if (isEnding) return setLookAtTargetStateManual(false, nullptr);
        const ref<transform> nearby = playerAiming ? nullptr : inner->findNearbyTarget().object;
        const bool isOnlyAttacker = inner->isThreatenedBy(nearby) && !inner->isThreatenedBy(inner->findClosestTargetInView().object),
                   prefersNearby = inner->canStrikePlayer(nearby) || isOnlyAttacker;
        if (!prefersNearby || !inner->tryLockOnNearby()) setLookAtTargetStateManual(true, nullptr);
        if (!lookingAtTarget && !inner->tryLockOnNearby() && !playerAiming) resetCameraRotation();  // it looks ahead at least
        return;
    }
    if (!canActiveLookAtTargetOnLockedCamera || using2_5ViewActive || !currentLockedCameraAxisInfo->canUseManualLockOn) return;
    if (isEnding) return inner->dropTarget();
    activeLookAtTargetOnLockedCamera = showsCursor || !isSearching;
    setLookAtTargetStateInput(true);
    searchingToTargetOnLockedCamera = false;
    if (showsCursor && !targetToLook) activateShowCameraCursorWhenNotAimingState();
}

void playerCamera::inputCheckActivateStrafeModeIfNoTargetsToLookFound() {
    const bool isEnding = strafeModeActivateFromNoTargetsFoundActive;
    const bool maySearch = acceptsKeys() && isCameraTypeFree() && !firstPersonActive;
    if (!isEnding && (!maySearch || !activateStrafeModeIfNoTargetsToLookFound || targetToLook)) return;
    strafeModeActivateFromNoTargetsFoundActive = !isEnding;
    if (playerControllerManager) playerControllerManager->activateOrDeactivateStrafeMode(!isEnding);
}

// Turning toward it

vector3 playerCamera::internals::shoulderPosition() const {
    const transform& pivot = *rig.pivotCameraTransform;
    return pivot.position() + pivot.right() * rig.currentState->camPositionOffset.x + pivot.up() * rig.currentState->camPositionOffset.y;
}

void playerCamera::lookAtTarget() {
    // empty for what was set from outside: that may well be dead
    const ref<sceneObject> lockedObject =
            contains(targetsListToLookTransform, previousTargetToLook) && previousTargetToLook ? &previousTargetToLook->object() : nullptr;
    const bool isNoLongerTarget = applyDamage::isCharacter(lockedObject) && !contains(tagToLookList, lockedObject->tag()),
               isOutOfFight = isNoLongerTarget || applyDamage::checkIfDead(lockedObject);
    const bool isTargetValid = targetToLook && targetToLook->object().isActiveInScene() && !isOutOfFight;
    const bool isFelled = isOutOfFight || (previousTargetToLook && applyDamage::isCharacterInRagdollState(&previousTargetToLook->object()));
    const bool isGone = !isTargetValid && (inner->lockOnState == internals::lockOnKind::target || targetToLook || targetToLook.isLost());
    const bool lockedOnNext = isFelled && lookintAtTargetByInput && inner->tryLockOnNearby();  // to who still stands
    if (!lockedOnNext && (isGone || inner->hasLockTimedOut())) inner->dropTarget();
    if (!lookingAtTarget) return;

    const rotation lookRotation = lookingAtPoint
            ? rotation::looking(inner->lockTargetPosition() - pivotCameraTransform->position(), playerCameraTransform->up())
            : inner->rotationPastShoulder();
    if (lookAtTargetTransform)
        lookAtTargetTransform->setPose(lookingAtPoint ? pivotCameraTransform->position() : inner->shoulderPosition(), lookRotation);
    navMeshCurrentLookPos = lookRotation * vector3::forward;
}

/// Degrees by which a look from so far aside turns in to meet what is so far away; 44 at most.
static float parallaxAngle(float eyeOffset, float targetDistance) {
    return std::asin(clamp(eyeOffset / std::max(targetDistance, 0.01f), -0.7f, 0.7f)) * radiansToDegrees;
}

/// Reckoned from the character's middle, which stays where it is while the camera turns.
rotation playerCamera::internals::rotationPastShoulder() const {
    const vector3 up = rig.playerCameraTransform->up(), toTarget = lockTargetPosition() - rig.pivotCameraTransform->position(),
                  levelToTarget = projectOnPlane(toTarget, up), offset = rig.currentState->camPositionOffset;
    const bool isOverShoulder = rig.isCameraTypeFree() && !rig.firstPersonActive;
    const bool hasWeaponReady = rig.playerAiming || (rig.weaponsManager && rig.weaponsManager->isUsingWeapons());
    // or it would look down on two who fight nose to nose; shots shall meet him all the same
    const float minDistance = hasWeaponReady ? 1.5f : 3;
    const float horizontalDistance = std::max(length(levelToTarget), isOverShoulder ? minDistance : 0.01f), height = dot(toTarget, up);
    const float pitch =
            parallaxAngle(offset.y, std::hypot(horizontalDistance, height)) - std::atan2(height, horizontalDistance) * radiansToDegrees;
    return rotation::looking(levelToTarget, up) * rotation::fromEuler(pitch, -parallaxAngle(offset.x, length(levelToTarget)), 0);
}

vector3 playerCamera::internals::lockTargetPosition() const {
    return rig.lookingAtPoint || !rig.targetToLook ? rig.pointTargetPosition : rig.targetToLook->position();
}

/// Only a weapon's help with aiming ends by itself.
bool playerCamera::internals::hasLockTimedOut() const {
    if (rig.lookintAtTargetByInput) {
        const bool isAssisted = !rig.isCameraTypeFree() && rig.targetToLook && rig.playerAiming;
        return isAssisted && rig.useTimeToStopAimAssistLockedCamera && lastTimeAimAsisst.hasElapsed(rig.timeToStopAimAssistLockedCamera);
    }
    return rig.useTimeToStopAimAssist && lastTimeAimAsisst.hasElapsed(rig.timeToStopAimAssist);
}

void playerCamera::checkChangeCurrentTargetToLook() {
    if (!canChangeTargetToLookWithCameraAxis || !lookAtTargetEnabled || !isControllable()) return;
    if (!playerInput || targetsListToLookTransform.empty()) return;
    const vector2 drag = lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), realFrameTime());
    const float dragLength = length(drag), frameRatio = realFrameTime() / 0.02f;
    if (dragLength >= 0.09f * frameRatio) inner->lastTimeDragged.setToNow();
    // a thumb goes over the glass more slowly
    const float minDrag = minimumCameraDragToChangeTargetToLook * (playerInput->usingTouchControls ? 0.4f : 1);
    if (dragLength <= minDrag * frameRatio) {
        // at high frame rates a moving mouse has frames without a report
        if (inner->lastTimeDragged.hasElapsed(0.05)
                && inner->lastTimeChangeCurrentTargetToLook.hasElapsed(waitTimeToNextChangeTargetToLook))
            selectingTargetToLookWithMouseActive = false;
        return;
    }
    if (std::exchange(selectingTargetToLookWithMouseActive, true)) return;  // one for each drag
    const internals::lockTarget next = inner->findTargetToward(drag);
    if (!next.aimPoint) return;
    inner->lastTimeChangeCurrentTargetToLook.setToNow();
    inner->lockOn(next);
}

// What one sees of it

void playerCamera::beforeDrawing() {
    if (!lookAtTargetIcon) return;
    const auto icon = lookAtTargetIcon->get<uiRect>();
    (lookingAtTarget && useLookTargetIcon && icon ? screenPoint(inner->lockTargetPosition(), mainCamera, icon->canvas()) : screenPoint())
            .placeOrHideIcon(icon);
}

void playerCamera::checkTargetToLookShader(ref<transform> newObjectFound) {
    if (!useObjectToGrabFoundShader) return;
    inner->checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    if (newObjectFound) inner->checkIfSetNewShaderToObjectToGrabFound(&newObjectFound->object());
}

void playerCamera::internals::checkIfSetOriginalShaderToPreviousObjectToGrabFound() {
    if (rig.currentOutlineObjectSystem)
        rig.currentOutlineObjectSystem->setOutlineState(false, nullptr, 0, color::white, rig.playerControllerManager);
    rig.currentOutlineObjectSystem = nullptr;
}

void playerCamera::internals::checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck) {
    rig.currentOutlineObjectSystem = objectToCheck->getBelow<outlineObjectSystem>();
    if (rig.currentOutlineObjectSystem)
        rig.currentOutlineObjectSystem->setOutlineState(true, rig.objectToGrabFoundShader, rig.shaderOutlineWidth, rig.shaderOutlineColor,
                rig.playerControllerManager);
}

// Who hears of it: the target, and whoever listens here; both once a target

static void callRemoteEvents(const ref<transform>& target, const std::vector<std::string>& names) {
    if (target) remoteEventSystem::callEvents(target->object().get<remoteEventSystem>(), names);
}

void playerCamera::checkRemoveEventOnLockedOnStart(ref<transform> objectToCheck) {
    if (!objectToCheck || objectToCheck == previousTargetToLook) return;
    checkRemoveEventOnLockOnEnd();
    previousTargetToLook = objectToCheck;
    if (useRemoteEventsOnLockOn) callRemoteEvents(objectToCheck, remoteEventOnLockOnStart);
    checkEventOnLockedOnStart();
}

void playerCamera::checkRemoveEventOnLockOnEnd() {
    if (!previousTargetToLook && !previousTargetToLook.isLost()) return;
    const ref<transform> previousTarget = std::exchange(previousTargetToLook, nullptr);
    if (useRemoteEventsOnLockOn) callRemoteEvents(previousTarget, remoteEventOnLockOnEnd);
    if (useEventsOnLockOn) eventOnLockOnEnd();
}
