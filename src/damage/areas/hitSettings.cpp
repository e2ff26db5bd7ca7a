#include "damage/areas/hitSettings.h"

hitInfo hitSettings::withHitSettings(hitInfo hit) const {
    hit.ignoreShield = ignoreShield;
    hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
    hit.damageReactionID = damageReactionID;
    hit.damageTypeID = damageTypeID;
    return hit;
}

hitInfo makeWholeBodyHit(const hitSettings& settings, const ref<sceneObject>& attacker, const ref<sceneObject>& target,
        float damageAmount) {
    const transform& targetTransform = target->transform;
    return settings.withHitSettings({.damageAmount = damageAmount,
            .fromDirection = {},
            .damagePosition = targetTransform.position() + targetTransform.up(),
            .attacker = attacker,
            .projectile = attacker,
            .damageConstant = true});
}
