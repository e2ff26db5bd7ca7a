/*
 * Keeps one icon record per announced pickup and matches it to the pickup by ID. Steps decide
 * which icons are visible, by camera, distance and line of sight; before each drawing the visible
 * ones are moved to their target's place on screen. The manager found in created() is told when
 * this player comes and goes. Pausing hides the common parent and leaves the records alone.
 */
#include "inventory/pickups/playerPickupIconManager.h"
#include "blocks/screenParts.h"
#include "blocks/screenPoint.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "inventory/pickups/pickUpManager.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRawImage.h"

void playerPickupIconManager::created() {
    if (pickupObjectIconParent) iconCanvas = pickupObjectIconParent->object().getAbove<canvas>();
    mainPickupManager = MVX_Utils::findOrCreateManager<pickUpManager>(mainManagerName);
    if (mainPickupManager) mainPickupManager->addNewPlayer(this);
    else showIconsActive = false;
}

void playerPickupIconManager::removedFromScene() {
    if (mainPickupManager && !world().isClearing()) mainPickupManager->removePlayer(this);
}

// Icons come and go

void playerPickupIconManager::setPickUpIcon(ref<sceneObject> target, ref<texture> targetTexture, int objectID,
        ref<sceneObject> iconTemplate) {
    if (checkIcontype == checkIconType::nothing || !pickupObjectIconParent) return;
    const auto iconObject = copyTemplate(iconTemplate ? iconTemplate : pickUpIconObject, &pickupObjectIconParent->object());
    const auto element = iconObject ? iconObject->get<pickUpIcon>() : nullptr;
    if (!element || !element->pickUpElementInfo) return;
    // The list shares this record with the icon's own component, so a change through one is seen
    // by the other.
    const auto icon = element->pickUpElementInfo;
    // References already set in the template are kept; the gaps are filled from the copy.
    if (!icon->iconObject) icon->iconObject = iconObject;
    if (!icon->iconRectTransform) icon->iconRectTransform = iconObject->get<uiRect>();
    icon->target = target;
    icon->targetTransform = &target->transform;
    icon->ID = objectID;
    if (const auto picture = icon->pickupIconImage) {
        if (targetTexture) picture->setTexture(targetTexture);
        // With neither a given texture nor one in the template, the image is switched off instead
        // of showing blank.
        picture->object().setActive(!!picture->texture());
    }
    // Set to true first because setIconVisible() returns early when nothing changes; otherwise the
    // fresh copy might stay visible until a step has judged it.
    icon->iconActive = true;
    setIconVisible(*icon, false);  // the next step decides
    pickUpIconList.push_back(icon);
}

// Takes the first record with this ID, and an unknown ID is ignored. The object is destroyed
// before the erase, which invalidates the iterator.
void playerPickupIconManager::removeAtTargetByID(int objectID) {
    const auto found = std::find_if(pickUpIconList.begin(), pickUpIconList.end(), [&](const auto& icon) { return icon->ID == objectID; });
    if (found == pickUpIconList.end()) return;
    if ((*found)->iconObject) world().destroy((*found)->iconObject);
    pickUpIconList.erase(found);
}

void playerPickupIconManager::removeAtTarget(int index) {
    if (index < 0 || index >= static_cast<int>(pickUpIconList.size()))
        return logWarning(
                "WARNING: the index to remove in player pickup icon manager is not correct, check the object picked to see if the icon is configured correctly",
                this);
    // The ID is copied first, so the second removal still finds the right record, or none, even if
    // the manager's call changes the list.
    const int id = pickUpIconList[index]->ID;
    if (mainPickupManager) mainPickupManager->removeElementFromPickupListCalledByPlayer(id);
    removeAtTargetByID(id);
}

void playerPickupIconManager::setPauseState(bool state, int index) {
    if (index >= 0 && index < static_cast<int>(pickUpIconList.size())) pickUpIconList[index]->paused = state;
}

// Pauses all records with this ID; shouldShow() then refuses them, so they vanish at the next
// step.
void playerPickupIconManager::setPauseStateByID(bool state, int objectID) {
    for (const auto& icon : pickUpIconList)
        if (icon->ID == objectID) icon->paused = state;
}

// Two independent reasons hide the parent. If a menu closes while the icons are also paused, they
// stay hidden until the pause ends too.
void playerPickupIconManager::updateVisibility() {
    if (pickupObjectIconParent) pickupObjectIconParent->object().setActive(!showIconsPaused && !isHiddenByMenus);
}

// Holds until the next unpaused step, which decides afresh.
void playerPickupIconManager::enableOrDisableIcon(bool state, int index) {
    if (index >= 0 && index < static_cast<int>(pickUpIconList.size())) setIconVisible(*pickUpIconList[index], state);
}

// Seen or hidden: steps look, and each frame places those that are seen

void playerPickupIconManager::setIconVisible(pickUpIconInfo& icon, bool state) {
    if (icon.iconActive == state) return;
    icon.iconActive = state;
    ::setActiveIfPresent(icon.iconObject, state);
}

bool playerPickupIconManager::shouldShow(const pickUpIconInfo& icon) const {
    // The camera is tested here because the lines below use it.
    if (icon.paused || !icon.targetTransform || !icon.targetTransform->object().isActiveInScene() || !mainCamera) return false;
    const vector3 targetPosition = icon.targetTransform->position(), cameraPosition = mainCamera->object().transform.position();
    if (!screenPoint(targetPosition, mainCamera, {}).isOnScreen) return false;
    // always_visible needs no more than a place on the screen; the distance limit and the ray
    // don't apply to it.
    if (checkIcontype != checkIconType::raycast && checkIcontype != checkIconType::distance) return true;
    const float targetDistance = distance(targetPosition, cameraPosition);
    if (targetDistance > maxDistanceIconEnabled) return false;
    const bool firstPerson = playerControllerManager && playerControllerManager->isPlayerOnFirstPerson();
    // The ray runs from the pickup to the camera and ends there, so what stands behind the camera
    // doesn't count. With a limit of 10, a pickup 8 away shows in distance mode, and in raycast
    // mode if nothing solid lies within those 8; at 12 both hide it.
    rayHit hit;
    return checkIcontype == checkIconType::distance
            || !findSolid(targetPosition, normalized(cameraPosition - targetPosition), hit, targetDistance,
                    firstPerson ? layerForFirstPerson : layer);
}

void playerPickupIconManager::step() {
    // A pause freezes the icons' states, whereas showIconsActive set to false hides them one by
    // one.
    if (showIconsPaused) return;
    for (const auto& icon : pickUpIconList) setIconVisible(*icon, showIconsActive && shouldShow(*icon));
}

void playerPickupIconManager::beforeDrawing() {
    if (showIconsActive && !showIconsPaused)
        for (const auto& icon : pickUpIconList)
            if (icon->iconActive) placeOrHideIcon(*icon);
}

void playerPickupIconManager::placeOrHideIcon(pickUpIconInfo& icon) {
    // An icon that left the screen since the last step is hidden at once; a later step can show it
    // again.
    if (icon.targetTransform
            && !screenPoint(icon.targetTransform->position(), mainCamera, iconCanvas).placeOrHideIcon(icon.iconRectTransform))
        setIconVisible(icon, false);
}
