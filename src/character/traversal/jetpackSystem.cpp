#include "character/traversal/jetpackSystem.h"
#include "blocks/forceModes.h"
#include "blocks/playForwardOrBack.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/graphics/particles.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"

void jetpackSystem::start() {
    if (!jetpack) {
        jetpackEnabled = false;
        return;
    }
    for (const auto& flame : thrustsParticles) flame->stop();
    fuelAtStart = jetpackFuelAmount;
    if (fuelAtStart > 0) {
        hudEnabled = true;
        if (jetpackSlider) jetpackSlider->setMaxValue(fuelAtStart);
        setFuel(fuelAtStart);
    }
    updateMeshAndHUD();
}

void jetpackSystem::updateMeshAndHUD() {
    enableOrDisableJetPackMesh(jetpackEnabled);
    if (jetpackHUDInfo) jetpackHUDInfo->setActive(jetPackEquiped && hudEnabled);
}

// On the back

void jetpackSystem::enableOrDisableJetpack(bool state) {
    returnsAfterFloating = false;
    if (jetPackEquiped == state || (state && !jetpackEnabled)) return;
    if (!state) startOrStopJetpack(false);
    jetPackEquiped = state;
    mainPlayerController->equipJetpack(state);
    if (!state) uninstallBehavior();
    else if (canInstallBehavior()) installBehavior();
    updateMeshAndHUD();
    state ? eventOnStateEnabled() : eventOnStateDisabled();
}

void jetpackSystem::enableOrDisableJetPackMesh(bool state) {
    if (jetpack && (!state || jetpackEnabled)) jetpack->setActive(state && (jetPackEquiped || !disableJetpackMeshWhenNotEquipped));
}

void jetpackSystem::removeJetpackMesh() {
    if (jetpack) world().destroyNow(jetpack);
}

void jetpackSystem::setUsedByAIState(bool state) {
    if (state) startOrStopJetpack(false);
    usedByAI = state;
}

/// Takes the body over again after a swim, a glide or a flight.
void jetpackSystem::step() {
    if (returnsAfterFloating && !mainPlayerController->isPlayerOnFFOrZeroGravityModeOn()) enableOrDisableJetpack(true);
    if (!jetPackEquiped || usedByAI) return;
    const playerController& c = *mainPlayerController;
    if (usingJetpack && c.isHeld(playerController::held::gravity)) startOrStopJetpack(false);  // a ledge or an action has the body
    if (!c.currentExternalControllerBehavior && c.canRagdollMove && !c.driving) installBehavior();
}

void jetpackSystem::disableExternalControllerState() {
    startOrStopJetpack(false);
    if (jetPackEquiped) uninstallBehavior();
}

// Pushing

void jetpackSystem::inputStartOrStopJetpack(bool state) {
    if (!state || (jetPackEquiped && canUseJetpack() && isBodyFree())) startOrStopJetpack(state);
}

void jetpackSystem::startOrStopJetpack(bool state) {
    if (usingJetpack == state) return;
    if (state && (usedByAI || !jetPackEquiped || !canInstallBehavior())) return;
    usingJetpack = state;
    if (state) installBehavior();
    else needsRegeneration = true, lastTimeUsed.setToNow();
    if (jetPackAnimation) playForwardOrBack(*jetPackAnimation, animationName, state);
    mainPlayerController->setUsingJetpackState(state);
    changeThrustsParticlesState(state);
    if (useIKJetpack && IKManager) IKManager->setIKBodyState(state, jetpackModeName);
    state ? beginAirMode(jetpackID) : endAirMode(jetpackID);
    if (turboActive) enableOrDisableTurbo(false);
    turboActivePreviously = false;
    state ? eventOnStartUsingJetpack() : eventOnStopUsingJetpack();
}

/// Without their loop they go out by themselves.
void jetpackSystem::changeThrustsParticlesState(bool state) {
    for (const auto& flame : thrustsParticles) {
        if (!flame) continue;
        flame->loop = state;
        if (!state || flame->isEmitting()) continue;
        flame->object().setActive(true);
        flame->play();
    }
}

void jetpackSystem::updateControllerBehavior() {
    if (usedByAI || !jetPackEquiped) return;
    if (mainPlayerController->isPlayerOnFFOrZeroGravityModeOn()) {
        enableOrDisableJetpack(false);
        returnsAfterFloating = true;
        return;
    }
    if (!usingJetpack) return regenerateFuel();
    applyThrust();
    mainPlayerController->setPlayerOnGroundState(false);
    if (hudEnabled) burnFuel();
}

void jetpackSystem::applyThrust() {
    playerController& c = *mainPlayerController;
    playerIsAiming = aimsInThirdPerson();
    currentHorizontalAimSpeedMultipler = playerIsAiming ? jetpackHorizontalSpeedOnAimMultiplier : 1;
    currentVerticalAimSpeedMultipler = playerIsAiming ? jetpackVerticalSpeedOnAimMultiplier : 1;

    const vector3 up = playerTransform->up();
    airMove = c.currentMoveInput * (jetpackAirSpeed * currentHorizontalAimSpeedMultipler * (turboActive ? jetpackTurboHorizontalSpeed : 1))
            + project(mainRigidbody->velocity(), up);
    c.setCurrentVelocityValue(lerp(c.currentVelocity, airMove, clamp01(frameTime() * jetpackAirControl)));
    totalForce =
            up * (-c.getGravityForce() * jetpackForce * currentVerticalAimSpeedMultipler * (turboActive ? jetpackTurboVerticalSpeed : 1));
    mainRigidbody->addForce(totalForce, ignoringMass(useForceMode ? forceMode : ::forceMode::force));
    suspendTurboWhileAiming();
}

// Turbo

void jetpackSystem::suspendTurboWhileAiming() {
    if (playerIsAiming && turboActive) {
        enableOrDisableTurbo(false);
        turboActivePreviously = true;
    } else if (!playerIsAiming && std::exchange(turboActivePreviously, false)) enableOrDisableTurbo(true);
}

void jetpackSystem::inputChangeTurboState(bool state) {
    if (!state) {
        turboActivePreviously = false;
        if (turboActive) enableOrDisableTurbo(false);
    } else if (jetPackEquiped && usingJetpack && turboEnabled) {
        if (aimsInThirdPerson()) turboActivePreviously = true;
        else enableOrDisableTurbo(true);
    }
}

void jetpackSystem::enableOrDisableTurbo(bool state) {
    turboActive = state;
    setTurboEffects(state, shakeCameraStateName);
}

// Fuel

float jetpackSystem::fuelCapacity() const { return jetpackSlider ? float(jetpackSlider->maxValue) : fuelAtStart; }

void jetpackSystem::setFuel(float amount) {
    jetpackFuelAmount = clamp(amount, 0, fuelCapacity());
    if (jetpackSlider) jetpackSlider->setValue(jetpackFuelAmount);
    if (fuelAmountText) fuelAmountText->setText(toText(roundToInt(jetpackFuelAmount)));
}

void jetpackSystem::getJetpackFuel(float amount) {
    setFuel(jetpackFuelAmount + amount);
    if (!std::exchange(hudEnabled, true)) updateMeshAndHUD();  // it had no fuel at the start, and so no display
}

void jetpackSystem::burnFuel() {
    setFuel(jetpackFuelAmount - frameTime() * jetpackFuelRate);
    if (!canUseJetpack()) startOrStopJetpack(false);
}

void jetpackSystem::regenerateFuel() {
    if (regenerativeSpeed <= 0 || !needsRegeneration || !lastTimeUsed.hasElapsed(timeToRegenerate)) return;
    setFuel(jetpackFuelAmount + regenerativeSpeed * frameTime());
    if (jetpackFuelAmount >= fuelCapacity()) needsRegeneration = false;
}
