#include "damage/areas/hitSettings.h"

hitInfo touchDamage::configuredHit(hitInfo hit) const {
    hit.ignoreShield = ignoreShield;
    hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
    hit.damageReactionID = damageReactionID;
    hit.damageTypeID = damageTypeID;
    return hit;
}

hitInfo makeTouchHit(const touchDamage& settings, const ref<sceneObject>& attacker, const ref<sceneObject>& target, float damageAmount) {
    const transform& targetTransform = target->transform;
    return settings.configuredHit({.damageAmount = damageAmount,
            .fromDirection = {},
            .damagePosition = targetTransform.position() + targetTransform.up(),
            .attacker = attacker,
            .projectile = attacker,
            .damageConstant = true});
}
