// What a step leaves behind: the sound of its surface, a print, dust and noise.
#include "blocks/reparent.h"
#include "character/feet/footStepManager.h"
#include "character/feet/footStepSurfaceSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/fadeObject.h"
#include "damage/applyDamage.h"
#include "npc/brain/noiseMeshSystem.h"
#include "platform/audio/soundClip.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/terrainCollider.h"

ref<soundClip> footStepManager::getSound(vector3 soundPosition, ref<sceneObject> ground, footStep::footSideType footSide) {
    if ((playerManager && playerManager->isDead) || now() <= 1) return {};  // while the game starts everybody touches down
    updateSurface(ground);
    const int layerIndex = chooseLayerAndSound(soundPosition);
    if (layerIndex < 0) return {};
    const footStepsLayer& layerFound = *footSteps[layerIndex];
    placeFootPrint(layerFound, footSide);
    placeParticles(layerFound, footSide);
    makeNoise(soundPosition);
    return layerFound.poolSounds.empty() ? ref<soundClip>() : layerFound.poolSounds[layerFound.poolIndex];
}

void footStepManager::updateSurface(const ref<sceneObject>& ground) {
    if (ground == currentObjectBelowPlayer) return;
    currentObjectBelowPlayer = ground;
    currentTerrain = ground ? ground->get<terrainCollider>() : nullptr;
    const auto surface = ground ? ground->get<footStepSurfaceSystem>() : nullptr;
    currentSurfaceName = surface ? surface->getSurfaceName() : defaultSurfaceName;
}

/// The last layer that fits wins; each one that fits chooses its next sound.
int footStepManager::chooseLayerAndSound(vector3 position) {
    const int texture = currentTerrain ? currentTerrain->mainTextureAt(position) : -1;
    int found = -1;
    for (std::size_t i = 0; i < footSteps.size(); ++i) {
        footStepsLayer& l = *footSteps[i];
        if (currentTerrain ? !l.checkTerrain || l.terrainTextureIndex != texture : !l.checkSurfaceSystem || l.Name != currentSurfaceName)
            continue;
        found = static_cast<int>(i);
        const int soundCount = static_cast<int>(l.poolSounds.size());
        l.poolIndex = l.randomPool ? randomIntBelow(0, soundCount) : soundCount ? (l.poolIndex + 1) % soundCount : 0;
    }
    return found;
}

// Prints

ref<sceneObject> footStepManager::spawn(const ref<sceneObject>& original, vector3 position, rotation orientation) const {
    return usePoolingSystemEnabled ? MVX_PoolingSystem::Spawn(original, position, orientation)
                                   : world().copy(original, position, orientation);
}

void footStepManager::despawn(const ref<sceneObject>& print) const {
    if (print && print->isActive()) usePoolingSystemEnabled ? MVX_PoolingSystem::Despawn(print) : world().destroy(print);
}

void footStepManager::placeFootPrint(const footStepsLayer& l, footStep::footSideType footSide) {
    if (!useFootPrints) return;
    const transform& body = object().transform;
    bool right = footSide == footStep::footSideType::right;
    const auto& foot = right ? rightFoot : leftFoot;
    vector3 from = foot ? foot->transform.position() : body.position();
    rotation orientation = foot ? foot->transform.rotation() : body.rotation();
    if (footSide == footStep::footSideType::center) {
        right = usingCenterSideToLeft = !usingCenterSideToLeft;
        from = body.position() + body.right() * (right ? distanceBetweenPrintsInFisrtPerson : -distanceBetweenPrintsInFisrtPerson);
        orientation = body.rotation();
    }
    const vector3 up = body.up();
    rayHit hit;
    constexpr float rayStartHeight = 0.1f;  // a foot may stand exactly on the ground
    if (!findSolid(from - raycastDirection() * rayStartHeight, raycastDirection(), hit, maxFootPrintDistance + rayStartHeight, layer))
        return;

    const bool hasOwnPrints = useFootPrintsFromStates && l.useFootPrints;
    const auto& original = right ? (hasOwnPrints ? l.rightFootPrint : rightFootPrint) : hasOwnPrints ? l.leftFootPrint : leftFootPrint;
    printedSurface& last = lastPrintedSurfaces[right];
    if (!(last.surface == hit.object)) {
        last.surface = hit.object;
        const auto assigned = hit.object->get<parentAssignedSystem>();
        last.assignedParent = assigned ? ref<transform>(&assigned->getAssignedParent()->transform)
                : hit.body             ? ref<transform>(&hit.body->object().transform)
                                       : nullptr;
    }
    if (!original) return;
    const auto print = spawn(original, hit.point + up * 0.013f, orientation);
    attachToCarrier(&print->transform, last.assignedParent ? last.assignedParent : footPrintsParent);
    print->transform.setRotation(alignedToNormal(hit.normal, print->transform));
    footPrints.push_back(print);
    if (const auto fade = vanishFootPrints ? print->get<fadeObject>() : nullptr) fade->activeVanish(vanishSpeed);
    if (useFootPrintMaxAmount && footPrintMaxAmount > 0 && static_cast<int>(footPrints.size()) > footPrintMaxAmount) {
        despawn(footPrints.front());
        footPrints.erase(footPrints.begin());
    }
}

void footStepManager::cleanUpFootPrints() {
    std::erase_if(footPrints, [](const ref<sceneObject>& print) { return !print || !print->isActive(); });  // those that have faded
    if (!removeFootPrintsInTime) return;
    destroyFootPrintsTimer += frameTime();
    if (destroyFootPrintsTimer <= timeToRemoveFootPrints) return;
    for (const auto& print : std::exchange(footPrints, {})) despawn(print);
    destroyFootPrintsTimer = 0;
}

// Dust and noise

void footStepManager::placeParticles(const footStepsLayer& l, footStep::footSideType footSide) {
    const auto& original = useFootParticlesFromStates && l.useFootParticles ? l.footParticles : footParticles;
    const auto& foot = footSide == footStep::footSideType::left ? leftFoot : rightFoot;
    if (!useFootParticles || !original) return;
    const transform& body = object().transform;
    spawn(original, foot ? foot->transform.position() : body.position(), body.rotation())->transform.setParent(footPrintsParent);
}

void footStepManager::makeNoise(vector3 position) {
    if (!useFootStepStateList || !currentFootStepState) return;
    const footStepState& state = *currentFootStepState;
    if (!state.stateEnabled || !state.useNoise) return;
    if (state.useNoiseDetection)
        applyDamage::sendNoiseSignal(state.noiseRadius, position, noiseDetectionLayer, state.noiseDecibels, showNoiseDetectionGizmo);
    if (!state.useNoiseMesh || !useNoiseMesh) return;
    if (!noiseMeshManager) noiseMeshManager = MVX_Utils::findOrCreateManager<noiseMeshSystem>(mainNoiseMeshManagerName);
    if (noiseMeshManager) noiseMeshManager->addNoiseMesh(state.noiseRadius, position + vector3::up, state.noiseExpandSpeed);
}
