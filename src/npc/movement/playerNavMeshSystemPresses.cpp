// Clicks on the ground.
#include "blocks/getFrom.h"
#include "blocks/pointerTouches.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "npc/movement/pointAndClickElement.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/pointing.h"

/// In split screen each player has his own viewport.
static bool isInViewport(const camera& view, vector2 position) {
    const vector2 size = view.pixelSize(),
                  viewportPosition = position - vector2{view.viewport.x * screenSize().x, view.viewport.y * screenSize().y};
    return viewportPosition.x >= 0 && viewportPosition.y >= 0 && viewportPosition.x <= size.x && viewportPosition.y <= size.y;
}

void playerNavMeshSystem::handlePointerInput() {
    updatePanelVisibility();
    if (useDoubleClickToMoveTowardDevices && previousElementToUse && lastTimePressed.hasElapsed(timeBetweenClicks)) resetDoubleClick();
    if (!mainCamera) return;
    for (const touchRecord& finger : pointerTouches()) {
        if (useCheckHoverPointAndClickElements && !playerIsUsingDevice) updateHover(finger.position);
        if (finger.phase != touchPhase::Began || !isInViewport(*mainCamera, finger.position)) continue;
        if (isOnPanel(finger.position)) return;
        checkRaycastPosition(mainCamera->screenRay(finger.position));
    }
}

void playerNavMeshSystem::updateHover(vector2 position) {
    const ray pointerRay = mainCamera->screenRay(position);
    rayHit found;
    if (isInViewport(*mainCamera, position)) castRay(pointerRay.origin, pointerRay.direction, found, endless, layerForElements);
    if (found.object != currentHoverSceneObjectDetected) setHovered(found.object);
}

void playerNavMeshSystem::setHovered(const ref<sceneObject>& found) {
    currentHoverSceneObjectDetected = found;
    const auto previous = std::exchange(currentHoverPointAndClickElement, getFrom<pointAndClickElement>(found));
    if (previous) previous->setHoveringPointAndClickElementState(false);
    if (currentHoverPointAndClickElement) currentHoverPointAndClickElement->setHoveringPointAndClickElementState(true);
}

bool playerNavMeshSystem::isOnPanel(vector2 position) const {
    if (!pointAndClickPanel) return false;
    const auto elements = elementsAt(position);
    return std::any_of(elements.begin(), elements.end(),
            [&](const auto& e) { return e->transform.isSameOrBelow(&pointAndClickPanel->transform); });
}

/// Starts slightly above, to hit the ground at that point.
void playerNavMeshSystem::checkRaycastPositionWithVector3(vector3 raycastPosition) {
    checkRaycastPosition({raycastPosition + vector3::up * 0.1f, vector3::down});
}

void playerNavMeshSystem::checkRaycastPosition(ray newRay) {
    if (!findPressed(newRay) || (playerControllerManager->isUsingDevice() && !usingPlayerNavmeshExternally)) return;
    positionToReach = hit.point;
    currentObjectPressed = hit.object;
    if (hit.body || applyDamage::isVehicle(hit.object)) moveTargetOntoVehicle();
    const int layer = currentObjectPressed->layer();
    if (layerForGround.has(layer)) {
        if (!acceptGroundClick()) return;
    } else if (layerForElements.has(layer)) {
        logInformation("pressed element", this);
        if (!checkPointAndClickElementPressed()) return;
    }
    goToPosition();
}

/// Ignores triggers that are no elements.
bool playerNavMeshSystem::findPressed(const ray& r) {
    for (const rayHit& found : castRayAll(r.origin, r.direction, endless, layerToPress)) {
        if (found.collider->isTrigger && !layerForElements.has(found.object->layer())) continue;
        hit = found;
        return true;
    }
    return false;
}

/// A click on a vehicle leads onto the part that one can stand on.
void playerNavMeshSystem::moveTargetOntoVehicle() {
    for (const rayHit& found : castRayAll(hit.point + vector3::up, vector3::down, 100, layerToPress)) {
        if (!applyDamage::isVehicle(found.object) || applyDamage::applyForce(found.object)) continue;
        positionToReach = found.point + found.normal * 0.1f;
        currentObjectPressed = found.object;
        return;
    }
}

bool playerNavMeshSystem::acceptGroundClick() {
    lastTimePressed.setToNow();
    previousElementToUse = {};
    useCustomElementMinDistance = false;
    if (playerControllerManager->isPlayerAiming() && !usingPlayerNavmeshExternally) {
        logInformation("player is aiming, so he can't move", this);
        return false;
    }
    if (angleBetween(object().transform.up(), hit.normal) >= maxSurfaceAngle) {
        if (!searchCorrectSurfaceOnHighAngle) {
            logInformation("not valid surface", this);
            return false;
        }
        logInformation("search for correct position", this);
        rayHit ground;
        if (findSolid(positionToReach + hit.normal * 0.3f + vector3::up * 0.5f, vector3::down, ground, endless, layerToFindGround))
            positionToReach = ground.point;
    }
    if (disablePointAndClickPanelOnSurfacePressed) setPanelActive(false);
    setTargetType(false, false, true);
    showTargetParticles();
    return true;
}

void playerNavMeshSystem::showTargetParticles() {
    if (particlesInTransformToFollow && useParticlesToTargetPosition && canUseTargetParticles && !usingPlayerNavmeshExternally)
        particlesInTransformToFollow->setActive(true);
}

void playerNavMeshSystem::setPlayerTargetPosition(vector3 newPosition) {
    positionToReach = newPosition;
    lastTimePressed.setToNow();
    previousElementToUse = {};
    useCustomElementMinDistance = false;
    setTargetType(false, false, true);
    goToPosition();
}

void playerNavMeshSystem::goToPosition() {
    if (!agent) return;
    navigationPath path;
    const bool isCalledInAir = usingPlayerNavmeshExternally && !playerControllerManager->isPlayerOnGround();   // he lands first
    if (!swimsOrFloats() && !isCalledInAir && !agent->findPath(positionToReach, path)) return removeTarget();  // or the marker would stay
    targetSelected = true;
    transformToFollow->setPosition(positionToReach);
    targetToReach = transformToFollow;
}
