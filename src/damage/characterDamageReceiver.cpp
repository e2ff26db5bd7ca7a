/*
 * Forwards what reaches one collider to the character's health. Without a health, damage is
 * dropped and the queries return neutral values. Damage is scaled on the way, collisions go on as
 * impacts if the character's ragdoll takes them, and shield calls reach a shield only while the
 * health uses one.
 */
#include "damage/characterDamageReceiver.h"
#include "damage/health.h"
#include "damage/shieldSystem.h"
#include "platform/physics/collision.h"

void characterDamageReceiver::setCharacter(ref<sceneObject> characterSceneObject, ref<health> newHealthManager) {
    character = characterSceneObject;
    healthManager = newHealthManager;
    // Read once here: a later change of that setting goes unseen until this runs again.
    ragdollCanReceiveDamageOnImpact = healthManager && healthManager->canRagdollReceiveDamageOnImpact();
    characterAssigned = true;
}

void characterDamageReceiver::collisionEntered(const collision& c) {
    if (characterAssigned && ragdollCanReceiveDamageOnImpact && healthManager && !healthManager->dead)
        healthManager->setImpactReceivedInfo(c.relativeVelocity, c.other);
}

void characterDamageReceiver::setDamageWithHealthManagement(const hitInfo& hit) {
    if (!healthManager) return;
    // The hit that came in must stay as it is, so a copy is scaled: 10 with a multiplier of 2
    // arrives as 20.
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

void characterDamageReceiver::addAuxShieldAmount(float amount) {
    if (const auto shield = shieldOf(healthManager)) shield->addAuxShieldAmount(amount);
}

ref<healthManagement> characterDamageReceiver::partOwner() { return healthManager; }

float characterDamageReceiver::getHealthAmountToLimit() const { return healthManager ? healthManager->getHealthAmountToLimit() : 0; }

ref<transform> characterDamageReceiver::getTransformToAttachWeaponsByClosestPosition(vector3 positionToCheck) const {
    return healthManager ? healthManager->getTransformToAttachWeaponsByClosestPosition(positionToCheck) : nullptr;
}
