#include "weapons/projectiles/slowDownTarget.h"
#include "abilities/effects/characterPropertiesSystem.h"
#include "abilities/effects/slowObject.h"
#include "abilities/effects/slowObjectsColor.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"

bool slowDownTarget::flyPastOrHit(ref<collider> col) {
    if (!tryBeginHitAndSpend(col)) return isFlying();
    const auto character = applyDamage::getCharacter(objectToDamage);
    const ref<sceneObject> affected = character ? character : objectToDamage;
    auto slowable = affected->get<slowObject>();
    const auto characterProperties = slowable ? nullptr : partOf(affected, &playerComponentsManager::mainCharacterPropertiesSystem);
    const auto stateInfo =
            characterProperties ? characterProperties->getCharacterStateAffectedInfoByName(characterStateAffectedName) : nullptr;
    if (stateInfo) slowable = sceneObject::refAs<slowObject>(&*stateInfo);
    if (slowable) {
        const auto receiver = slowable->getObjectToCallFunction();
        (receiver ? receiver : affected)
                ->getOrAdd<::slowObjectsColor>()
                ->startSlowObject(useSlowObjectColor, slowObjectsColor, slowValue, slowDownDuration, slowable);
    }
    disableBullet(currentProjectileInfo.impactDisableTimer);
    return false;
}
