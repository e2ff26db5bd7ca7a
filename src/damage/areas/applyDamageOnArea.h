#pragma once
#include "damage/areas/applyEffectOnArea.h"
#include "damage/areas/hitSettings.h"

/// Fire, poison, a saw blade: hurts who is inside, and with `applyValueAtOnce` kills.
class applyDamageOnArea : public applyEffectOnArea, public hitSettings {
public:
    onlyWith(applyEffectOnExit) bool damageObjectOverTimeOnExit = false;  ///< Who leaves goes on burning.
    onlyWith(damageObjectOverTimeOnExit) float damageOverTimeOnExitAmount = 0;
    onlyWith(damageObjectOverTimeOnExit) float damageOverTimeOnExitDuration = 0;  ///< Seconds, like the rate.
    onlyWith(damageObjectOverTimeOnExit) float damageOverTimeOnExitRate = 0;
    onlyWith(damageObjectOverTimeOnExit) bool damageOverTimeOnExitUntilDeath = false;
    ref<sceneObject> attackerSceneObject;  ///< Who has done it; none: the area.

    void applyEffect(ref<sceneObject> objectToAffect) override;
    void checkApplyEffectOnExit(ref<sceneObject> objectToAffect) override;

protected:
    bool canAffect(const ref<sceneObject>& target) const override;  ///< Not the dead, whose limbs come in one after the other.
};
