#include "damage/areas/touchDamage.h"

hitInfo touchDamage::hurting(hitInfo hit) const {
    hit.ignoreShield = ignoreShield;
    hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
    hit.damageReactionID = damageReactionID;
    hit.damageTypeID = damageTypeID;
    return hit;
}
hitInfo touchOf(const touchDamage& how, const ref<sceneObject>& by, const ref<sceneObject>& whom, float damageAmount) {
    const transform& place = whom->transform;
    return how.hurting({.damageAmount = damageAmount, .fromDirection = {}, .damagePosition = place.position() + place.up(), .attacker = by, .projectile = by, .damageConstant = true});
}
