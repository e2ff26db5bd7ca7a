#include "damage/areas/damageCharacterOnCollision.h"
#include "blocks/getFrom.h"
#include "damage/applyDamage.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"

void damageCharacterOnCollision::collisionEntered(const collision& c) {
    if (!damageEnabled || !c.otherObject) return;
    const vector3 currentContact = c.contacts.empty() ? c.otherObject->transform.position() : c.contacts.front().point;
    if (addForceToRigidbodies) shove(c.otherObject);
    if (killCharacterOnCollision) return hurt(c.otherObject, applyDamage::getCurrentHealthAmount(c.otherObject), currentContact);
    if (!pushCharacterOnCollision) return;
    const vector3 away = normalized(currentContact - object().transform.position());
    applyDamage::pushCharacter(c.otherObject, extraForceOnCollision > 0 ? away * extraForceOnCollision : away);
    if (applyDamageWhenPushCharacter) hurt(c.otherObject, length(c.relativeVelocity), currentContact);
}

void damageCharacterOnCollision::shove(const ref<sceneObject>& collisionObject) const {
    if (applyDamage::canApplyForce(collisionObject))
        getFrom<rigidBody>(collisionObject)->addExplosionForce(forceAmountToRigidbodies, collisionObject->transform.position(), 100);
}

void damageCharacterOnCollision::hurt(const ref<sceneObject>& collisionObject, float damageAmount, vector3 position) const {
    if (!collisionObject) return;
    hitInfo hit = makeWholeBodyHit(*this, &object(), collisionObject, damageAmount);
    hit.fromDirection = object().transform.forward();
    hit.damagePosition = position;
    hit.damageConstant = false;
    hit.searchClosestWeakSpot = true;
    applyDamage::checkHealth(collisionObject, hit);
}
