#include "damage/areas/applyHealOnArea.h"
#include "damage/applyDamage.h"

void applyHealOnArea::applyEffect(ref<sceneObject> objectToAffect) {
    if (applyValueAtOnce) valueToAdd = applyDamage::getMaxHealthAmount(objectToAffect);
    if (applyDamage::checkIfMaxHealth(objectToAffect)) removeDetectedObject(objectToAffect);
    else applyDamage::setHeal(valueToAdd, objectToAffect);
}
