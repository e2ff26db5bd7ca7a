#include "damage/areas/applyDamageOnArea.h"
#include "damage/applyDamage.h"

void applyDamageOnArea::applyEffect(ref<sceneObject> objectToAffect) {
    if (applyValueAtOnce) valueToAdd = applyDamage::getCurrentHealthAmount(objectToAffect);
    if (valueToAdd <= 0) return;
    if (!attackerSceneObject) attackerSceneObject = &object();
    hitInfo hit = makeWholeBodyHit(*this, &object(), objectToAffect, valueToAdd);
    hit.attacker = attackerSceneObject;
    hit.ignoreShield = ignoreShield || applyValueAtOnce;
    applyDamage::checkHealth(objectToAffect, hit);
    if (applyValueAtOnce && applyDamage::getCurrentHealthAmount(objectToAffect) < hit.damageAmount)
        applyDamage::killCharacter(objectToAffect, hit);                               // even if he took only part
    if (applyDamage::checkIfDead(objectToAffect)) ignoreUntilReentry(objectToAffect);  // once revived it enters anew
}

bool applyDamageOnArea::canAffect(const ref<sceneObject>& target) const { return !applyDamage::checkIfDead(target); }

void applyDamageOnArea::checkApplyEffectOnExit(ref<sceneObject> objectToAffect) {
    if (!applyEffectOnExit || !damageObjectOverTimeOnExit) return;
    applyDamage::setDamageTargetOverTimeState(objectToAffect, 0, damageOverTimeOnExitDuration, damageOverTimeOnExitAmount,
            damageOverTimeOnExitRate, damageOverTimeOnExitUntilDeath, damageTypeID);
}
