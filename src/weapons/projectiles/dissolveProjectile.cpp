#include "weapons/projectiles/dissolveProjectile.h"
#include "damage/applyDamage.h"
#include "damage/breaking/dissolveObject.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void dissolveProjectile::checkObjectDetected(ref<collider> col) {
    if (!registerFinalHit(col)) return;
    if (layer.has(objectToDamage->layer())) {
        const auto owner = applyDamage::getCharacterOrVehicle(objectToDamage);
        objectToDissolve = owner ? owner : objectToDamage->get<rigidBody>() ? objectToDamage : nullptr;
        if (objectToDissolve && objectToDissolve->get<::dissolveObject>()) return destroyProjectile();  // somebody was faster
        if (objectToDissolve) {
            const auto burning = currentDissolveObject = objectToDissolve->add<::dissolveObject>();
            burning->shaderToApply = shaderToApply, burning->dissolveTexture = dissolveTexture;
            burning->dissolveColor = dissolveColor, burning->dissolveColorAlpha = dissolveColorAlpha;
            burning->timeToDestroyObject = timeToDestroyObject, burning->dissolveSpeed = dissolveSpeed;
            burning->activateDissolve(objectToDissolve);
            objectToDissolveFound = true;
        }
    }
    object().transform.setParent(&objectToDamage->transform);
    checkProjectilesParent();
}

void dissolveProjectile::dissolveObject(ref<sceneObject> target) {
    if (target) checkObjectDetected(target->getBelow<collider>());
}

void dissolveProjectile::frame() {
    projectileSystem::frame();
    if (!objectToDissolveFound) return;
    if (currentDissolveObject) currentFadeValue = currentDissolveObject->currentFadeValue;
    if (!currentDissolveObject || currentFadeValue >= 1 || currentFadeValue > timeToDestroyObject) destroyProjectile();
}

void dissolveProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    objectToDissolveFound = false;
    currentDissolveObject = nullptr;
    objectToDissolve = nullptr;
}
