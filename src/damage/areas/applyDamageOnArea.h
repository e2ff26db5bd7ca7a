#pragma once
#include "damage/areas/applyEffectOnArea.h"
#include "damage/areas/touchDamage.h"

/// Fire, poison, a saw blade: hurts who is inside, and with `applyValueAtOnce` kills.
class applyDamageOnArea : public applyEffectOnArea, public touchDamage {
public:
    bool damageObjectOverTimeOnExit = false;   ///< With `applyEffectOnExit`: who leaves goes on burning.
    float damageOverTimeOnExitAmount = 0;      ///< With `damageObjectOverTimeOnExit`.
    float damageOverTimeOnExitDuration = 0;    ///< With `damageObjectOverTimeOnExit`: seconds, like the rate.
    float damageOverTimeOnExitRate = 0;        ///< With `damageObjectOverTimeOnExit`.
    bool damageOverTimeOnExitUntilDeath = false;   ///< With `damageObjectOverTimeOnExit`.
    ref<sceneObject> attackerSceneObject;      ///< Who has done it; none: the area.

    void applyEffect(ref<sceneObject> objectToAffect) override;
    void checkApplyEffectOnExit(ref<sceneObject> objectToAffect) override;

protected:
    bool canAffect(const ref<sceneObject>& who) const override;    ///< Not the dead, whose limbs come in one after the other.
};
