// The bar of directions. It works without a plan, too.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/ui/uiRect.h"
#include "world/map/mapCreator.h"
#include "world/map/mapSystem.h"

void mapSystem::setCompassInitialState() {
    const struct {
        const ref<sceneObject>& target;
        const ref<uiRect>& icon;
        bool isIntermediate;
    } directions[] = {{northSceneObject, north, false}, {southSceneObject, south, false}, {eastSceneObject, east, false},
            {westSceneObject, west, false}, {northEastSceneObject, northEast, true}, {southWestSceneObject, southWest, true},
            {southEastSceneObject, southEast, true}, {northwestSceneObject, northWest, true}};

    enableOrDisableCompass(compassEnabled && isHUDShown);
    for (const auto& direction : directions) {
        if (!direction.icon) continue;
        const bool isShown = showIntermediateDirections || !direction.isIntermediate;
        direction.icon->object().setActive(isShown);
        removeCompassIcon(&direction.icon->object());
        if (compassEnabled && isShown && direction.target)
            addCompassIcon(direction.target, &direction.icon->object(), compassOffset, false);
    }
    if (!mapEnabled && mapCreatorManager) mapIconTypes = mapCreatorManager->getMapIconTypes();
}

shared<mapSystem::compassIconInfo> mapSystem::addCompassIcon(ref<sceneObject> objectToFollow, ref<sceneObject> newCompassIcon,
        float verticalOffset, bool useCompassClamp) {
    const auto icon = std::make_shared<compassIconInfo>();
    icon->Name = objectToFollow->name;
    icon->iconSceneObject = newCompassIcon;
    icon->iconTransform = &newCompassIcon->transform;
    icon->iconRectTransform = newCompassIcon->getOrAdd<uiRect>();
    icon->iconTargetTransform = &objectToFollow->transform;
    icon->verticalOffset = verticalOffset;
    icon->useCompassClamp = useCompassClamp;
    compassIconList.push_back(icon);
    return icon;
}

void mapSystem::removeCompassIcon(ref<sceneObject> iconToRemove) {
    const auto found = std::ranges::find_if(compassIconList, [&](const auto& icon) { return icon->iconSceneObject == iconToRemove; });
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
    const vector3 playerPosition = player->transform.position();
    if (compassDirections) compassDirections->setPose(playerPosition, {});
    const auto& controller = playerControllerManager;
    const bool usesBodyHeading = !controller || !controller->getPlayerCameraSceneObject()
            || (controller->isPlayerOnFirstPerson()                   ? usePlayerTransformOrientationOnCompassOnFirstPerson
                            : controller->isLockedCameraStateActive() ? usePlayerTransformOrientationOnCompassOnLockedCamera
                                                                      : usePlayerTransformOrientationOnCompassOnThirdPerson);
    const auto rig = controller ? controller->getPlayerCameraManager() : nullptr;
    const bool isCameraDetached = rig && rig->isViewBusy() && rig->mainCamera;
    const transform& viewer = usesBodyHeading ? player->transform
            : isCameraDetached                ? rig->mainCamera->object().transform
                                              : controller->getPlayerCameraSceneObject()->transform;
    const vector3 view = headingOnMap(viewer);
    const float sideSign = viewer.up().y < -0.5f ? -1.f : 1.f;  // on a ceiling right is left
    for (const auto& icon : compassIconList) {
        if (!icon->iconTargetTransform || !icon->iconRectTransform) continue;
        const vector3 target = icon->iconTargetTransform->position(),
                      direction = normalized(vector3{target.x - playerPosition.x, 0, target.z - playerPosition.z});
        const float angle = signedAngle(direction, view, vector3::up) * sideSign, signedChord = distance(direction, view) * signOf(angle);
        // Small sways of the view don't make the icons tremble.
        const bool hasMoved = std::fabs(icon->currentCompassTargetRotation - std::fabs(angle)) > minDifferenceToUpdateDistanceToObject
                || icon->lastIconAngle * signedChord < 0;
        if (icon->firstValueAssigned && (std::fabs(icon->lastIconAngle - signedChord) <= 0.01f || !hasMoved)) continue;
        icon->lastIconAngle = signedChord;
        icon->firstValueAssigned = true;
        icon->currentCompassTargetRotation = std::fabs(angle);
        const float offset = -compassScale * angle;
        icon->iconRectTransform->setAnchoredPosition({icon->useCompassClamp ? clamp(offset, maximumLeftDistance, maximumRightDistance)
                                                                            : offset,
                icon->verticalOffset});
    }
}
