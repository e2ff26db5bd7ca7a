#include "npc/brain/customNoiseSystem.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "npc/brain/noiseMeshSystem.h"

void customNoiseSystem::setNoiseState(const std::string& stateName) {
    for (const auto& state : noiseStateInfoList) {
        if (state->Name != stateName || !state->stateEnabled) continue;
        currentNoiseState = state;
        activateNoise();
    }
}

void customNoiseSystem::activateNoise() {
    const auto state = currentNoiseState;
    if (!state || !state->stateEnabled || !state->useNoise) return;
    const vector3 position = (noiseOriginTransform ? *noiseOriginTransform : object().transform).position();
    if (state->useNoiseDetection)
        applyDamage::sendNoiseSignal(state->noiseRadius, position, state->noiseDetectionLayer, state->noiseDecibels,
                state->showNoiseDetectionGizmo);
    if (!noiseMeshManager) noiseMeshManager = MVX_Utils::findOrCreateManager<noiseMeshSystem>(mainNoiseMeshManagerName);
    if (noiseMeshManager) noiseMeshManager->addNoiseMesh(state->noiseRadius, position + vector3::up, state->noiseExpandSpeed);
    if (state->useNoiseEvent) state->noiseEvent();
}
