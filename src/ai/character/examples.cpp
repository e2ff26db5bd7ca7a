/*
 * Small helpers for trial scenes: one passes the transform of each newly spawned character to a
 * component that averages positions, the other moves a transform to where the mouse ray hits.
 */
#include "ai/character/examples.h"
#include "ai/character/CharacterSpawner.h"
#include "platform/graphics/camera.h"
#include "platform/input/devices.h"
#include "platform/physics/queries.h"

namespace PlixVorhalAI::Examples {

void AddSpawnedCharsToCalcAvgPos::created() {
    for (const auto& s : spawners)
        if (s) s->onCharacterSpawn.add({this, &AddSpawnedCharsToCalcAvgPos::add});
}

void AddSpawnedCharsToCalcAvgPos::add(ref<sceneObject> spawned, vector3, rotation) {
    if (positionToAverage && spawned) positionToAverage->transforms.push_back(&spawned->transform);
}

void SetTransformAtMouseRaycast::frame() {
    const auto mainCamera = world().first<camera>();
    if (!mainCamera || !transformToSetPos) return;
    // Without a hit within 2000 units the transform keeps its last place.
    const ray viewRay = mainCamera->screenRay(mousePosition());
    if (rayHit hit; castRay(viewRay.origin, viewRay.direction, hit, 2000, layerMask))
        transformToSetPos->setPosition(hit.point + positionOffset);
}

}
