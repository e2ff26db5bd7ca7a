#include "damage/areas/touchDamage.h"
#include "platform/scene/sceneObject.h"

hitInfo touchOf(const touchDamage& how, const ref<sceneObject>& by, const ref<sceneObject>& whom, float damageAmount) {
    hitInfo hit;
    hit.damageAmount = damageAmount;
    hit.fromDirection = {};
    hit.damagePosition = whom->transform.position() + whom->transform.up();
    hit.attacker = hit.projectile = by;
    hit.damageConstant = true;
    hit.ignoreShield = how.ignoreShield;
    hit.canActivateReactionSystemTemporally = how.canActivateReactionSystemTemporally;
    hit.damageReactionID = how.damageReactionID;
    hit.damageTypeID = how.damageTypeID;
    return hit;
}
