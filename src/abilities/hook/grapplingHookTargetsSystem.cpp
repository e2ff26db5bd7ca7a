#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "abilities/hook/grapplingHookSystem.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

void grapplingHookTargetsSystem::addNewGrapplingHookTarget(ref<transform> targetTransform) {
    const auto info = std::make_shared<grapplingHookTargetInfo>();
    info->targetTransform = targetTransform;
    if (const auto icon = copyTemplate(grapplingHookTargetIconTemplate,
                grapplingHookTargetIconsParent ? &grapplingHookTargetIconsParent->object() : nullptr)) {
        icon->name = "Grappling Hook Target " + toText(static_cast<int>(grapplingHookTargetInfoList.size()));
        icon->transform.setLocalRotation({});
        icon->setActive(false);
        info->targetRectTransform = icon->get<uiRect>();
    }
    grapplingHookTargetInfoList.push_back(info);
}

void grapplingHookTargetsSystem::removeNewGrapplingHookTarget(ref<transform> targetTransform) {
    const auto found =
            std::ranges::find_if(grapplingHookTargetInfoList, [&](const auto& info) { return info->targetTransform == targetTransform; });
    if (found == grapplingHookTargetInfoList.end()) return;
    const auto removed = *found;
    grapplingHookTargetInfoList.erase(found);
    if (removed == chosenTarget) setChosenTarget(nullptr);
    if (removed->targetRectTransform) world().destroy(&removed->targetRectTransform->object());
    if (grapplingHookTargetInfoList.empty()) setChosenTarget(nullptr);
}

void grapplingHookTargetsSystem::setIconShown(grapplingHookTargetInfo& info, bool state) const {
    info.iconCurrentlyEnabled = state;
    if (info.targetRectTransform) info.targetRectTransform->object().setActive(state);
}

void grapplingHookTargetsSystem::setChosenTarget(const shared<grapplingHookTargetInfo>& info) {
    if (info == chosenTarget) return;
    if (chosenTarget) setIconShown(*chosenTarget, false);
    chosenTarget = info;
    closestTarget = chosenTarget ? chosenTarget->targetTransform : nullptr;
    if (chosenTarget) setIconShown(*chosenTarget, true);
    for (const auto& hook : grapplingHookSystemList)
        if (hook) hook->setGrapplingHookTarget(closestTarget);
}

bool grapplingHookTargetsSystem::isObstructed(const grapplingHookTargetInfo& info) const {
    if (!checkObstaclesToGrapplingHookTargets || !mainCameraTransform) return false;
    const vector3 from = info.targetTransform->position() + info.positionOffset, toCamera = mainCameraTransform->position() - from;
    rayHit obstacle;
    return findSolid(from, toCamera, obstacle, length(toCamera),
            mainPlayerCamera && mainPlayerCamera->isFirstPersonActive() ? layerForFirstPerson : layerForThirdPerson,
            {info.targetTransform, playerSceneObject ? &playerSceneObject->transform : nullptr});
}

void grapplingHookTargetsSystem::beforeDrawing() {
    if (!showGrapplingHookTargetsActive || showGrapplingHookTargetsPaused || grapplingHookTargetInfoList.empty()) return;
    if (!iconCanvas && grapplingHookTargetIconsParent) iconCanvas = grapplingHookTargetIconsParent->object().getAbove<canvas>();
    for (const auto& info : std::vector(grapplingHookTargetInfoList))
        if (!info->targetTransform) removeNewGrapplingHookTarget(info->targetTransform);
    shared<grapplingHookTargetInfo> nearest;
    float leastDistance = endless;
    const vector2 screenSize = mainCamera ? mainCamera->pixelSize() : vector2();
    for (const auto& info : grapplingHookTargetInfoList) {
        currentGrapplingHookTargetInfo = info;
        const screenPoint iconPlace(info->targetTransform->position() + info->positionOffset, mainCamera, iconCanvas);
        info->targetVisible = info->targetCanBeShown && iconPlace.isOnScreen && !isObstructed(*info);
        if (!info->targetVisible) continue;
        const screenPoint targetPlace(info->targetTransform->position(), mainCamera, {});
        const float centerDistance = length(vector3{(targetPlace.viewportPosition.x - 0.5f) * screenSize.x,
                (targetPlace.viewportPosition.y - 0.5f) * screenSize.y, targetPlace.depth});  // pixels, and metres ahead
        if (centerDistance < leastDistance) leastDistance = centerDistance, nearest = info;
    }
    setChosenTarget(nearest);
    if (nearest)
        screenPoint(nearest->targetTransform->position() + nearest->positionOffset, mainCamera, iconCanvas)
                .placeOrHideIcon(nearest->targetRectTransform);
}

void grapplingHookTargetsSystem::setCurrentGrapplingHookTargetState(bool state) {
    if (currentGrapplingHookTargetInfo) setIconShown(*currentGrapplingHookTargetInfo, state);
}

/// One that is switched off leaves the list; switched on again it comes back by its zone.
void grapplingHookTargetsSystem::enableOrDisableGrapplingHookTargets(bool state) {
    if (state)
        for (const auto& target : std::exchange(disabledTargets, {}))
            if (target) target->object().setActive(true);
    for (const auto& info : std::vector(grapplingHookTargetInfoList)) {
        if (!info->targetTransform) continue;
        if (!state) disabledTargets.push_back(info->targetTransform);
        info->iconCurrentlyEnabled = state;
        info->targetTransform->object().setActive(state);
    }
}

void grapplingHookTargetsSystem::pauseOrResumeShowGrapplingHookTargets(bool state) {
    showGrapplingHookTargetsPaused = state;
    if (grapplingHookTargetIconsParent) grapplingHookTargetIconsParent->object().setActive(!state);
}
