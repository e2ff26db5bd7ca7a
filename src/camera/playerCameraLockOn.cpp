// Locking on: begin and end, turning toward the target, from one target to the next.
#include "blocks/lookInput.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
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
    if (!state) return changeLock(lockStates::none, {});
    if (objectToLook && isCameraTypeFree()) targetsListToLookTransform.clear();
    lockOn({objectToLook, isCameraTypeFree() ? objectToLook : aimPointOf(objectToLook)});
}
/// Without a target it looks for one.
void playerCamera::lockOn(lockTarget target) {
    if (!lookAtTargetEnabled) return;
    lastTimeAimAsisst.set();
    if (isCameraTypeFree()) {
        if (!target.point) target = findTargetInView();
        return changeLock(target.point ? lockStates::target : lockStates::none, target);
    }
    const bool holdsCursor = std::exchange(activeLookAtTargetOnLockedCamera, false);
    if (!holdsCursor && !searchingToTargetOnLockedCamera) return changeLock(lockStates::point, {{}, targetToLook});  // the aim begins there
    if (!currentLockedCameraAxisInfo->useAimAssist || settingShowCameraCursorWhenNotAimingBackToActive) target = {};
    else if (!target.point) target = findTargetNearby();
    if (!target.point) return changeLock(holdsCursor && !playerAiming ? lockStates::none : lockStates::point, {});
    placeCursor(target.point->position());
    changeLock(holdsCursor ? lockStates::target : lockStates::point, target);
}
void playerCamera::changeLock(lockStates state, const lockTarget& target) {
    lockState = state;
    lookingAtTarget = state != lockStates::none;
    lookingAtPoint = state == lockStates::point;
    lookingAtFixedTarget = state == lockStates::target && !isCameraTypeFree();
    lookintAtTargetByInput = lookingAtTarget && (lookintAtTargetByInput || !isCameraTypeFree());
    targetToLook = target.point;
    checkTargetToLookShader(target.whole);
    if (!lookingAtTarget) {
        searchingToTargetOnLockedCamera = activeLookAtTargetOnLockedCamera = false;
        setMaxDistanceToCameraCenter(originalLockOn.useMaxDistanceToCameraCenter, originalLockOn.maxDistanceToCameraCenter);
        if (lookAtTargetIcon) lookAtTargetIcon->setActive(false);
    }
    const bool steered = std::exchange(activateIconWhenNotAiming, false);
    if (lookAtTargetRegularIconSceneObject) lookAtTargetRegularIconSceneObject->setActive(!steered);
    if (lookAtTargetIconWhenNotAiming) lookAtTargetIconWhenNotAiming->setActive(steered);

    if (target.whole) checkRemoveEventOnLockedOnStart(target.whole);
    else checkRemoveEventOnLockOnEnd();
}
/// It is gone, or the player has enough of it. On a fixed view one goes on aiming.
void playerCamera::dropTarget() {
    if (showsCursorAlways() && lookAtTargetEnabled) showCursorAgain();
    else changeLock(!isCameraTypeFree() && playerAiming ? lockStates::point : lockStates::none, {});
}
bool playerCamera::showsCursorAlways() const { return !isCameraTypeFree() && currentLockedCameraAxisInfo->showCameraCursorWhenNotAiming; }
void playerCamera::activateShowCameraCursorWhenNotAimingState() {
    activateIconWhenNotAiming = searchingToTargetOnLockedCamera = true;
    if (weaponsManager) setCurrentLockedCameraCursor(weaponsManager->cursorRectTransform);
    setLookAtTargetState(true, nullptr);
    moveCameraLimitsXTopDown = {-9, 9};
    moveCameraLimitsYTopDown = {-7, 7};
}
/// Steered by the player, and on nobody.
void playerCamera::showCursorAgain() {
    settingShowCameraCursorWhenNotAimingBackToActive = true;
    activateShowCameraCursorWhenNotAimingState();
    settingShowCameraCursorWhenNotAimingBackToActive = false;
}
void playerCamera::checkIfPlayerIsLookingAtDeadTarget(bool state) {
    if (!state && lookintAtTargetByInput && lockOnAtHand()) return;            // on to who still stands
    if (!state || showsCursorAlways()) return dropTarget();
    setLookAtTargetStateManual(true, nullptr);
    if (!lookingAtTarget) lockOnAtHand();
}
void playerCamera::setMaxDistanceToCameraCenter(bool useMaxDistance, float maxDistance) {
    useMaxDistanceToCameraCenter = useMaxDistance;
    maxDistanceToCameraCenter = maxDistance;
}

void playerCamera::setLookAtTargetEnabledStateDuration(bool stateNow, float duration, bool nextState) {
    lookAtTargetEnabledRoutine = setLookAtTargetEnabledStateDurationRoutine(stateNow, duration, nextState);
}
routine playerCamera::setLookAtTargetEnabledStateDurationRoutine(bool stateNow, float duration, bool nextState) {
    lookAtTargetEnabled = stateNow;
    const afterRun after(lookAtTargetEnabled, nextState, lookAtTargetEnabledRoutine);
    std::optional<afterRun<float>> speed;
    if (nextState) speed.emplace(lookAtTargetSpeed, originalLockOn.lookAtTargetSpeed, lookAtTargetEnabledRoutine);
    co_await seconds(duration);
    setLookAtTargetStateInput(false);
}

// By key

void playerCamera::setLookAtTargetStateManual(bool state, ref<transform> objectToLook) {
    setLookAtTargetState(state, objectToLook);
    lookintAtTargetByInput = lookingAtTarget;
}
void playerCamera::setLookAtTargetStateInput(bool state) {
    if (!state || !searchingToTargetOnLockedCamera) return setLookAtTargetStateManual(state, nullptr);
    const auto& list = targetsListToLookTransform;
    const ref<transform> last = currentTargetToLookIndex < static_cast<int>(list.size()) ? list[currentTargetToLookIndex] : nullptr;
    findTargetNearby();                        // all may have moved since the last press
    if (list.empty()) return setLookAtTargetState(true, nullptr);
    const auto before = std::find(list.begin(), list.end(), last);
    if (before != list.end() && before + 1 != list.end()) currentTargetToLookIndex = static_cast<int>(before + 1 - list.begin());
    const ref<transform> next = list[currentTargetToLookIndex];
    logInformation("new " + next->object().name);
    lockOn({next, aimPointOf(next)});
}
/// Those beside and behind him, too.
bool playerCamera::lockOnAtHand() {
    const lockTarget found = isCameraTypeFree() ? findTargetAtHand() : lockTarget();
    if (!found.point) return false;
    lockOn(found);
    return lookintAtTargetByInput = lookingAtTarget;
}
void playerCamera::inputLookAtTarget() {
    if (!heedsKeys() || !lookAtTargetEnabled || !isUsable()) return;
    const bool cursor = showsCursorAlways(), next = searchingToTargetOnLockedCamera;
    const bool ends = isCameraTypeFree() ? lookingAtTarget : targetToLook && (cursor || !next);
    if (!ends && !canActivateLookAtTargetEnabled) return;
    if (isCameraTypeFree()) {
        constexpr float inReach = 4;
        const ref<transform> near = ends || playerAiming ? nullptr : findTargetAtHand().whole;
        const bool canStrike = near && distance(near->position(), playerCameraTransform->position()) < inReach;
        const bool aloneFights = isFoughtBy(near) && !isFoughtBy(findTargetInView().whole);
        if ((canStrike || aloneFights) && lockOnAtHand()) return;      // they come before all whom he sees
        setLookAtTargetStateInput(!ends);
        const bool isDone = ends || lookingAtTarget || lockOnAtHand();
        if (!isDone && !playerAiming) resetCameraRotation();       // it looks ahead at least
        return;
    }
    if (!canActiveLookAtTargetOnLockedCamera || using2_5ViewActive || !currentLockedCameraAxisInfo->canUseManualLockOn) return;
    if (ends) return dropTarget();
    activeLookAtTargetOnLockedCamera = cursor || !next;
    setLookAtTargetStateInput(true);
    searchingToTargetOnLockedCamera = false;
    if (cursor && !targetToLook) activateShowCameraCursorWhenNotAimingState();
}
void playerCamera::inputCheckActivateStrafeModeIfNoTargetsToLookFound() {
    const bool ends = strafeModeActivateFromNoTargetsFoundActive;
    const bool maySearch = heedsKeys() && isCameraTypeFree() && !firstPersonActive;
    if (!ends && (!maySearch || !activateStrafeModeIfNoTargetsToLookFound || targetToLook)) return;
    strafeModeActivateFromNoTargetsFoundActive = !ends;
    if (playerControllerManager) playerControllerManager->activateOrDeactivateStrafeMode(!ends);
}

// Turning toward it

vector3 playerCamera::shoulder() const {
    const transform& pivot = *pivotCameraTransform;
    return pivot.position() + pivot.right() * currentState->camPositionOffset.x + pivot.up() * currentState->camPositionOffset.y;
}
void playerCamera::lookAtTarget() {
    // whoever killed it; what a place shows the player may well be dead
    const bool isDead = contains(targetsListToLookTransform, previousTargetToLook) && previousTargetToLook && applyDamage::checkIfDead(&previousTargetToLook->object());
    const bool isThere = targetToLook && targetToLook->object().isActiveInScene() && !isDead;
    const bool isFelled = isDead || (previousTargetToLook && applyDamage::isCharacterInRagdollState(&previousTargetToLook->object()));
    if (isFelled && lookintAtTargetByInput && lockOnAtHand()) {}       // on to who still stands
    else if (!isThere && (lockState == lockStates::target || targetToLook || targetToLook.isLost())) dropTarget();
    else if (hasLockTimedOut()) dropTarget();
    if (!lookingAtTarget) return;

    const rotation look = lookingAtPoint ? rotation::looking(pointOfLock() - pivotCameraTransform->position(), playerCameraTransform->up()) : lookPastShoulder();
    if (lookAtTargetTransform) lookAtTargetTransform->setPose(lookingAtPoint ? pivotCameraTransform->position() : shoulder(), look);
    navMeshCurrentLookPos = look * vector3::forward;
}
/// By how much a look from so far aside turns in to meet what is so far away. Nearer than that no turn meets it.
static float turnIn(float aside, float away) { return std::asin(clamp(aside / std::max(away, 0.01f), -0.7f, 0.7f)) * radiansToDegrees; }
/// Reckoned from the character's middle, which stays where it is while the camera turns.
rotation playerCamera::lookPastShoulder() const {
    const vector3 up = playerCameraTransform->up(), way = pointOfLock() - pivotCameraTransform->position(), level = projectOnPlane(way, up), offset = currentState->camPositionOffset;
    const bool isOverShoulder = isCameraTypeFree() && !firstPersonActive && !playerAiming;
    const float away = std::max(length(level), isOverShoulder ? 3.f : 0.01f), height = dot(way, up);      // or it would look down on two who fight nose to nose
    const float down = turnIn(offset.y, std::hypot(away, height)) - std::atan2(height, away) * radiansToDegrees;
    return rotation::looking(level, up) * rotation::fromEuler(down, -turnIn(offset.x, length(level)), 0);
}
vector3 playerCamera::pointOfLock() const { return lookingAtPoint || !targetToLook ? pointTargetPosition : targetToLook->position(); }
/// Only a weapon's help with aiming ends by itself.
bool playerCamera::hasLockTimedOut() const {
    if (lookintAtTargetByInput) {
        const bool isAssisted = !isCameraTypeFree() && targetToLook && playerAiming;
        return isAssisted && useTimeToStopAimAssistLockedCamera && lastTimeAimAsisst.isOver(timeToStopAimAssistLockedCamera);
    }
    return useTimeToStopAimAssist && lastTimeAimAsisst.isOver(timeToStopAimAssist);
}

void playerCamera::checkChangeCurrentTargetToLook() {
    if (!canChangeTargetToLookWithCameraAxis || !lookAtTargetEnabled || !isUsable()) return;
    if (!playerInput || targetsListToLookTransform.empty()) return;
    const vector2 drag = lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), realFrameTime());
    const float way = length(drag), usual = realFrameTime() / 0.02f;
    if (way >= 0.09f * usual) lastTimeDragged.set();
    if (way <= minimumCameraDragToChangeTargetToLook * usual) {
        // fast pictures show nothing between two reports of a mouse that moves
        if (lastTimeDragged.isOver(0.05) && lastTimeChangeCurrentTargetToLook.isOver(waitTimeToNextChangeTargetToLook)) selectingTargetToLookWithMouseActive = false;
        return;
    }
    if (std::exchange(selectingTargetToLookWithMouseActive, true)) return;     // one for each drag
    const lockTarget next = findTargetToward(drag);
    if (next.point) lastTimeChangeCurrentTargetToLook.set();
    lockOn(next);
}

// What one sees of it

void playerCamera::beforeDrawing() {
    if (!lookAtTargetIcon) return;
    const auto icon = lookAtTargetIcon->get<uiRect>();
    (lookingAtTarget && useLookTargetIcon && icon ? screenPlace(pointOfLock(), mainCamera, icon->canvas()) : screenPlace()).put(icon);
}
void playerCamera::checkTargetToLookShader(ref<transform> newObjectFound) {
    if (!useObjectToGrabFoundShader) return;
    checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    if (newObjectFound) checkIfSetNewShaderToObjectToGrabFound(&newObjectFound->object());
}
void playerCamera::checkIfSetOriginalShaderToPreviousObjectToGrabFound() {
    if (currentOutlineObjectSystem) currentOutlineObjectSystem->setOutlineState(false, nullptr, 0, color::white, playerControllerManager);
    currentOutlineObjectSystem = nullptr;
}
void playerCamera::checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck) {
    currentOutlineObjectSystem = objectToCheck->getBelow<outlineObjectSystem>();
    if (currentOutlineObjectSystem) currentOutlineObjectSystem->setOutlineState(true, objectToGrabFoundShader, shaderOutlineWidth, shaderOutlineColor, playerControllerManager);
}

// Who hears of it: the target, and whoever listens here; both once a target

static void tell(const ref<transform>& target, const std::vector<std::string>& names) {
    if (const auto events = target ? target->object().get<remoteEventSystem>() : nullptr)
        for (const auto& name : std::vector(names)) events->callRemoteEvent(name);
}
void playerCamera::checkRemoveEventOnLockedOnStart(ref<transform> objectToCheck) {
    if (!objectToCheck || objectToCheck == previousTargetToLook) return;
    checkRemoveEventOnLockOnEnd();
    previousTargetToLook = objectToCheck;
    if (useRemoteEventsOnLockOn) tell(objectToCheck, remoteEventOnLockOnStart);
    checkEventOnLockedOnStart();
}
void playerCamera::checkRemoveEventOnLockOnEnd() {
    if (!previousTargetToLook && !previousTargetToLook.isLost()) return;
    const ref<transform> before = std::exchange(previousTargetToLook, nullptr);
    if (useRemoteEventsOnLockOn) tell(before, remoteEventOnLockOnEnd);
    if (useEventsOnLockOn) eventOnLockOnEnd();
}
