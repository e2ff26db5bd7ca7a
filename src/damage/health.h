#pragma once
#include "platform/scene/component.h"

/// The health of a character or a thing.
class health : public component {
public:
    float healthAmount = 100;
    bool useShield = false, dead = false;

    void setDamage(float damageAmount, vector3 fromDirection, vector3 damagePosition, ref<sceneObject> attacker, ref<sceneObject> projectile,
                   bool damageConstant, bool searchClosestWeakSpot, bool ignoreShield, bool ignoreDamageInScreen, bool damageCanBeBlocked,
                   bool canActivateReactionSystemTemporally, int damageReactionID, int damageTypeID);
    float getCurrentShieldAmount();
    void changePlaceToShootPosition(bool state);
    void checkIfEnabledStateCanChange(bool state);
};
