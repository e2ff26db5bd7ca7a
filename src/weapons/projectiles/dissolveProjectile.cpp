#include "weapons/projectiles/dissolveProjectile.h"
#include "damage/applyDamage.h"
#include "damage/breaking/dissolveObject.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void dissolveProjectile::checkObjectDetected(ref<collider> col) {
    if (!tryBeginHitAndSpend(col)) return;
    if (layer.has(objectToDamage->layer())) {
        const auto owner = applyDamage::getCharacterOrVehicle(objectToDamage);
        objectToDissolve = owner ? owner : objectToDamage->get<rigidBody>() ? objectToDamage : nullptr;
        if (objectToDissolve) {
            const auto dissolving = currentDissolveObject = objectToDissolve->getOrAdd<::dissolveObject>();
            if (dissolving->objectToDissolveFound) return destroyProjectile();  // somebody was faster
            dissolving->shaderToApply = shaderToApply, dissolving->dissolveTexture = dissolveTexture;
            dissolving->dissolveColor = dissolveColor, dissolving->dissolveColorAlpha = dissolveColorAlpha;
            dissolving->timeToDestroyObject = timeToDestroyObject, dissolving->dissolveSpeed = dissolveSpeed;
            dissolving->activateDissolve(objectToDissolve);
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
    if (!currentDissolveObject || !currentDissolveObject->objectToDissolveFound) return destroyProjectile();  // it may have been saved
    currentFadeValue = currentDissolveObject->currentFadeValue;
    if (currentFadeValue >= 1 || currentFadeValue > timeToDestroyObject) destroyProjectile();
}

void dissolveProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    objectToDissolveFound = false;
    currentDissolveObject = nullptr;
    objectToDissolve = nullptr;
}
