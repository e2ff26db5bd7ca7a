// The states, their wave, and the tilts of a jump.
#include "camera/headBob.h"
#include "camera/externalShakeListManager.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"

void headBob::start() {
    if (!headBobEnabled) return;
    // A blank state, because setState and frame both return at once without one.
    if (!playerBobState) playerBobState = std::make_shared<bobStates>();
    setState(currentState);
    // Kept apart from currentState, which setState overwrites, so that setDefaultState can come
    // back to it.
    defaultState = currentState;
    if (!externalShakeManager) externalShakeManager = MVX_Utils::findOrCreateManager<externalShakeListManager>(mainManagerName);
    if (externalShakeInfoList.empty() && externalShakeManager) externalShakeInfoList = externalShakeManager->externalShakeInfoList;
}

/// Its routines end here, and a shake with them.
void headBob::switchedOff() {
    stopAllHeadbobMovements();
    setDefaultState();
}

void headBob::setState(const std::string& stateName) {
    if (!headBobEnabled || !playerBobState) return;
    // The first request after that moment sets headBobCanBePlayed for good, and the clock no
    // longer matters.
    if (!headBobCanBePlayed && now() <= 1) return;  // a scene that has just begun is still finding its feet
    headBobCanBePlayed = true;

    const bool restartsDynamicIdle = !externalShakingActive && useDynamicIdle && stateName == dynamicIdleName && !damageShakeActive;
    // Asking again for the present state does nothing, and a running shake turns other states
    // away. The shake state itself gets through, so a new shake can replace an old one, and
    // dynamic idle may be entered again while nothing shakes.
    if ((stateName == playerBobState->Name || externalShakingActive) && stateName != externalForceStateName && !restartsDynamicIdle) return;
    // The assignment inside the condition is intended: it rewrites the mark of each entry, and the
    // match becomes the running state. With equal names the last one wins.
    for (const auto& s : bobStatesList)
        if ((s->isCurrentState = s->Name == stateName)) {
            playerBobState = s;
            currentState = stateName;
        }
    if (!firstPersonMode) return;
    if (stateName == jumpStartStateName) jumpStarted();
    else if (stateName == jumpEndStateName) jumpEnded();
}

void headBob::setDefaultState() {
    setState(defaultState);
    if (playerControllerManager) playerControllerManager->resetHeadBodState();
}

void headBob::playerAliveOrDead(bool isDead) {
    dead = isDead;
    headBobCanBeUsed = !dead;
    if (!dead) return;
    jumpStartRoutine.stop();
    jumpEndRoutine.stop();
    setState(staticIdleName);
}

void headBob::stopAllHeadbobMovements() {
    if (!headBobEnabled) return;
    for (routineSlot* r : {&resetRoutine, &jumpStartRoutine, &jumpEndRoutine, &pauseRoutine, &fadeRoutine, &shakeRoutine}) r->stop();
    // Has to precede setState, which would refuse the idle state during a shake. Clearing
    // stateChanged lets frame begin a new return to rest, as the old one was just stopped.
    externalShakingActive = damageShakeActive = useShakeEvent = stateChanged = false;
    setState(staticIdleName);
}

void headBob::pauseHeadBodWithDelay(float delayAmount) {
    if (!headBobEnabled) return;
    stopAllHeadbobMovements();
    // Started after the stop, because that ends pauseRoutine too and would cut the new pause
    // short.
    pauseRoutine = pauseFor(delayAmount);
}

routine headBob::pauseFor(float time) {
    // While this flag is up canBob refuses and jumps are ignored.
    const scopedFlag busy(stopHeadMovementsActive, pauseRoutine);
    co_await seconds(time);
}

bool headBob::isInFirstPerson() const { return playerCameraManager && playerCameraManager->firstPersonActive; }

bool headBob::cameraLockedAllowsShake() const {
    return shakeCameraInLockedMode || !playerCameraManager || playerCameraManager->isCameraTypeFree();
}

bool headBob::canBeUsed() const {
    // States for both views ignore headBobPaused and go on during a tilt. The first person case
    // needs the camera and firstPersonMode to agree, so without a playerCameraManager it never
    // holds.
    switch (playerBobState->enableBobIn) {
    case viewTypes::both: return true;
    case viewTypes::thirdPerson: return !isInFirstPerson() && !headBobPaused;
    default: return isInFirstPerson() && firstPersonMode && !headBobPaused;
    }
}

/// Who moves the eye now? Whoever has taken the view, the state's wave, or the tilt of a jump; else it goes back to rest.
void headBob::frame() {
    if (!headBobEnabled || !playerBobState) return;
    // Death also clears headBobCanBeUsed, but does not by itself count as a taken view: the eye
    // then goes back to rest instead of staying where it was.
    const bool isViewTaken = (!headBobCanBeUsed && !dead) || (playerCameraManager && playerCameraManager->isViewBusy());
    const bool shouldBob = !isViewTaken && canBob();
    // While something moves the eye, a return to rest must not pull against it. Bobbing or a tilt
    // leaves stateChanged false, so the first idle frame starts the return once and the following
    // ones leave it running.
    if (isViewTaken || shouldBob || headBobPaused) {
        resetRoutine.stop();
        stateChanged = isViewTaken;  // who has taken it brings it back as it belongs
        if (shouldBob) movementBob(*playerBobState);
    } else if (!std::exchange(stateChanged, true)) stopBobTransform();
}

bool headBob::canBob() const {
    const bool isSuspended = dead || stopHeadMovementsActive
            || (playerControllerManager && playerControllerManager->isHeld(playerController::held::headBob));
    // its state stays until another is asked for
    const bool isShakeOver = playerBobState->Name == externalForceStateName && !externalShakingActive;
    const bool moves = !isSuspended && !isShakeOver && playerBobState->bobTransformStyle != bobTransformType::none;
    return moves && canBeUsed() && cameraLockedAllowsShake();
}

/// Without a speed it is there at once.
static float lerpFactor(float speed) { return speed > 0 ? frameTime() * speed : 1; }

void headBob::movementBob(const bobStates& state) {
    const gameClock& clock = gameTime();
    const bool isUnscaled = state.useUnscaledTime && clock.scale != 1;
    // In double, since a float would step coarsely after hours of play and make the sine jerk.
    const double time = isUnscaled ? clock.realTime : clock.time;
    const float deltaTime = isUnscaled ? clock.realFrameTime : clock.frameTime;
    // X and y start from 0, z from its full amount because of the cosine. With a speed of 0, x and
    // y stay still while z holds a constant offset.
    const auto wave = [time](vector3 amount, vector3 speed) {
        return vector3{static_cast<float>(std::sin(time * speed.x)) * amount.x, static_cast<float>(std::sin(time * speed.y)) * amount.y,
                static_cast<float>(std::cos(time * speed.z)) * amount.z};
    };
    transform& eye = object().transform;
    if (state.bobTransformStyle != bobTransformType::onlyRotation)
        eye.setLocalPosition(lerp(eye.localPosition(), wave(state.posAmount, state.posSpeed), deltaTime * state.posSmooth));
    if (state.bobTransformStyle != bobTransformType::onlyPosition)
        eye.setLocalRotation(lerp(eye.localRotation(), rotation::fromEuler(wave(state.eulAmount, state.eulSpeed)),
                deltaTime * state.eulSmooth));
    else if (!headBobPaused) eye.setLocalRotation(lerp(eye.localRotation(), {}, lerpFactor(resetSpeed)));  // a tilt that was cut short
}

// Back to rest

void headBob::stopBobTransform() { resetRoutine = returnToRest(true); }

void headBob::stopBobRotation() { resetRoutine = returnToRest(false); }

routine headBob::returnToRest(bool positionToo) {
    if (!headBobEnabled) co_return;
    transform& eye = object().transform;
    // Both starts are read once, so the way back is even; reading them each frame would change its
    // pace.
    const rotation startRotation = eye.localRotation();
    const vector3 startPosition = eye.localPosition();
    for (float i = 0; i < 1;) {
        // A resetSpeed of 4 at 0.02 s a frame adds 0.08, so 13 steps; a speed of 0 adds 1 and
        // finishes in one.
        i += lerpFactor(resetSpeed);
        eye.setLocalRotation(lerp(startRotation, {}, i));
        if (positionToo) eye.setLocalPosition(lerp(startPosition, {}, i));
        co_await nextFrame();
    }
}

// Jumps, in first person

void headBob::jumpStarted() {
    if (!headBobEnabled || stopHeadMovementsActive) return;
    // Tilt and dip turn the same eye, so one has to end before the other begins.
    jumpEndRoutine.stop();
    jumpStartRoutine = tiltOnJump();
}

void headBob::jumpEnded() {
    if (!headBobEnabled || stopHeadMovementsActive || !isInFirstPerson() || dead) return;
    jumpStartRoutine.stop();
    jumpEndRoutine = dipOnLanding();
}

routine headBob::turnTo(rotation target, float speed) {
    transform& eye = object().transform;
    const rotation from = eye.localRotation();
    // The first step falls in the calling frame, and the wait after the last step delays the
    // caller by one more frame.
    for (float i = 0; i < 1; co_await nextFrame()) {
        i += lerpFactor(speed);
        eye.setLocalRotation(lerp(from, target, i));
    }
}

routine headBob::tiltOnJump() {
    const scopedFlag busy(headBobPaused, jumpStartRoutine);
    // Measured from the present angle: from 0, an increase of 5 ends at -5. Nothing here turns it
    // back; once the flag drops, the state's wave or the return to rest does.
    co_await turnTo(rotation::fromEuler(toEuler(object().transform.localRotation()) - jumpStartMaxIncrease), jumpStartSpeed);
}

routine headBob::dipOnLanding() {
    // Held over both turns, so that no return to rest starts between the dip and the rise.
    const scopedFlag busy(headBobPaused, jumpEndRoutine);
    co_await turnTo(rotation::fromEuler(toEuler(object().transform.localRotation()) + jumpEndMaxDecrease), jumpEndSpeed);
    co_await turnTo({}, jumpResetSpeed);
}
