#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "damage/shieldSystem.h"
#include "platform/physics/collision.h"

void characterDamageReceiver::setCharacter(ref<sceneObject> characterSceneObject, ref<health> newHealthManager) {
    character = characterSceneObject;
    healthManager = newHealthManager;
    ragdollCanReceiveDamageOnImpact = healthManager && healthManager->canRagdollReceiveDamageOnImpact();
    characterAssigned = true;
}

void characterDamageReceiver::collisionEntered(const collision& c) {
    if (characterAssigned && ragdollCanReceiveDamageOnImpact && healthManager && !healthManager->dead) healthManager->setImpactReceivedInfo(c.relativeVelocity, c.other);
}

void characterDamageReceiver::setDamageWithHealthManagement(const hitInfo& hit) {
    if (!healthManager) return;
    hitInfo scaled = hit;
    scaled.damageAmount *= damageMultiplier;
    scaled.ignoreShield = false;
    healthManager->setDamage(scaled);
}

static ref<shieldSystem> shieldOf(const ref<health>& h) { return h && h->useShield ? h->getShieldSystem() : nullptr; }
float characterDamageReceiver::getShieldAmountToLimit() const {
    const auto shield = shieldOf(healthManager);
    return shield ? shield->getShieldAmountToLimit() : -1;
}
void characterDamageReceiver::addAuxShieldAmount(float amount) { if (const auto shield = shieldOf(healthManager)) shield->addAuxShieldAmount(amount); }

// All else is its health's affair

void characterDamageReceiver::setHeal(float amount) { if (healthManager) healthManager->getHealth(amount); }
void characterDamageReceiver::setShield(float amount) { if (healthManager) healthManager->setShield(amount); }
void characterDamageReceiver::addAuxHealthAmount(float amount) { if (healthManager) healthManager->addAuxHealthAmount(amount); }
void characterDamageReceiver::killCharacter(const hitInfo& hit) { if (healthManager) healthManager->killCharacter(hit); }
void characterDamageReceiver::setDamageTargetOverTimeState(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) { if (healthManager) healthManager->setDamageTargetOverTimeState(damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID); }
void characterDamageReceiver::removeDamagetTargetOverTimeState() { if (healthManager) healthManager->stopDamageOverTime(); }
void characterDamageReceiver::sedateCharacter(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage, float sedateDuration) { if (healthManager) healthManager->sedateCharacter(position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage, sedateDuration); }
float characterDamageReceiver::getCurrentHealthAmount() const { return healthManager ? healthManager->getCurrentHealthAmount() : 0; }
float characterDamageReceiver::getMaxHealthAmount() const { return healthManager ? healthManager->getMaxHealthAmount() : 0; }
float characterDamageReceiver::getAuxHealthAmount() const { return healthManager ? healthManager->getAuxHealthAmount() : 0; }
float characterDamageReceiver::getHealthAmountToLimit() const { return healthManager ? healthManager->getHealthAmountToLimit() : 0; }
int characterDamageReceiver::getDecalImpactIndex() const { return healthManager ? healthManager->getDecalImpactIndex() : -1; }
bool characterDamageReceiver::isCharacterDead() const { return healthManager && healthManager->dead; }
bool characterDamageReceiver::characterIsOnRagdollState() const { return healthManager && healthManager->characterIsOnRagdollState(); }
ref<transform> characterDamageReceiver::getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const { return healthManager ? healthManager->getTransformToAttachWeaponsByClosestPosition(positionToCheck) : nullptr; }

bool characterDamageReceiver::checkIfDeadWithHealthManagement() { return isCharacterDead(); }
bool characterDamageReceiver::checkIfMaxHealthWithHealthManagement() { return healthManager && healthManager->checkIfMaxHealth(); }
void characterDamageReceiver::setDamageTargetOverTimeStateWithHealthManagement(float damageOverTimeDelay, float damageOverTimeDuration, float damageOverTimeAmount, float damageOverTimeRate, bool damageOverTimeToDeath, int damageTypeID) { setDamageTargetOverTimeState(damageOverTimeDelay, damageOverTimeDuration, damageOverTimeAmount, damageOverTimeRate, damageOverTimeToDeath, damageTypeID); }
void characterDamageReceiver::removeDamagetTargetOverTimeStateWithHealthManagement() { removeDamagetTargetOverTimeState(); }
void characterDamageReceiver::sedateCharacterithHealthManagement(vector3 position, float sedateDelay, bool useWeakSpotToReduceDelay, bool sedateUntilReceiveDamage, float sedateDuration) { sedateCharacter(position, sedateDelay, useWeakSpotToReduceDelay, sedateUntilReceiveDamage, sedateDuration); }
void characterDamageReceiver::setHealWithHealthManagement(float healAmount) { setHeal(healAmount); }
void characterDamageReceiver::setShieldWithHealthManagement(float shieldAmount) { setShield(shieldAmount); }
float characterDamageReceiver::getCurrentHealthAmountWithHealthManagement() { return getCurrentHealthAmount(); }
float characterDamageReceiver::getMaxHealthAmountWithHealthManagement() { return getMaxHealthAmount(); }
float characterDamageReceiver::getAuxHealthAmountWithHealthManagement() { return getAuxHealthAmount(); }
void characterDamageReceiver::addAuxHealthAmountWithHealthManagement(float amount) { addAuxHealthAmount(amount); }
float characterDamageReceiver::getHealthAmountToPickWithHealthManagement(float amount) { return healthManager ? healthManager->getHealthAmountToPick(amount) : 0; }
void characterDamageReceiver::killCharacterWithHealthManagement(const hitInfo& hit) { killCharacter(hit); }
void characterDamageReceiver::killCharacterWithHealthManagement() { if (healthManager) healthManager->killByButton(); }
ref<transform> characterDamageReceiver::getPlaceToShootWithHealthManagement() { return healthManager ? healthManager->getPlaceToShoot() : nullptr; }
ref<sceneObject> characterDamageReceiver::getPlaceToShootSceneObjectWithHealthManagement() { return healthManager ? healthManager->getPlaceToShootSceneObjectWithHealthManagement() : nullptr; }
const std::vector<std::shared_ptr<weakSpot>>* characterDamageReceiver::getCharacterWeakSpotListWithHealthManagement() { return healthManager ? healthManager->getCharacterWeakSpotListWithHealthManagement() : nullptr; }
bool characterDamageReceiver::isCharacterInRagdollState() { return characterIsOnRagdollState(); }
ref<transform> characterDamageReceiver::getCharacterRootMotionTransform() { return healthManager ? healthManager->getCharacterRootMotionTransform() : nullptr; }
bool characterDamageReceiver::checkIfWeakSpotListContainsTransformWithHealthManagement(ref<transform> transformToCheck) { return healthManager && healthManager->checkIfWeakSpotListContainsTransform(transformToCheck); }
int characterDamageReceiver::getDecalImpactIndexWithHealthManagement() { return getDecalImpactIndex(); }
