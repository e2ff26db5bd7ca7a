#include "weapons/projectiles/projectileImpactSystem.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/destroySceneObject.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "weapons/projectiles/decalManager.h"

void projectileImpactSystem::activateImpactElements(vector3 newPosition, ref<soundClip> impactSoundEffect) {
    if (!impactSoundEffect || !mainAudioSource) return;
    object().transform.setPosition(newPosition);
    mainAudioSource->clip = impactSoundEffect;
    if (mainDestroySceneObject) mainDestroySceneObject->setTimer(impactSoundEffect->length() + 0.2f);
    if (!object().isActive()) object().setActive(true);
    if (mainDestroySceneObject) mainDestroySceneObject->destroyObjectInTime();  // anew: the sound before may have been shorter
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->play();
    decalManager::setImpactSoundParent(&object().transform);
}

void projectileImpactSystem::changeDestroyForSetActiveFunction(bool state) {
    if (mainDestroySceneObject) mainDestroySceneObject->changeDestroyForSetActiveFunction(state);
}

void projectileImpactSystem::setSendObjectToPoolSystemToDisableState(bool state) {
    if (mainDestroySceneObject) mainDestroySceneObject->setSendObjectToPoolSystemToDisableState(state);
}
