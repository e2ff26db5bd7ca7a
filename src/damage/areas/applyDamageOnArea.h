#pragma once
#include "damage/areas/applyEffectOnArea.h"
#include "damage/areas/touchDamage.h"

/// Fire, poison, a saw blade: hurts who is inside, and with `applyValueAtOnce` kills.
class applyDamageOnArea : public applyEffectOnArea, public touchDamage {
public:
    bool damageObjectOverTimeOnExit = false;   onlyWith(applyEffectOnExit)  ///< Who leaves goes on burning.
    float damageOverTimeOnExitAmount = 0;      onlyWith(damageObjectOverTimeOnExit)
    float damageOverTimeOnExitDuration = 0;    onlyWith(damageObjectOverTimeOnExit)  ///< Seconds, like the rate.
    float damageOverTimeOnExitRate = 0;        onlyWith(damageObjectOverTimeOnExit)
    bool damageOverTimeOnExitUntilDeath = false;   onlyWith(damageObjectOverTimeOnExit)
    ref<sceneObject> attackerSceneObject;      ///< Who has done it; none: the area.

    void applyEffect(ref<sceneObject> objectToAffect) override;
    void checkApplyEffectOnExit(ref<sceneObject> objectToAffect) override;

protected:
    bool canAffect(const ref<sceneObject>& target) const override;    ///< Not the dead, whose limbs come in one after the other.
};
