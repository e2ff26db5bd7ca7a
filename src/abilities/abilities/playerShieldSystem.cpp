#include "abilities/abilities/playerShieldSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/armorSurfaceSystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/screenParts.h"
#include "devices/lasers/laserPlayer.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

bool playerShieldSystem::isShieldShown() const { return shield && shield->isActive(); }

// Up and down

void playerShieldSystem::useAbilityPressDown() {
    if (shieldActive && armorSurfaceManager && armorSurfaceManager->thereAreProjectilesStored()) returnEnemyProjectiles();
    else {
        setActiveShieldState(!shieldActive);
        checkUseEventOnUseAbility();
    }
    abilityCurrentlyActiveFromPressDown = shieldActive;  // throwing back is no toggle
}

void playerShieldSystem::setShieldState(bool state) {
    const bool canRaise = shieldEnabled && mainPlayerAbilitiesSystem && mainPlayerAbilitiesSystem->canMoveNow();
    if (state == shieldActive || laserActive || (state && !canRaise)) return;
    shieldActive = abilityCurrentlyActiveFromPressDown = state;
    if (state) alignShieldToView();
    setActiveIfPresent(shield, state);
    if (!state && armorSurfaceManager) armorSurfaceManager->removeProjectilesStored();
}

void playerShieldSystem::deactivateAbility() {
    if (laserActive) deactivateLaserForceField();
    setShieldState(false);
}

void playerShieldSystem::disableAbility() {
    deactivateAbility();
    shieldEnabled = false;
}

// Each step

/// Looking up it leans with the view, looking down it stays upright.
void playerShieldSystem::alignShieldToView() {
    if (!shield || !pivotCameraTransform || !playerCameraTransform) return;
    shield->transform.setRotation(pivotCameraTransform->localRotation().x < 0 ? pivotCameraTransform->rotation()
                                                                              : playerCameraTransform->rotation());
}

void playerShieldSystem::updateAbilityState() {
    if (laserActive && !(currentLaser && currentLaser->isActiveInScene())) deactivateLaserForceField();
    if (isShieldShown() && laserActive) {
        const vector3 direction = currentLaser->transform.position() - shield->transform.position();
        shield->transform.setRotation(slerp(shield->transform.rotation(), rotation::looking(direction, object().transform.up()),
                frameTime() * 10));
    } else if (isShieldShown() && shieldActive) {
        alignShieldToView();
        mainPlayerAbilitiesSystem->checkAbilityUseEnergyInUpdate();
    }
    setActiveIfPresent(playerLaserSceneObject, laserActive && mainOtherPowers && mainOtherPowers->isAimingPower());
}

// Thrown back

void playerShieldSystem::returnEnemyProjectiles() {
    if (!armorSurfaceManager || !mainCameraTransform) return;
    if (!shieldActive || laserActive || !isShieldShown() || wasBusyAtPress()) return;
    const transform& eye = *mainCameraTransform;
    rayHit aimHit;
    const ref<transform> ownTransform = playerCollider ? &playerCollider->object().transform : nullptr;
    const bool isHit = findSolid(eye.position(), eye.forward(), aimHit, endless, layerToDamage, {ownTransform, &shield->transform});
    armorSurfaceManager->throwProjectilesStored(isHit ? aimHit.point : eye.position() + eye.forward() * 1000);
}

// The force field

void playerShieldSystem::setLaser(ref<sceneObject> emitter, laser::laserType type) {
    currentLaser = emitter;
    lasertype = type;
}

/// Each frame that the beam hits; restarts the ability if it was deactivated meanwhile.
void playerShieldSystem::activateLaserForceField(vector3 hitPoint) {
    if (!laserAbilityEnabled || !mainPlayerAbilitiesSystem || mainPlayerAbilitiesSystem->currentAbilityInfo != ref<abilityInfo>(this)
            || !abilityEnabled)
        return;
    if (!std::exchange(isCurrentAbility, true)) activateUpdateAbility();
    if (shieldActive && armorSurfaceManager) armorSurfaceManager->removeProjectilesStored();
    shieldActive = false;
    laserActive = true;
    disableAbilityCurrentActiveFromPressState();
    setActiveIfPresent(shield, true);
    laserPosition = hitPoint;
    if (playerLaserSceneObject && playerLaserSceneObject->isActive() && laserPlayerManager)
        laserPlayerManager->setLaserInfo(lasertype, currentLaser, laserPosition);
}

void playerShieldSystem::deactivateLaserForceField() {
    laserActive = false;
    if (!shieldActive) setActiveIfPresent(shield, false);
    setActiveIfPresent(playerLaserSceneObject, false);
    if (laserPlayerManager) laserPlayerManager->removeLaserInfo();
}

void playerShieldSystem::setLaserRefractionLimit(int value) {
    if (laserPlayerManager) laserPlayerManager->setReflections(value);
}
