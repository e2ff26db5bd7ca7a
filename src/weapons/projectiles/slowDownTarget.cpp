#include "weapons/projectiles/slowDownTarget.h"
#include "abilities/effects/characterPropertiesSystem.h"
#include "abilities/effects/slowObject.h"
#include "abilities/effects/slowObjectsColor.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

bool slowDownTarget::hitOrFlyPast(ref<collider> col) {
    if (!tryHitAndSpend(col)) return isFlying();
    const auto character = applyDamage::getCharacter(objectToDamage);
    const ref<sceneObject> affected = character ? character : objectToDamage;
    auto slow = affected->get<slowObject>();
    const auto characterProperties = slow ? nullptr : partOf(affected, &playerComponentsManager::mainCharacterPropertiesSystem);
    const auto stateInfo =
            characterProperties ? characterProperties->getCharacterStateAffectedInfoByName(characterStateAffectedName) : nullptr;
    if (stateInfo) slow = sceneObject::refAs<slowObject>(&*stateInfo);
    if (slow) {
        const auto receiver = slow->getObjectToCallFunction();
        (receiver ? receiver : affected)
                ->getOrAdd<::slowObjectsColor>()
                ->startSlowObject(useSlowObjectColor, slowObjectsColor, slowValue, slowDownDuration, slow);
    }
    disableBullet(currentProjectileInfo.impactDisableTimer);
    return false;
}
