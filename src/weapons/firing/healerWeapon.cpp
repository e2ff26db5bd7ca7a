#include "weapons/firing/healerWeapon.h"
#include "blocks/aimRay.h"
#include "damage/applyDamage.h"
#include "weapons/firing/shot.h"

void healerWeapon::downButtonAction() {
    searchinTargets = true;
    if (weaponManager) cancelCountAtStart = weaponManager->getCancelCount();
}

void healerWeapon::upButtonAction() {
    dropTarget();
    searchinTargets = false;
}

void healerWeapon::dropTarget() { changeTriggerState(false, {}, 0); }

void healerWeapon::changeTriggerState(bool inside, ref<sceneObject> target, float time) {
    currentHealthElement = target;
    targetFound = inside;
    resetTimers(time);
}

void healerWeapon::checkTarget(ref<sceneObject> target) {
    if (!(useWithVehicles && applyDamage::isVehicle(target)) && !(useWithCharacters && applyDamage::isCharacter(target))) return;
    currentHealthElement = target;
    targetFound = true;
    resetTimers(gameTime().time);
}

void healerWeapon::frame() {
    if (!weaponManager) return;
    if (searchinTargets && cancelCountAtStart != weaponManager->getCancelCount()) upButtonAction();
    if (searchinTargets) updateTarget();
    if (targetFound && isTargetLost(currentHealthElement)) dropTarget();  // a corpse would give rounds for ever
    if (targetFound) healModeActive ? supply() : drain();
}

void healerWeapon::updateTarget() {
    const auto eye = weaponManager->getMainCameraTransform();
    rayHit hit;
    if (!eye
            || !castLineOfFire(aimRay(*eye, object().transform.position()), weaponManager->playerControllerSceneObject, hit, endless,
                    layer))
        targetFound = false;
    else if (!targetFound) checkTarget(hit.object);
    else if (hit.object != currentHealthElement) dropTarget();
}

void healerWeapon::supply() {
    const auto& target = currentHealthElement;
    int suppliedKinds = 0, neededKinds = 0;
    const auto count = [&](bool gives, bool (*isFull)(ref<sceneObject>)) {
        suppliedKinds += gives;
        neededKinds += gives && !isFull(target);
    };
    count(canHeal, applyDamage::checkIfMaxHealth);
    count(canRefillFuel, applyDamage::checkIfMaxFuel);
    count(canRefillEnergy, applyDamage::checkIfMaxEnergy);
    if ((suppliedKinds && !neededKinds) || !weaponManager->remainAmmoInClip()) return dropTarget();
    if (isDue(canHeal, lastTime.health, healRate))
        givePortion(lastTime.health, healRate, healtAmount, canGatherHealth, applyDamage::checkIfMaxHealth, applyDamage::setHeal);
    if (isDue(canRefillFuel, lastTime.fuel, fuelRate))
        givePortion(lastTime.fuel, fuelRate, fuelAmount, canGatherFuel, applyDamage::checkIfMaxFuel, applyDamage::setFuel);
    if (isDue(canRefillEnergy, lastTime.energy, energyRate))
        givePortion(lastTime.energy, energyRate, energyAmount, canGatherEnergy, applyDamage::checkIfMaxEnergy, applyDamage::setEnergy);
}

void healerWeapon::drain() {
    if (isDue(canDamage, lastTime.health, damageRate)) damage();
    if (isDue(canRefillFuel, lastTime.fuel, fuelRate))
        takePortion(lastTime.fuel, fuelRate, fuelAmount, canGatherFuel, applyDamage::getCurrentFuelAmount, applyDamage::removeFuel);
    if (isDue(canRefillEnergy, lastTime.energy, energyRate))
        takePortion(lastTime.energy, energyRate, energyAmount, canGatherEnergy, applyDamage::getCurrentEnergyAmount,
                applyDamage::removeEnergy);
}

void healerWeapon::givePortion(double& lastPortionTime, float interval, float amount, bool costsRounds, bool (*isFull)(ref<sceneObject>),
        void (*add)(float, ref<sceneObject>)) {
    if (isFull(currentHealthElement) || !weaponManager->remainAmmoInClip()) return;
    lastPortionTime = lastDueTime(lastPortionTime, interval);
    add(amount, currentHealthElement);
    if (costsRounds) weaponManager->useAmmo(roundToInt(amount));
}

void healerWeapon::takePortion(double& lastPortionTime, float interval, float amount, bool bringsRounds,
        float (*amountLeft)(ref<sceneObject>), void (*remove)(float, ref<sceneObject>)) {
    if (amountLeft(currentHealthElement) <= 0) return dropTarget();
    lastPortionTime = lastDueTime(lastPortionTime, interval);
    remove(amount, currentHealthElement);
    if (bringsRounds) weaponManager->getAndUpdateAmmo(roundToInt(amount));
}

void healerWeapon::damage() {
    lastTime.health = lastDueTime(lastTime.health, damageRate);
    hitInfo hit = makeWholeBodyHit(*this, &object(), currentHealthElement, damageAmount);
    hit.searchClosestWeakSpot = true;
    applyDamage::checkHealth(currentHealthElement, hit);
    if (canGatherHealth) weaponManager->getAndUpdateAmmo(roundToInt(damageAmount));
    if (!currentHealthElement || applyDamage::checkIfDead(currentHealthElement)) dropTarget();
}
