#include "weapons/projectiles/nanoBlade.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void nanoBlade::checkObjectDetected(ref<collider> col) {
    const vector3 velocity = mainRigidbody ? mainRigidbody->velocity() : vector3();
    if (!tryBeginHitAndSpend(col)) return;
    const auto character = applyDamage::getCharacter(objectToDamage);
    character && character->get<ragdollActivator>() && applyDamage::checkIfDead(objectToDamage) ? resumeFlight(velocity) : attachToTarget();
    applyHit();
}
