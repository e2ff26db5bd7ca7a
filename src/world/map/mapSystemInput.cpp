// Input on an open map: dragging, selecting, zooming, orbiting a 3D building.
#include "blocks/lookInput.h"
#include "blocks/pointerTouches.h"
#include "input/playerInputManager.h"
#include "input/touch/mouseCursorController.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollBar.h"
#include "ui/menuPause.h"
#include "world/map/mapSystem.h"

/// Speeds are given for a fiftieth of a second.
static constexpr float speedTimeUnit = 0.02f;

void mapSystem::readInput() {
    // or the map runs away from whoever goes to a button
    if (const auto pointer = pauseManager->mouseCursorControllerManager) pointer->consumeLeftStick();
    if (mapViewIn2dActive && !resetingCameraPosition) trackPlayer();
    const auto fingers = pointerTouches();
    for (const touchRecord& touch : fingers) {
        if (touch.phase == touchPhase::Began && !movingMap) beginTouch(touch);
        else if (!movingMap || touch.fingerId != draggingFingerId) continue;
        else if (touch.phase == touchPhase::Ended || touch.phase == touchPhase::Canceled) movingMap = false;
        else if ((isDragging |= isBeyondDragThreshold(beginTouchPosition, touch.position))) {  // a tap keeps what it has chosen
            if (fingers.size() == 1) drag(touch.position - beginTouchPosition);                // two zoom
            beginTouchPosition = touch.position;
        }
    }
    moveByKeys();
    if (!mapViewIn2dActive && !resetingCameraPosition) orbit();
    zoom();
}

void mapSystem::beginTouch(const touchRecord& touch) {
    static std::vector<ref<sceneObject>> elements;
    elementsAt(touch.position, elements);
    const bool isOverIndexWindow = mapIndexWindow && std::ranges::any_of(elements, [&](const auto& element) {
        return element->transform.isSameOrBelow(&mapIndexWindow->transform);
    });
    if (isOverIndexWindow || !mapRender || !contains(elements, ref<sceneObject>(&mapRender->object()))) return;
    movingMap = true;
    isDragging = false;
    draggingFingerId = touch.fingerId;
    beginTouchPosition = touch.position;
    const auto isHit = [](const auto& info) { return info->mapIcon && contains(elements, ref<sceneObject>(&info->mapIcon->object())); };
    float closestDistance = isTouchPlatform()        ? minTouchSize() / 2
            : std::ranges::any_of(mapObjects, isHit) ? 0
                                                     : screenSize().y / 60;  // a finger covers more than an icon, a mouse may just miss it
    for (const auto& info : mapObjects) {
        if (!info->mapIcon || !info->mapIcon->object().isActiveInScene()) continue;
        const vector3 iconPosition = info->mapIcon->position();
        if (const float touchDistance = distance({iconPosition.x, iconPosition.y}, touch.position); touchDistance < closestDistance)
            closestDistance = touchDistance, elementsAt({iconPosition.x, iconPosition.y}, elements);
    }
    const auto findHit = [](const auto& info) {
        return info->mapIcon ? std::ranges::find(elements, ref<sceneObject>(&info->mapIcon->object())) : elements.end();
    };
    const auto selected = std::ranges::min_element(mapObjects, {}, findHit);  // icons of what lies beyond the window pile up at its edge
    if (selected == mapObjects.end() || findHit(*selected) == elements.end()) return checkCurrentIconPressed(false, nullptr);
    getMapObjectInfo(static_cast<int>(selected - mapObjects.begin()));
    checkCurrentIconPressed(true, &(*selected)->mapIcon->object().transform);
}

void mapSystem::drag(vector2 delta) {
    if (!mapViewIn2dActive) {
        if (isTouchPlatform()) orbitDrag += delta;
        return;
    }
    if (!mapCamera || !mainMapCamera) return;
    resetCameraPositionRoutine.stop();
    const transform& cameraTransform = mainMapCamera->object().transform;
    const vector2 movement = mapRender->localPoint(delta) - mapRender->localPoint({});
    mapCamera->transform.move((cameraTransform.up() * movement.y + cameraTransform.right() * movement.x)
            * -(mouseDragMapSpeed * 0.5f * currentOrthographicSize / mapRender->height()));
}

/// They go from button to button, and the map must not run away meanwhile.
static bool arrowKeyIsDown() {
    return keyIsDown(keyCode::UpArrow) || keyIsDown(keyCode::DownArrow) || keyIsDown(keyCode::LeftArrow) || keyIsDown(keyCode::RightArrow);
}

void mapSystem::moveByKeys() {
    if (!playerInput || !mapCamera || !mainMapCamera) return;
    const bool steersMenu = !playerInput->showsGamepadButtons() && arrowKeyIsDown();
    if (steersMenu || playerInput->getPlayerRawMovementAxis() == vector2()) return;
    const vector2 movement = playerInput->getPlayerMovementAxis() * (getDeltaTime() / speedTimeUnit);
    resetCameraPositionRoutine.stop();
    const transform& cameraTransform = mainMapCamera->object().transform;
    if (mapViewIn2dActive)
        mapCamera->transform.move((cameraTransform.up() * movement.y + cameraTransform.right() * movement.x) * keysDragMapSpeed);
    else if (mapSystemPivotTransform)
        mapSystemPivotTransform->moveInOwnAxes((vector3::forward * movement.y + vector3::right * movement.x) * map3dPositionSpeed);
}

void mapSystem::orbit() {
    if (!mapSystemPivotTransform || !mapSystemCameraTransform || !mapCamera) return;
    if (use3dMeshForPlayer && player3dMesh && player) player3dMesh->transform.setPosition(player->transform.position());
    if (mapCamera->transform.parent() != mapSystemCameraTransform) return;  // still on its way: the arm stays upright for it
    vector2 look = std::exchange(orbitDrag, {}) * 0.2f;
    const auto pointer = pauseManager ? pauseManager->mouseCursorControllerManager : nullptr;
    // of two players only one has the mouse
    const bool steersCursor = !playerInput || !playerInput->showsGamepadButtons() || (pointer && pointer->cursorCurrentlyActive);
    if ((movingMap || !steersCursor) && playerInput && !isTouchPlatform())
        look = lookDeltaFor(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), getDeltaTime());
    currentLookAngle = {clamp(currentLookAngle.x + look.x, rangeAngleY.x, rangeAngleY.y),
            clamp(currentLookAngle.y - look.y, rangeAngleX.x, rangeAngleX.y)};
    const float fraction = 1 - std::exp(-map3dRotationSpeed * getDeltaTime());
    mapSystemPivotTransform->setLocalRotation(slerp(mapSystemPivotTransform->localRotation(), rotation::fromEuler(0, currentLookAngle.x, 0),
            fraction));
    mapSystemCameraTransform->setLocalRotation(slerp(mapSystemCameraTransform->localRotation(),
            rotation::fromEuler(currentLookAngle.y, 0, 0), fraction));
}

/// A button brings it closer for as long as it is held, a notch of the wheel as much as a tenth of a second of that.
void mapSystem::zoom() {
    const float notches = static_cast<float>(std::exchange(wheelNotches, 0));
    if (notches != 0) cameraSizeRoutine.stop();  // it is still opening
    if (changingCameraSize) return;
    const float speed = mapViewIn2dActive ? zoomSpeed : zoomSpeed3d, deltaTime = getDeltaTime();
    const float change = ((zoomingOut ? 1.f : 0.f) - (zoomingIn ? 1.f : 0.f)) * deltaTime - notches * 0.1f;
    currentCameraSize = clamp(currentCameraSize + change * speed, minCameraSize(), maxCameraSize());
    float& shownSize = mapViewIn2dActive ? currentOrthographicSize : currentFieldOfView;
    shownSize = lerp(shownSize, currentCameraSize, 1 - std::exp(-speed * deltaTime));
    if (!zoomScrollbar || usingScrollbarZoom || maxZoom <= 0) return;
    isUpdatingZoomBar = true;
    zoomScrollbar->setValue(currentCameraSize / maxZoom);
    isUpdatingZoomBar = false;
}
