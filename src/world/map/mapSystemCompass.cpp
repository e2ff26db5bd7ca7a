// The bar of directions. It works without a plan, too.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/ui/uiRect.h"
#include "world/map/mapCreator.h"
#include "world/map/mapSystem.h"

void mapSystem::setCompassInitialState() {
    const struct { const ref<sceneObject>& target; const ref<uiRect>& icon; bool isBetween; } directions[] = {
        {northSceneObject, north, false}, {southSceneObject, south, false}, {eastSceneObject, east, false}, {westSceneObject, west, false},
        {northEastSceneObject, northEast, true}, {southWestSceneObject, southWest, true}, {southEastSceneObject, southEast, true}, {northwestSceneObject, northWest, true}};
    enableOrDisableCompass(compassEnabled && isHUDShown);
    for (const auto& its : directions) {
        if (!its.icon) continue;
        const bool isShown = showIntermediateDirections || !its.isBetween;
        its.icon->object().setActive(isShown);
        removeCompassIcon(&its.icon->object());
        if (compassEnabled && isShown && its.target) addCompassIcon(its.target, &its.icon->object(), compassOffset, false);
    }
    if (!mapEnabled && mapCreatorManager) mapIconTypes = mapCreatorManager->getMapIconTypes();
}
shared<mapSystem::compassIconInfo> mapSystem::addCompassIcon(ref<sceneObject> objectToFollow, ref<sceneObject> newCompassIcon, float verticalOffset, bool useCompassClamp) {
    const auto its = std::make_shared<compassIconInfo>();
    its->Name = objectToFollow->name;
    its->iconSceneObject = newCompassIcon;
    its->iconTransform = &newCompassIcon->transform;
    its->iconRectTransform = newCompassIcon->getOrAdd<uiRect>();
    its->iconTargetTransform = &objectToFollow->transform;
    its->verticalOffset = verticalOffset;
    its->useCompassClamp = useCompassClamp;
    compassIconList.push_back(its);
    return its;
}
void mapSystem::removeCompassIcon(ref<sceneObject> iconToRemove) {
    const auto found = std::ranges::find_if(compassIconList, [&](const auto& its) { return its->iconSceneObject == iconToRemove; });
    if (found != compassIconList.end()) compassIconList.erase(found);
}
void mapSystem::checkCompassIcon(int index) {
    const auto icon = std::exchange(mapObjects.at(index)->compassIcon, nullptr);
    if (!icon) return;
    std::erase(compassIconList, icon);
    if (icon->iconSceneObject) world().destroy(icon->iconSceneObject);
}

void mapSystem::updateCompassIcons() {
    if (!player) return;
    const vector3 here = player->transform.position();
    if (compassDirections) compassDirections->setPose(here, {});
    const auto& body = playerControllerManager;
    const bool byBody = !body || !body->getPlayerCameraSceneObject() || (body->isPlayerOnFirstPerson() ? usePlayerTransformOrientationOnCompassOnFirstPerson
                        : body->isLockedCameraStateActive() ? usePlayerTransformOrientationOnCompassOnLockedCamera : usePlayerTransformOrientationOnCompassOnThirdPerson);
    const auto rig = body ? body->getPlayerCameraManager() : nullptr;
    const bool isDriven = rig && rig->isTakingOverView() && rig->mainCamera;                // the rig stays behind
    const transform& eyes = byBody ? player->transform : isDriven ? rig->mainCamera->object().transform : body->getPlayerCameraSceneObject()->transform;
    const vector3 view = aheadOnPlan(eyes);
    const float side = eyes.up().y < -0.5f ? -1.f : 1.f;   // on a ceiling right is left
    for (const auto& its : compassIconList) {
        if (!its->iconTargetTransform || !its->iconRectTransform) continue;
        const vector3 to = its->iconTargetTransform->position(), way = normalized(vector3{to.x - here.x, 0, to.z - here.z});
        const float angle = signedAngle(way, view, vector3::up) * side, apart = distance(way, view) * signOf(angle);
        // A breath doesn't make it tremble.
        const bool hasMoved = std::fabs(its->currentCompassTargetRotation - std::fabs(angle)) > minDifferenceToUpdateDistanceToObject || its->lastIconAngle * apart < 0;
        if (its->firstValueAssigned && (std::fabs(its->lastIconAngle - apart) <= 0.01f || !hasMoved)) continue;
        its->lastIconAngle = apart;
        its->firstValueAssigned = true;
        its->currentCompassTargetRotation = std::fabs(angle);
        const float place = -compassScale * angle;
        its->iconRectTransform->setAnchoredPosition({its->useCompassClamp ? clamp(place, maximumLeftDistance, maximumRightDistance) : place, its->verticalOffset});
    }
}
