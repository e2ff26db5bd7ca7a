#include "ui/characterStateIconSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"

void characterStateIconSystem::start() {
    if (!mainCameraTransform) assignMissingFromScene(mainGameManager);
}

void characterStateIconSystem::setCharacterStateIcon(const std::string& stateName) {
    if (!statesEnabled || stateName == currentCharacterStateName) return;
    currentCharacterState = nullptr;
    currentCharacterStateIcon = nullptr;
    for (const auto& info : std::vector(characterStateInfoList)) {
        if (info->Name != stateName) {
            enableOrDisableCharacterIcon(info, false);
            continue;
        }
        currentCharacterState = info;
        currentCharacterStateName = info->Name;
        if (info->stateIcon) currentCharacterStateIcon = &info->stateIcon->transform;
        enableOrDisableCharacterIcon(info, true);
        hideAfterTime = info->hideAfterTime;
        lastTimeHidden.setToNow();  // it counts from when it is shown
        if (info->useSound) playSound(info->stateClip);
    }
}

void characterStateIconSystem::disableCharacterStateIcon() {
    for (const auto& info : characterStateInfoList) enableOrDisableCharacterIcon(info, false);
    currentCharacterStateName.clear();
    currentCharacterState = nullptr;  // or a change of view would show it again
}

void characterStateIconSystem::checkCharacterStateIconForViewChange() {
    if (currentCharacterState) enableOrDisableCharacterIcon(currentCharacterState, true);
}

void characterStateIconSystem::enableOrDisableCharacterIcon(shared<characterStateInfo> characterState, bool state) {
    if (!characterState || (state && !statesEnabled)) return;
    const auto& player = playerControllerManager;
    const bool onlyOnScreen = player && (player->firstPersonActive || player->usingDevice || useIconsOnlyOnScreen);
    if (characterState->stateIcon) characterState->stateIcon->setActive(state && !onlyOnScreen);
    if (characterState->firstPersonIcon) characterState->firstPersonIcon->setActive(state && (onlyOnScreen || !player));
}

void characterStateIconSystem::playSound(ref<soundClip> sound) {
    if (mainAudioSource) mainAudioSource->playOnce(sound);
}

void characterStateIconSystem::beforeDrawing() {
    if (hideAfterTime && currentCharacterState && lastTimeHidden.hasElapsed(currentCharacterState->hideAfterTimeAmount)) {
        hideAfterTime = false;
        currentCharacterStateIcon = nullptr;
        disableCharacterStateIcon();
    }
    const auto& player = playerControllerManager;
    if (!currentCharacterStateIcon || (player && (player->firstPersonActive || useIconsOnlyOnScreen))) return;
    if (mainGameManager && mainGameManager->mainCamera)
        mainCameraTransform = &mainGameManager->mainCamera->object().transform;  // each rig that starts brings its own
    if (!mainCameraTransform) return;
    const vector3 fromCamera = currentCharacterStateIcon->position() - mainCameraTransform->position();
    if (lengthSquared(fromCamera) > 0) currentCharacterStateIcon->setRotation(rotation::looking(fromCamera));
}
