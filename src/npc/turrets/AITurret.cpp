#include "npc/turrets/AITurret.h"
#include "blocks/easedMove.h"
#include "blocks/lookInput.h"
#include "character/gravity/artificialObjectGravity.h"
#include "input/overrideInputManager.h"
#include "npc/turrets/manageAITarget.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "ui/targets/damageInScreen.h"
#include "weapons/firing/shot.h"

void AITurret::created() { setBeamActive(false); }

void AITurret::start() {
    breakableObject::start();
    if (!turretAttacker) turretAttacker = &object();
    updateBeamOwner();
    randomWeaponAtStart ? setRandomWeapon() : setWeapon();
}

void AITurret::frame() {
    checkDroppedShellsRemoval();
    if (dead) {
        if (fadeAndCountVisible(rendererParts) < rendererParts.size()) world().destroy(&object());
        return;
    }
    const bool isSuspended = targetManager->paused || targetManager->hacking;
    if (!isSuspended) updateAutomatic();
    if (!controlOverriden && (isSuspended || !targetManager->isEnabled())) deactivateWeapon();  // a target redeploys it
    if (!isDeployAnimationPlaying()) {
        if (aimCannon && !cannonDeployed) aimCannon->setActive(false);
        if (aimMachineGun && !machineGunDeployed) aimMachineGun->setActive(false);
    }
    updateCarriedState();
    if (kinematicActive) tryLanding();
    if (controlOverriden) updateManual();
}

void AITurret::updateAutomatic() {
    if (targetManager->onSpotted) {
        lootAtTurretTarget(targetManager->placeToShoot);
        shootWeapon(targetManager->enemyToShoot, targetManager->placeToShoot, true);
        if (!isWeaponDeployed()) activateWeapon();
    } else if (!targetManager->checkingThreat) rotatingBase->transform.turn({0, currentRotationSpeed() * frameTime() * 3, 0});
}

void AITurret::setOnSpottedState(bool state) {
    headRoutine.stop();
    if (state) return activateWeapon();
    resetHead();
    deactivateWeapon();
}

/// Base, head and `rayCastPosition` are nested, but turn independently.
void AITurret::lootAtTurretTarget(ref<transform> objective) {
    if (!objective) return;
    transform &base = rotatingBase->transform, &headTransform = head->transform, &aim = rayCastPosition->transform;
    const vector3 up = object().transform.up(), flatOffset = projectOnPlane(objective->position() - base.position(), up);
    const rotation headRotation = headTransform.rotation(), aimRotation = aim.rotation();
    const float lerpFactor = currentRotationSpeed() * frameTime();
    if (!(flatOffset == vector3())) base.setRotation(slerp(base.rotation(), rotation::looking(flatOffset, up), lerpFactor));
    headTransform.setRotation(slerp(headRotation, rotation::looking(objective->position() - headTransform.position(), up), lerpFactor));
    aim.setRotation(aimRotation);
}

/// Slow motion overrides the other speeds.
float AITurret::currentRotationSpeed() const {
    return speedMultiplier != 1 ? speedMultiplier : controlOverriden ? overrideRotationSpeed : rotationSpeed;
}

// A player's control

void AITurret::overrideTurretControlState(bool state) {
    const transform& ownTransform = object().transform;
    const vector3 angles = toEuler(inverse(ownTransform.rotation()) * rayCastPosition->transform.rotation());
    currentLookAngle = state ? vector2{angles.y, deltaAngle(0, angles.x)} : vector2();
    shootingWeapons = false;
    controlOverriden = targetManager->paused = state;
    headRoutine.stop();
    weaponsActive = false;
    deactivateWeapon();  // the player deploys them himself
    if (!state) resetHead();
}

void AITurret::updateManual() {
    transform& aim = rayCastPosition->transform;
    if (shootingWeapons) {
        rayHit hit;
        currentEnemyToShoot = castLineOfFire({aim.position(), aim.forward()}, &object(), hit, endless, layer) ? hit.object : nullptr;
        shootWeapon(currentEnemyToShoot, overridePositionToLook, false);
    }
    const vector2 lookDelta =
            lookDeltaFor(overrideInput ? overrideInput->getCustomMovementAxis() : vector2(), {}, inputFrameTime()) * inputRotationSpeed;
    currentLookAngle = {currentLookAngle.x + lookDelta.x, clamp(currentLookAngle.y - lookDelta.y, rangeAngleX.x, rangeAngleX.y)};
    aim.setRotation(slerp(aim.rotation(), object().transform.rotation() * rotation::fromEuler(currentLookAngle.y, currentLookAngle.x, 0),
            inputFrameTime() * raycastPositionRotationSpeed));
    lootAtTurretTarget(overridePositionToLook);
}

void AITurret::inputSetWeaponsState() {
    enableOrDisableWeapons(!weaponsActive);
    if (weaponsActive) lastTimeWeaponsActivated.setToNow();
    else shootingWeapons = false;
}

void AITurret::inputSetNextOrPreviousWeapon(bool state) {
    cycleWeapon(state ? 1 : -1);
    if (!std::exchange(weaponsActive, true)) lastTimeWeaponsActivated.setToNow();
}

void AITurret::inputSetShootState(bool state) { shootingWeapons = state && weaponsActive && lastTimeWeaponsActivated.hasElapsed(0.6); }

// Carried, dropped, shot

/// A power that carries it sets its tag to "Untagged" meanwhile.
void AITurret::updateCarriedState() {
    if (!mainRigidbody) return;
    if (!object().hasTag("Untagged")) {
        if (!std::exchange(isCarried, false) && !mainRigidbody->freezeRotation) return;
        mainRigidbody->setFreezeRotation(false);
        kinematicActive = true;
    } else if (!mainRigidbody->isKinematic) {
        if (!std::exchange(isCarried, true)) {
            kinematicActive = false;
            landingRoutine.stop();
        }
        if (mainRigidbody->freezeRotation) return;
        mainRigidbody->setFreezeRotation(true);
        uprightRoutine = rotateElement(&object());
    }
}

void AITurret::tryLanding() {
    rayHit hit;
    if (!mainRigidbody || mainRigidbody->isKinematic || object().get<artificialObjectGravity>()) return;
    if (castLineOfFire({object().transform.position(), vector3::down}, &object(), hit, 1.2f, layerForGravity))
        landingRoutine = rotateToSurface(hit.point, hit.normal);
}

routine AITurret::rotateElement(ref<sceneObject> element) {
    const rotation from = element->transform.localRotation();
    for (float t = 0; t < 1;) {
        t += frameTime() * 3 * speedMultiplier;
        element->transform.setLocalRotation(slerp(from, {}, t));
        co_await nextFrame();
    }
}

routine AITurret::rotateToSurface(vector3 point, vector3 normal) {
    kinematicActive = false;
    uprightRoutine.stop();
    mainRigidbody->setUseGravity(true);
    mainRigidbody->setKinematic(true);
    transform& ownTransform = object().transform;
    const rotation from = ownTransform.rotation(), to = rotation::looking(cross(ownTransform.right(), normal), normal);
    easedMove easing = easedMove::atSpeed(1, 3);
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        ownTransform.setPose(lerp(ownTransform.position(), point + normal * 0.5f, easing.nextLerpFactor()), slerp(from, to, t));
        co_await nextFrame();
    }
}

void AITurret::setDeathState() {
    if (std::exchange(dead, true)) return;
    if (controlOverriden && overrideInput) overrideInput->stopOverride();
    headRoutine.stop();
    uprightRoutine.stop();
    landingRoutine.stop();
    if (audioSource) audioSource->loop = false;
    setBeamActive(false);
    if (const auto damageNumbers = object().get<damageInScreen>(); damageNumbers && damageNumbers->numbersParent)
        damageNumbers->numbersParent->object().setActive(false);
    for (const auto& c : object().allBelow<collider>())
        if (!c->object().get<renderer>()) c->setEnabled(false);
    if (transparent) transparentShader = transparent;
    flyApart(object().transform.position() + object().transform.up(), 500, 50, forceMode::force);
}

void AITurret::switchedOff() {
    if (controlOverriden) overrideTurretControlState(false);
    if (world().isClearing()) return;
    deactivateWeapon();
    shells.removeAll();
}
