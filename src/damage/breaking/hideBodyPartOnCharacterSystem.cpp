/*
 * Collapses the current bone to zero scale. The overloads that take a bone store it first, so a
 * later call without one acts on it again.
 */
#include "damage/breaking/hideBodyPartOnCharacterSystem.h"
#include "core/MVX_Utils.h"

void hideBodyPartOnCharacterSystem::hideBodyPart() {
    // Slow motion starts even when there is no part to hide.
    if (useTimeBullet) MVX_Utils::activateTimeBulletXSeconds(timeBulletDuration, timeScale);
    hideBodyPartWithoutBulletTimeCheck();
}

void hideBodyPartOnCharacterSystem::hideBodyPart(ref<transform> newBodyPart) {
    currentBodyPartToHide = newBodyPart;
    hideBodyPart();
}

void hideBodyPartOnCharacterSystem::hideBodyPartWithoutBulletTimeCheck() {
    if (currentBodyPartToHide) currentBodyPartToHide->setLocalScale({});
}

void hideBodyPartOnCharacterSystem::hideBodyPartWithoutBulletTimeCheck(ref<transform> newBodyPart) {
    currentBodyPartToHide = newBodyPart;
    hideBodyPartWithoutBulletTimeCheck();
}
