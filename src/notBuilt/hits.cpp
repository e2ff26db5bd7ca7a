// Bodies to come; each goes when the real one stands.
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/decalTypeInformation.h"
#include "weapons/projectiles/projectileImpactSystem.h"

int decalManager::checkIfHasDecalImpact(ref<sceneObject> objectToCheck) { return {}; }
bool decalManager::setImpactDecal(int impactIndex, ref<transform> projectile, ref<sceneObject> objectToDamage, float projectileRayDistance, layerMask projectilelayer, bool useSorch, bool projectilesPoolEnabled) { return {}; }
void decalManager::setScorch(rotation turned, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision, bool projectilesPoolEnabled) {}
void decalManager::setScorchFromList(rotation turned, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision, float scorchScale, bool fadeScorch, float timeToFade, bool projectilesPoolEnabled) {}
void decalManager::setScorchParent(ref<transform> objectDetected, ref<sceneObject> newScorch, vector3 impactPosition) {}
bool decalManager::placeProjectileInSurface(rotation turned, ref<transform> projectile, const rayHit& hit, ref<sceneObject> objectToDamage, bool attachToLimbs) { return {}; }
void decalManager::setImpactSoundParent(ref<transform> impactSound) {}
bool decalManager::surfaceUseNoise(int surfaceIndex) const { return {}; }
void decalManager::start() {}
void decalTypeInformation::setNewDecalType(const std::string& decalName) {}
void decalTypeInformation::checkGetDecalManager() {}
void decalTypeInformation::getImpactListInfo() {}
void decalTypeInformation::start() {}
void projectileImpactSystem::activateImpactElements(vector3 newPosition, ref<soundClip> impactSoundEffect) {}
void projectileImpactSystem::changeDestroyForSetActiveFunction(bool state) {}
void projectileImpactSystem::setSendObjectToPoolSystemToDisableState(bool state) {}
