#include "weapons/projectiles/slowDownTarget.h"
#include "abilities/effects/slowObject.h"
#include "abilities/effects/slowObjectsColor.h"
#include "damage/applyDamage.h"

bool slowDownTarget::contact(ref<collider> col) {
    if (!arriveAt(col)) return isFlying();
    const auto character = applyDamage::getCharacter(objectToDamage);
    const ref<sceneObject> affected = character ? character : objectToDamage;
    if (const auto slow = affected->get<slowObject>()) {
        const auto told = slow->getObjectToCallFunction();
        (told ? told : affected)->getOrAdd<::slowObjectsColor>()->startSlowObject(useSlowObjectColor, slowObjectsColor, slowValue, slowDownDuration, slow);
    }
    disableBullet(currentProjectileInfo.impactDisableTimer);
    return false;
}
