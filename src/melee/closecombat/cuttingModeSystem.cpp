/*
 * Runs a mode in which the player rolls a cutting line and swings a blade along it. Entering sets
 * up the panel, the camera, the animator and the optional bullet time; leaving undoes this, and an
 * event follows either change. While the mode is on, each frame first rolls the panel by the look
 * and then derives the character's pose from a point that sits to one side of it. A cut is a
 * routine that moves this point to the other side, so the pose follows the swing without knowing
 * of it.
 */
#include "melee/closecombat/cuttingModeSystem.h"
#include "abilities/effects/timeBullet.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/easedMove.h"
#include "blocks/lookInput.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "platform/animation/animator.h"

static constexpr float swingReach = 1.3f;  // to either side

// On and off

void cuttingModeSystem::start() { assignMissingFromScene(timeBulletManager); }

void cuttingModeSystem::setCuttingModeActiveState(bool state) {
    // Switching off twice raises no second end event, which matters as switchedOff also comes
    // here. Switching on twice does go through: the panel is reset and the start event is raised
    // again.
    if (!state && !cuttingModeActive) return;
    if (state) enterMode();
    else leaveMode();
    if (state) eventOnCuttingModeStart();
    else eventOnCuttingModeEnd();
}

void cuttingModeSystem::enterMode() {
    const bool wasActive = std::exchange(cuttingModeActive, true);
    preparePanel();
    // Entering again must not store the cutting state as the previous one.
    if (useCameraStateOnCuttingMode && !wasActive) {
        previousCameraStateName = mainPlayerCamera->getCurrentStateName();
        mainPlayerCamera->hold(cameraStateNameOnCuttingMode, this);
    }
    mainAnimator->setInteger(cuttingModeActionIDName, cuttingModeStateID);
    mainAnimator->setBool(cuttingModeActionActiveName, true);
    if (pauseCameraRotationAtStartOnCutModeActive) mainPlayerCamera->changeCameraRotationState(false);
    if (!playerCanMoveOnCuttingModeActive) mainPlayerController->hold(playerController::held::movement, this);
    if (setBulletTime && timeBulletManager) bulletTimeRoutine = startBulletTimeWithDelay();
}

void cuttingModeSystem::leaveMode() {
    cuttingModeActive = false;
    stopActivateCutRoutine();
    // A start still waiting out its delay would otherwise slow time after the mode has ended.
    stopCheckSetBulletTimeRoutine();
    cuttingPanelSceneObject->setActive(false);
    mainPlayerCamera->letGo(this);
    // another act may have begun
    if (mainAnimator->getInteger(cuttingModeActionIDName) == cuttingModeStateID) mainAnimator->setInteger(cuttingModeActionIDName, 0);
    mainAnimator->setBool(cuttingModeActionActiveName, false);
    mainPlayerCamera->changeCameraRotationState(true);
    mainPlayerController->letGoAll(this);
    if (setBulletTime && timeBulletManager) timeBulletManager->setBulletTimeState(false, 1);
}

void cuttingModeSystem::preparePanel() {
    // A swing still running would go on moving the point that is put back here.
    stopActivateCutRoutine();
    // Must agree with the side the point is put on: it starts at +1.3, and the first cut flips the
    // sign to -1 and so heads for -1.3.
    cutDirection = 1;
    cutPanelRotationActive = true;
    cuttingPanelFirstReferenceTransform->setLocalPosition(vector3::right * swingReach);
    for (const auto& pivot : {cuttingPanelTransform, cuttingPanelTransformReference, cutParticlesParent, cuttingDirectionTransform})
        pivot->setLocalRotation({});
    cuttingPanelSceneObject->setActive(true);
}

routine cuttingModeSystem::startBulletTimeWithDelay() {
    co_await seconds(delayToSetBulletTime);
    timeBulletManager->setBulletTimeState(true, bulletTimeScale);
}

// Aiming

void cuttingModeSystem::frame() {
    if (!cuttingModeActive || !mainPlayerCamera->cameraCanBeUsedActive()) return;
    turnPanel();
    poseCharacter();
}

void cuttingModeSystem::turnPanel() {
    // Zeroed first, so that the panel stands still while the look turns the view.
    axisValues = {};
    if (cutPanelRotationActive)
        axisValues =
                lookDeltaFor(mainPlayerInputManager->getPlayerMouseAxis(), mainPlayerInputManager->getPlayerMouseMotion(), realFrameTime());
    // A look of 2 units to the right at speed 5 rolls the panel by -10 degrees about its z axis.
    cuttingPanelTransform->turn({0, 0, -axisValues.x * cuttingPanelRotationSpeed});
    cuttingPanelTransformReference->setLocalRotation(cuttingPanelTransform->localRotation());
}

void cuttingModeSystem::poseCharacter() {
    // Set by world position and read back as a local one, the second point translates the swing
    // into the space of its own parent. The panel's roll thus shows up in x and y.
    cuttingPanelSecondReferenceTransform->setPosition(cuttingPanelFirstReferenceTransform->position());
    const vector3 position = cuttingPanelSecondReferenceTransform->localPosition();
    horizontalRotationValue = clamp(position.x + horizontalOffset, -1, 1);
    verticalRotationValue = clamp(position.y + verticalOffset, -1, 1);
    rotationValues = vector2{horizontalRotationValue, verticalRotationValue};
    // Shortens only what leaves the unit circle. A local position of (0.6, 0.5) becomes (0.9,
    // 0.68) with the offsets, 1.13 long, and ends as about (0.8, 0.6).
    if (const float size = length(rotationValues); size > 1) rotationValues = rotationValues / size;
    mainAnimator->setFloat(horizontalAnimatorName, rotationValues.x);
    mainAnimator->setFloat(verticalAnimatorName, rotationValues.y);
}

void cuttingModeSystem::inputToggleCameraRotation() {
    if (!cuttingModeActive || !canToggleCameraRotation) return;
    cutPanelRotationActive = !cutPanelRotationActive;
    mainPlayerCamera->changeCameraRotationState(!cutPanelRotationActive);
}

// Cutting

void cuttingModeSystem::inputActivateCut() {
    // A cut asked for during a swing is dropped, not queued, and costs no stamina.
    if (!cuttingModeActive || sliceInputPausedForStamina || cuttingInProcess) return;
    if (useStaminaOnSliceEnabled && mainStaminaSystem)
        mainStaminaSystem->activeStaminaStateWithCustomAmount(sliceStaminaState, generalStaminaUseMultiplier * staminaToUseOnSlice,
                customRefillStaminaDelayAfterSlice);
    cutRoutine = activateCutRoutine();
    // Half a turn for each cut, so these two face the other way on every second one. The event
    // comes after the turns, so listeners find them already made.
    cutParticlesParent->turn({0, 0, 180});
    cuttingDirectionTransform->turn({0, 180, 0});
    eventOnCutting();
}

routine cuttingModeSystem::activateCutRoutine() {
    // Held until the swing is over; inputActivateCut refuses new cuts meanwhile.
    const scopedFlag busy(cuttingInProcess, cutRoutine);
    cutDirection = -cutDirection;
    const vector3 target = vector3::right * (swingReach * cutDirection);
    const ref<transform> swingPoint = cuttingPanelFirstReferenceTransform;
    easedMove ease = easedMove::atSpeed(distance(swingPoint->localPosition(), target), cuttingSpeed);
    // An eased approach may never quite arrive, hence the tolerance of a centimetre and the time
    // limit. The point may stop a little short, which does no harm as the next swing measures its
    // distance from wherever it stands.
    while (distance(swingPoint->localPosition(), target) > 0.01f && !ease.isOverdue()) {
        swingPoint->setLocalPosition(lerp(swingPoint->localPosition(), target, ease.nextLerpFactor()));
        co_await nextFrame();
    }
}
