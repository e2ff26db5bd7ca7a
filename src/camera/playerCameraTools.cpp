// How tools put fixed views into a level for this player.
#include "blocks/named.h"
#include "camera/lockedCameraSystem.h"
#include "camera/playerCamera.h"
#include "platform/math/text.h"

ref<sceneObject> playerCamera::placeInLevel(ref<sceneObject> original) {
    if (!original) return nullptr;
    const auto placed = world().copy(original, vector3::zero);
    placed->name = original->name;
    return placed;
}

void playerCamera::addNewLockedCameraTemplateTypeLevel(int cameraIndex) {
    const bool listed = cameraIndex >= 0 && cameraIndex < static_cast<int>(lockedCameraTemplatesTypesList.size());
    if (!listed || !placeInLevel(lockedCameraTemplatesTypesList[cameraIndex]->lockedCameraTemplate))
        logWarning("WARNING: the template of the selected camera is missing", this);
}

void playerCamera::setTemporalLockedCameraTemplateToPlaceOnSceneFromEditor() {
    for (const auto& type : lockedCameraTemplatesTypesList) {
        if (lowerCase(type->Name) != lowerCase(temporaLockedCameraTemplateNmeToPlaceOnScene)) continue;
        const auto placed = placeInLevel(type->lockedCameraTemplate);
        if (!placed) return;
        if (const auto views = placed->get<lockedCameraSystem>()) views->assignPlayerToStartOnLockedCamera(playerControllerSceneObject);
        return logInformation("Placed in the level: " + placed->name, this);
    }
}
