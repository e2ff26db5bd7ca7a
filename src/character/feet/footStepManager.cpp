// Which steps there are: states, timed steps, and the feet themselves.
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

void footStepManager::start() {
    if (useFootPrints || useFootParticles) {
        auto parent = world().findByName("Foot Prints Parent");
        if (!parent) parent = world().create("Foot Prints Parent");
        footPrintsParent = &parent->transform;
    }
    changeFootStespType(usingAnimator);
    currentSurfaceName = defaultSurfaceName;
    if (useFootStepStateList) setFootStepState(std::exchange(currentFootStepStateName, ""));
    else setDefaultFeelVolumeRange();
}

void footStepManager::frame() {
    if (stepsEnabled && !footStepPaused && currentFootStepState && usesTimedSteps(*currentFootStepState)) updateTimedSteps();
    if (!footPrints.empty()) cleanUpFootPrints();
}

// States

void footStepManager::setFootStepState(const std::string& stateName) {
    if (!useFootStepStateList || stateName == currentFootStepStateName) return;
    bool found = false;
    for (const auto& state : std::vector(footStepStateList)) {
        state->isCurrentState = state->stateEnabled && state->Name == stateName;
        if (!state->isCurrentState) continue;
        found = true;
        currentFootStepState = state;
        currentFootStepStateName = stateName;
        vector2 range = state->feetVolumeRange;
        if (useFeetVolumeRangeClamps) range = {clamp(range.x, 0, feetVolumeRangeClamps.x), clamp(range.y, 0, feetVolumeRangeClamps.y)};
        setFeetVolumeRange(range);
        state->soundPlayed = false;
        if (state->setNewStateAfterDelay) setNewFootStepStateAfterDelay(state->newStateName, state->newStateDelay);
        else stopSetNewFootStepStateAfterDelayRoutine();
    }
    if (!found) setDefaultFeelVolumeRange();
}

void footStepManager::setNewFootStepStateAfterDelay(const std::string& newState, float delayAmount) {
    setNewStateAfterDelayRoutine = changeStateLater(newState, delayAmount);
}

routine footStepManager::changeStateLater(std::string newState, float delay) {
    scopedFlag active(delayToNewStateActive, setNewStateAfterDelayRoutine);
    co_await seconds(delay);
    setFootStepState(newState);
}

void footStepManager::setFeetVolumeRange(vector2 range) {
    for (const auto& foot : {leftFootStep, rightFootStep})
        if (foot) foot->setStepVolumeRange(range);
}

// Timed steps

vector3 footStepManager::raycastDirection() const {
    const transform& body = object().transform;
    if (!wallRunningActive) return -body.up();
    return wallRunningOnRightSide ? body.right() : -body.right();
}

/// With an animator the feet's colliders sound on the ground that they
/// touch; only a jump's single sound, which needs no ground, is played here.
bool footStepManager::usesTimedSteps(const footStepState& state) const {
    return !usingAnimator || (state.playSoundOnce && !state.soundPlayed && !state.checkPlayerOnGround);
}

void footStepManager::updateTimedSteps() {
    footStepState& state = *currentFootStepState;
    const playerController& c = *playerManager;
    const bool isOnFeet = c.playerOnGround || wallRunningActive || state.ignoreOnGround;
    const bool walks = isOnFeet && c.isPlayerMoving(0) && !c.obstacleToAvoidMovementFound;
    if (!walks && !(state.playSoundOnce && !state.soundPlayed)) return;

    const transform& body = object().transform;
    rayHit hit;
    const bool hasGround = findSolid(body.position() + body.up() * 0.1f, raycastDirection(), hit, 0.5f, layer);
    if (!hasGround && state.checkPlayerOnGround) return;
    if (state.checkPlayerOnGround) currentSurface = hit.object;
    if (!lastFootstepTime.hasElapsed(state.stepInterval / std::max(c.animSpeedMultiplier, 0.01f))) return;
    lastFootstepTime.setToNow();

    ref<soundClip> clip;
    if (state.playCustomSound) clip = chooseCustomSound(state);
    else if (currentSurface) clip = getSound(body.position(), currentSurface, footStep::footSideType::center);
    if (clip) {
        vector2 range = state.feetVolumeRange;
        if (useFeetVolumeRangeClamps)
            range = {clamp(range.x, feetVolumeRangeClamps.x, feetVolumeRangeClamps.y),
                    clamp(range.y, feetVolumeRangeClamps.x, feetVolumeRangeClamps.y)};
        if (soundsEnabled && cameraAudioSource) cameraAudioSource->playOnce(clip, randomFloat(range.x, range.y));
    }
    if (state.playSoundOnce) state.soundPlayed = true;
}

ref<soundClip> footStepManager::chooseCustomSound(const footStepState& state) const {
    if (!state.useCustomSoundList) return state.customSound;
    const auto& pool = state.poolCustomSounds;
    return pool.empty() ? ref<soundClip>() : pool[randomIntBelow(0, static_cast<int>(pool.size()))];
}

// The feet

void footStepManager::changeFootStespType(bool state) {
    usingAnimator = state && typeOfFootStep != footStepType::raycast;
    for (const auto& foot : {leftFoot, rightFoot})
        if (foot) foot->setActive(usingAnimator);
}

void footStepManager::enableOrDisableFootSteps(bool state) {
    for (const auto& foot : {leftFootCollider, rightFootCollider})
        if (foot) foot->setEnabled(state);
}

void footStepManager::enableOrDisableFootStepsComponents(bool state) {
    for (const auto& foot : {leftFootStep, rightFootStep})
        if (foot) foot->enableOrDisableFootStep(state);
}

void footStepManager::enableOrDisableFootStepsWithDelay(bool state, float delayAmount) {
    for (const auto& foot : {leftFootStep, rightFootStep}) {
        if (!foot) continue;
        if (foot->object().isActiveInScene()) foot->setFooStepStateWithDelay(state, delayAmount);
        else foot->enableOrDisableFootStep(state);  // nobody would hear it later, and it would stay mute
    }
}

void footStepManager::setWallRunningState(bool wallRunningActiveState, bool wallRunningOnRightSideState) {
    wallRunningActive = wallRunningActiveState;
    wallRunningOnRightSide = wallRunningOnRightSideState;
}

void footStepManager::setRightFootStep(ref<sceneObject> newFoot) {
    rightFoot = newFoot;
    rightFootStep = newFoot ? newFoot->get<footStep>() : nullptr;
    rightFootCollider = newFoot ? newFoot->get<collider>() : nullptr;
}

void footStepManager::setLeftFootStep(ref<sceneObject> newFoot) {
    leftFoot = newFoot;
    leftFootStep = newFoot ? newFoot->get<footStep>() : nullptr;
    leftFootCollider = newFoot ? newFoot->get<collider>() : nullptr;
}
