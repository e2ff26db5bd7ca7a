#include "npc/brain/noiseSystem.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "damage/healthManagement.h"
#include "npc/brain/noiseMeshSystem.h"
#include "platform/physics/collision.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/decalTypeInformation.h"

void noiseSystem::collisionEntered(const collision& impact) {
    if (!useNoise || !usedOnRigidbody) return;
    impactObject = impact.otherObject;
    if (useRigidbodyCollisionSpeed) {
        collisionSpeed = std::clamp(length(impact.relativeVelocity * collisionNoiseMultiplier), 0.f, maxCollisionSpeedValue);
        extraNoiseRadiusValue = collisionSpeed;
        extraNoiseExpandSpeedValue = 2 * collisionSpeed;
    }
    activateNoise();
}

/// True if any surface type of the hit object makes noise, or none is known.
bool noiseSystem::impactSurfaceMakesNoise() {
    if (!impactObject) return true;
    std::vector<int> impactIndices;
    if (const auto surface = impactObject->get<decalTypeInformation>()) impactIndices.push_back(surface->getDecalImpactIndex());
    for (const auto& damageable : impactObject->all<healthManagement>())
        impactIndices.push_back(damageable->getDecalImpactIndexWithHealthManagement());
    if (!impactDecalManager) impactDecalManager = MVX_Utils::findOrCreateManager<decalManager>(mainDecalManagerName);
    if (impactIndices.empty() || !impactDecalManager) return true;
    return std::any_of(impactIndices.begin(), impactIndices.end(),
            [&](int impactIndex) { return impactDecalManager->surfaceUseNoise(impactIndex); });
}

void noiseSystem::activateNoise() {
    if (!useNoise || !impactSurfaceMakesNoise()) return;
    const vector3 position = object().transform.position();
    const float radius = noiseRadius + std::exchange(extraNoiseRadiusValue, 0.f),
                speed = noiseExpandSpeed + std::exchange(extraNoiseExpandSpeedValue, 0.f);
    if (enableOnlyUsedByPlayer) useNoise = false;
    if (useNoiseDetection) applyDamage::sendNoiseSignal(radius, position, noiseDetectionLayer, noiseDecibels, showNoiseDetectionGizmo);
    if (!noiseMeshManager) noiseMeshManager = MVX_Utils::findOrCreateManager<noiseMeshSystem>(mainNoiseMeshManagerName);
    if (noiseMeshManager) noiseMeshManager->addNoiseMesh(radius, position + vector3::up * 0.3f, speed);
}
