// Shakes: each fills the state kept for them and holds it until it ends.
#include "blocks/named.h"
#include "camera/externalShakeListManager.h"
#include "camera/headBob.h"
#include "character/locomotion/playerController.h"
#include "platform/log.h"
#include "weapons/manager/weaponShotShakeInfo.h"

/// In third person the camera only turns, since its place is the rig's. False without a state to fill.
bool headBob::tryEnterShakeState(vector3 positionAmount, float positionSmooth, vector3 rotationAmount, float turnSmooth) {
    // Nothing has been changed yet when this returns false, so the state that was running goes on.
    if (!headBobEnabled || !externalShakeEnabled || !playerBobState) return false;
    setState(externalForceStateName);
    // setState may leave another state in place. Without this test the lines below would write the
    // shake's values into that one.
    if (playerBobState->Name != externalForceStateName) return false;
    playerBobState->bobTransformStyle = firstPersonMode ? bobTransformType::both : bobTransformType::onlyRotation;
    playerBobState->posAmount = firstPersonMode ? positionAmount : vector3();
    // The zero also matters to fadeShake, which ends early only when both smooth values are 0: in
    // third person the turn alone decides.
    playerBobState->posSmooth = firstPersonMode ? positionSmooth : 0;
    playerBobState->eulAmount = rotationAmount;
    playerBobState->eulSmooth = turnSmooth;
    return true;
}

void headBob::setShotShakeState(const weaponShotShakeInfo& shotShakeInfo) {
    if (!tryEnterShakeState(shotShakeInfo.shakePosition, shotShakeInfo.shakeSmooth, shotShakeInfo.shakeRotation, shotShakeInfo.shakeSmooth))
        return;
    // One force serves both speeds on all axes: a shotForce of 3 gives (3, 3, 3) for moving and
    // for turning.
    playerBobState->posSpeed = playerBobState->eulSpeed = vector3::one * shotShakeInfo.shotForce;
    externalShakeDuration = shotShakeInfo.shakeDuration;
    setExternalShakeDuration();
}

void headBob::setExternalShakeState(shared<externalShakeInfo> shakeInfo) {
    if (!shakeInfo) return;
    currentExternalShakeInfo = shakeInfo;
    // The count starts anew here and not in setExternalShakeStateToRepeat, which the repeats run
    // through as well; reset there, it would never grow.
    currentNumberOfRepeatShake = 0;
    setExternalShakeStateToRepeat(shakeInfo);
}

void headBob::setExternalShakeStateToRepeat(shared<externalShakeInfo> shakeInfo) {
    if (!shakeInfo
            || !tryEnterShakeState(shakeInfo->shakePosition, shakeInfo->shakePositionSmooth, shakeInfo->shakeRotation,
                    shakeInfo->shakeRotationSmooth))
        return;
    playerBobState->posSpeed = shakeInfo->shakePositionSpeed;
    playerBobState->eulSpeed = shakeInfo->shakeRotationSpeed;
    playerBobState->repeatShake = shakeInfo->repeatShake;
    playerBobState->numberOfRepeats = shakeInfo->numberOfRepeats;
    playerBobState->delayBetweenRepeats = shakeInfo->delayBetweenRepeats;
    externalShakeDuration = shakeInfo->shakeDuration;
    externalShakeDelay = shakeInfo->externalShakeDelay;
    fadeSettings = shakeInfo;
    // Comes after the duration and the delay, which its routine reads, and before the fade, which
    // lowers nothing until externalShakingActive is set.
    setExternalShakeDuration();
    checkDecreaseShake();
    if (useShakeEvent) currentEventAtStart();
}

void headBob::setExternalShakeStateByIndex(int index, bool isFirstPerson) {
    if (!headBobEnabled || index < 0 || index >= static_cast<int>(externalShakeInfoList.size())) return;
    // The flag picks the entry only; whether the position is applied still depends on
    // firstPersonMode. A null entry is dropped by setExternalShakeState.
    setExternalShakeState(isFirstPerson ? externalShakeInfoList[index]->firstPersonDamageShake
                                        : externalShakeInfoList[index]->thirdPersonDamageShake);
}

void headBob::setExternalShakeStateByName(const std::string& shakeName, float multiplier) {
    if (!headBobEnabled || (playerControllerManager && playerControllerManager->driving)) return;
    const auto found = lastNamed(externalShakeInfoList, shakeName, &externalShakeInfoListElement::name);
    if (!found)
        return logWarning("WARNING: the shake type called " + shakeName + " wasn't found, make sure the name exist in the external shake list manager "
                          "and it is assigned in the head bod manager", this);
    // With sameValueBothViews the third person entry serves first person too, and then
    // useDamageShakeInThirdPerson decides whether there is a shake at all.
    const bool usesFirstPersonShake = firstPersonMode && !found->sameValueBothViews;
    const auto wanted = usesFirstPersonShake ? found->firstPersonDamageShake : found->thirdPersonDamageShake;
    if (!(usesFirstPersonShake ? found->useDamageShakeInFirstPerson : found->useDamageShakeInThirdPerson) || !wanted) return;

    // Scales a copy, or each call would change the list's entry for good. A multiplier of 0.5
    // halves amounts and speeds; smoothing, duration and delays stay.
    const auto scaled = std::make_shared<externalShakeInfo>(*wanted);
    for (vector3* v : {&scaled->shakePosition, &scaled->shakePositionSpeed, &scaled->shakeRotation, &scaled->shakeRotationSpeed})
        *v *= multiplier;
    setExternalShakeState(scaled);
    damageShakeActive = true;
}

// From its start to its end

void headBob::setExternalShakeDuration() {
    externalShakingActive = true;
    shakeRoutine = shakeForItsDuration();
}

// One pass, from delay to end. With a delay of 0.5, a duration of 1 and a pause of 2 seconds, it
// ends after about 1.5 seconds and a repeat is entered at about 3.5.
routine headBob::shakeForItsDuration() {
    co_await seconds(externalShakeDelay);
    co_await seconds(externalShakeDuration);
    if (useShakeEvent) currentEventAtEnd();
    // This and the pause are read before stopExternalShake, which has the controller reset the
    // head bob, so that playerBobState may no longer be the shake's.
    const bool repeats = hasRepeatsLeft();
    if (!repeats) useShakeEvent = false;
    const float pause = playerBobState->delayBetweenRepeats;
    stopExternalShake();
    damageShakeActive = false;
    if (!repeats) co_return;
    ++currentNumberOfRepeatShake;
    co_await seconds(pause);
    setExternalShakeStateToRepeat(currentExternalShakeInfo);
}

void headBob::checkDecreaseShake() {
    // A speed of 0 is refused because fadeProgress would never reach 1. Stopping the old fade
    // keeps it from weakening a shake that has none.
    if (fadeSettings && fadeSettings->decreaseShakeInTime && fadeSettings->decreaseShakeSpeed > 0) fadeRoutine = fadeShake();
    else fadeRoutine.stop();
}

routine headBob::fadeShake() {
    // Its own hold on the settings: fadeSettings may be replaced while this waits.
    const auto fade = fadeSettings;
    if (fade->useDelayBeforeStartDecrease) co_await seconds(fade->delayBeforeStartDecrease);
    for (float fadeProgress = 0; fadeProgress < 1;) {
        fadeProgress += frameTime() * fade->decreaseShakeSpeed;
        if (externalShakingActive) {
            if (playerBobState->eulSmooth == 0 && playerBobState->posSmooth == 0) break;
            // At frames of 0.02 s and a speed of 0.5 the steps are 0.01, 0.02, 0.03 and so on, so
            // a smooth value of 5 is used up in the 32nd frame.
            const float decrease = fadeProgress * frameTime() / 0.02f;  // the longer, the faster it fades
            playerBobState->eulSmooth = moveToward(playerBobState->eulSmooth, 0, decrease);
            playerBobState->posSmooth = moveToward(playerBobState->posSmooth, 0, decrease);
        }
        co_await nextFrame();
    }
    // While repeats are left, shakeForItsDuration ends the pass itself.
    if (!hasRepeatsLeft()) stopExternalShake();
}

void headBob::stopExternalShake() {
    if (!headBobEnabled) return;
    // Both the fade and the duration may end the same shake; the exchange lets only the first of
    // them set the time.
    if (std::exchange(externalShakingActive, false) && playerControllerManager) playerControllerManager->setLastTimeMoved();
    if (playerControllerManager) playerControllerManager->resetHeadBodState();
}

// Call this before the shake is set, since the start event is called while the state is being
// filled. With repeats, both events come at each pass.
void headBob::setCurrentExternalCameraShakeSystemEvents(event<> eventAtStart, event<> eventAtEnd) {
    currentEventAtStart = eventAtStart;
    currentEventAtEnd = eventAtEnd;
    useShakeEvent = true;
}

void headBob::setShakeInManagerList(int index) {
    if (externalShakeManager && index >= 0 && index < static_cast<int>(externalShakeInfoList.size()))
        externalShakeManager->setShakeInManagerList(externalShakeInfoList[index], index);
}
