#include "abilities/hook/grapplingHookTargetsSystem.h"
#include "abilities/hook/grapplingHookSystem.h"
#include "blocks/screenParts.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

void grapplingHookTargetsSystem::addNewGrapplingHookTarget(ref<transform> targetTransform) {
    const auto place = std::make_shared<grapplingHookTargetInfo>();
    place->targetTransform = targetTransform;
    if (const auto icon = oneMore(grapplingHookTargetIconTemplate, grapplingHookTargetIconsParent ? &grapplingHookTargetIconsParent->object() : nullptr)) {
        icon->name = "Grappling Hook Target " + toText(static_cast<int>(grapplingHookTargetInfoList.size()));
        icon->transform.setLocalRotation({});
        icon->setActive(false);
        place->targetRectTransform = icon->get<uiRect>();
    }
    grapplingHookTargetInfoList.push_back(place);
}
void grapplingHookTargetsSystem::removeNewGrapplingHookTarget(ref<transform> targetTransform) {
    const auto found = std::ranges::find_if(grapplingHookTargetInfoList, [&](const auto& place) { return place->targetTransform == targetTransform; });
    if (found == grapplingHookTargetInfoList.end()) return;
    const auto place = *found;
    grapplingHookTargetInfoList.erase(found);
    if (place == chosen) choose(nullptr);
    if (place->targetRectTransform) world().destroy(&place->targetRectTransform->object());
    if (grapplingHookTargetInfoList.empty()) choose(nullptr);
}

void grapplingHookTargetsSystem::showIcon(grapplingHookTargetInfo& place, bool state) const {
    place.iconCurrentlyEnabled = state;
    if (place.targetRectTransform) place.targetRectTransform->object().setActive(state);
}
void grapplingHookTargetsSystem::choose(const shared<grapplingHookTargetInfo>& place) {
    if (place == chosen) return;
    if (chosen) showIcon(*chosen, false);
    chosen = place;
    closestTarget = chosen ? chosen->targetTransform : nullptr;
    if (chosen) showIcon(*chosen, true);
    for (const auto& hook : grapplingHookSystemList) if (hook) hook->setGrapplingHookTarget(closestTarget);
}
bool grapplingHookTargetsSystem::isHidden(const grapplingHookTargetInfo& place) const {
    if (!checkObstaclesToGrapplingHookTargets || !mainCameraTransform) return false;
    const vector3 from = place.targetTransform->position() + place.positionOffset, way = mainCameraTransform->position() - from;
    rayHit between;
    return findSolid(from, way, between, length(way), mainPlayerCamera && mainPlayerCamera->isFirstPersonActive() ? layerForFirstPerson : layerForThirdPerson,
                     {place.targetTransform, playerSceneObject ? &playerSceneObject->transform : nullptr});
}
void grapplingHookTargetsSystem::beforeDrawing() {
    if (!showGrapplingHookTargetsActive || showGrapplingHookTargetsPaused || grapplingHookTargetInfoList.empty()) return;
    if (!sheet && grapplingHookTargetIconsParent) sheet = grapplingHookTargetIconsParent->object().getAbove<canvas>();
    for (const auto& place : std::vector(grapplingHookTargetInfoList)) if (!place->targetTransform) removeNewGrapplingHookTarget(place->targetTransform);
    shared<grapplingHookTargetInfo> nearest;
    float least = endless;
    const vector2 size = mainCamera ? mainCamera->pixelSize() : vector2();
    for (const auto& place : grapplingHookTargetInfoList) {
        currentGrapplingHookTargetInfo = place;
        const screenPlace seen(place->targetTransform->position() + place->positionOffset, mainCamera, sheet);
        place->targetVisible = place->targetCanBeShown && seen.isOnScreen && !isHidden(*place);
        if (!place->targetVisible) continue;
        const screenPlace its(place->targetTransform->position(), mainCamera, {});
        const float away = length(vector3{(its.inView.x - 0.5f) * size.x, (its.inView.y - 0.5f) * size.y, its.depth});    // pixels, and metres ahead
        if (away < least) least = away, nearest = place;
    }
    choose(nearest);
    if (nearest) screenPlace(nearest->targetTransform->position() + nearest->positionOffset, mainCamera, sheet).put(nearest->targetRectTransform);
}

void grapplingHookTargetsSystem::setCurrentGrapplingHookTargetState(bool state) { if (currentGrapplingHookTargetInfo) showIcon(*currentGrapplingHookTargetInfo, state); }
/// One that is switched off leaves the list; switched on again it comes back by its zone.
void grapplingHookTargetsSystem::enableOrDisableGrapplingHookTargets(bool state) {
    if (state) for (const auto& target : std::exchange(disabledTargets, {})) if (target) target->object().setActive(true);
    for (const auto& place : std::vector(grapplingHookTargetInfoList)) {
        if (!place->targetTransform) continue;
        if (!state) disabledTargets.push_back(place->targetTransform);
        place->iconCurrentlyEnabled = state;
        place->targetTransform->object().setActive(state);
    }
}
void grapplingHookTargetsSystem::pauseOrResumeShowGrapplingHookTargets(bool state) {
    showGrapplingHookTargetsPaused = state;
    if (grapplingHookTargetIconsParent) grapplingHookTargetIconsParent->object().setActive(!state);
}
