#include "weapons/thrown/launchedObjects.h"
#include "blocks/getFrom.h"
#include "blocks/hitInfo.h"
#include "core/MVX_Utils.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"

void launchedObjects::setCurrentPlayerAndCollider(ref<sceneObject> player, ref<collider> playerCollider) {
    setThrowerIgnored(false);  // somebody may have caught it and throws it back
    currentPlayer = player;
    currentPlayerCollider = playerCollider;
    setThrowerIgnored(true);
}

void launchedObjects::setThrowerIgnored(bool state) {
    if (currentPlayerCollider)
        for (const auto& part : object().allBelow<collider>(true)) part->ignore(currentPlayerCollider, state && !part->isTrigger);
}

void launchedObjects::frame() {
    if (checkCollisionsEnabled && timer > 0 && (timer -= frameTime()) <= 0) activateCollision();
}

void launchedObjects::collisionEntered(const collision& c) {
    if (!checkCollisionsEnabled) return;
    if (!applyDamage::objectCanBeDamaged(c.otherObject)) {
        timer = 1;
        return;
    }
    if (searchPlayerAsDamageAttacker && !currentPlayer) currentPlayer = MVX_Utils::findMainPlayerOnScene();
    const float speed = length(c.ownVelocity),
                amount = useCustomDamageAmount ? customDamageAmount
            : speed > 0                        ? speed
                                               : length(c.relativeVelocity);
    const auto hitObject = c.otherObject;
    activateCollision();
    if (amount > 0) damageAndPush(c, amount);
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(hitObject), remoteEventNameList);
}

/// What leaned against somebody when it was thrown into him has met him already.
void launchedObjects::collisionStayed(const collision& c) {
    if (applyDamage::objectCanBeDamaged(c.otherObject) && !c.contacts.empty() && dot(c.ownVelocity, c.contacts.front().normal) < -1)
        collisionEntered(c);
}

void launchedObjects::damageAndPush(const collision& c, float amount) {
    const vector3 here = object().transform.position();
    const auto vehicleBody = applyDamage::isVehicle(c.otherObject) ? applyDamage::applyForce(c.otherObject) : nullptr;
    if (vehicleBody && !c.contacts.empty())
        vehicleBody->addForce(normalized(c.contacts.front().point - here) * amount, forceMode::velocityChange);
    applyDamage::checkHealth(c.otherObject,
            withHitSettings({.damageAmount = amount,
                    .fromDirection = -object().transform.forward(),
                    .damagePosition = here,
                    .attacker = currentPlayer,
                    .projectile = &object(),
                    .searchClosestWeakSpot = true}));
}

void launchedObjects::activateCollision() {
    timer = 0;
    setThrowerIgnored(false);
    if (!removeComponentOnCollisionEnabled) return;
    checkCollisionsEnabled = false;
    world().destroy(this);
}
