// What hands do to an open map: drag it, choose on it, bring it closer, turn a house of blocks.
#include "blocks/lookInput.h"
#include "blocks/pointers.h"
#include "input/playerInputManager.h"
#include "input/touch/mouseCursorController.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/screen.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollBar.h"
#include "ui/menuPause.h"
#include "world/map/mapSystem.h"

/// Speeds are measures of a fiftieth of a second.
static constexpr float measure = 0.02f;

void mapSystem::readHands() {
    if (const auto pointer = pauseManager->mouseCursorControllerManager) pointer->takeLeftStick();         // or the map runs away from whoever goes to a button
    if (mapViewIn2dActive && !resetingCameraPosition) followPlayer();
    const auto fingers = pointers();
    for (const touchRecord& touch : fingers) {
        if (touch.phase == touchPhase::Began && !movingMap) begin(touch);
        else if (!movingMap || touch.fingerId != finger) continue;
        else if (touch.phase == touchPhase::Ended || touch.phase == touchPhase::Canceled) movingMap = false;
        else if (isDragged |= isWayOff(beginTouchPosition, touch.position)) {      // who taps may roll, and keeps what he has chosen
            if (fingers.size() == 1) drag(touch.position - beginTouchPosition);       // two bring it closer
            beginTouchPosition = touch.position;
        }
    }
    moveByKeys();
    if (!mapViewIn2dActive && !resetingCameraPosition) orbit();
    zoom();
}
void mapSystem::begin(const touchRecord& touch) {
    static std::vector<ref<sceneObject>> under;
    elementsAt(touch.position, under);
    const bool isOnList = mapIndexWindow && std::ranges::any_of(under, [&](const auto& its) { return its->transform.isSameOrBelow(&mapIndexWindow->transform); });
    if (isOnList || !mapRender || !contains(under, ref<sceneObject>(&mapRender->object()))) return;
    movingMap = true;
    isDragged = false;
    finger = touch.fingerId;
    beginTouchPosition = touch.position;
    const auto isHit = [](const auto& its) { return its->mapIcon && contains(under, ref<sceneObject>(&its->mapIcon->object())); };
    float least = isTouchPlatform() ? fingertip() / 2 : std::ranges::any_of(mapObjects, isHit) ? 0 : screenSize().y / 60;      // the one covers more than an icon, the other misses it by a hair
    for (const auto& its : mapObjects) {
        if (!its->mapIcon || !its->mapIcon->object().isActiveInScene()) continue;
        const vector3 at = its->mapIcon->position();
        if (const float away = distance({at.x, at.y}, touch.position); away < least) least = away, elementsAt({at.x, at.y}, under);
    }
    const auto depth = [](const auto& its) { return its->mapIcon ? std::ranges::find(under, ref<sceneObject>(&its->mapIcon->object())) : under.end(); };
    const auto chosen = std::ranges::min_element(mapObjects, {}, depth);       // what lies beyond the window waits in a heap at its edge
    if (chosen == mapObjects.end() || depth(*chosen) == under.end()) return checkCurrentIconPressed(false, nullptr);
    getMapObjectInfo(static_cast<int>(chosen - mapObjects.begin()));
    checkCurrentIconPressed(true, &(*chosen)->mapIcon->object().transform);
}
void mapSystem::drag(vector2 moved) {
    if (!mapViewIn2dActive) {
        if (isTouchPlatform()) turnedByFinger += moved;
        return;
    }
    if (!mapCamera || !mainMapCamera) return;
    resetCameraPositionRoutine.stop();
    const transform& lens = mainMapCamera->object().transform;
    const vector2 way = mapRender->pointInside(moved) - mapRender->pointInside({});
    mapCamera->transform.move((lens.up() * way.y + lens.right() * way.x) * -(mouseDragMapSpeed * 0.5f * currentOrthographicSize / mapRender->height()));
}
/// They go from button to button, and the map must not run away meanwhile.
static bool arrowIsDown() { return keyIsDown(keyCode::UpArrow) || keyIsDown(keyCode::DownArrow) || keyIsDown(keyCode::LeftArrow) || keyIsDown(keyCode::RightArrow); }
void mapSystem::moveByKeys() {
    if (!playerInput || !mapCamera || !mainMapCamera) return;
    const bool steersMenu = !playerInput->isPlayedByGamepad() && arrowIsDown();
    if (steersMenu || playerInput->getPlayerRawMovementAxis() == vector2()) return;
    const vector2 way = playerInput->getPlayerMovementAxis() * (getDeltaTime() / measure);
    resetCameraPositionRoutine.stop();
    const transform& lens = mainMapCamera->object().transform;
    if (mapViewIn2dActive) mapCamera->transform.move((lens.up() * way.y + lens.right() * way.x) * keysDragMapSpeed);
    else if (mapSystemPivotTransform) mapSystemPivotTransform->moveInOwnAxes((vector3::forward * way.y + vector3::right * way.x) * map3dPositionSpeed);
}
void mapSystem::orbit() {
    if (!mapSystemPivotTransform || !mapSystemCameraTransform || !mapCamera) return;
    if (use3dMeshForPlayer && player3dMesh && player) player3dMesh->transform.setPosition(player->transform.position());
    if (mapCamera->transform.parent() != mapSystemCameraTransform) return;     // it is on its way there, and finds the arm upright
    vector2 turned = std::exchange(turnedByFinger, {}) * 0.2f;
    const auto pointer = pauseManager ? pauseManager->mouseCursorControllerManager : nullptr;
    const bool hasPointer = !playerInput || !playerInput->isPlayedByGamepad() || (pointer && pointer->cursorCurrentlyActive);      // of two players not both
    if ((movingMap || !hasPointer) && playerInput && !isTouchPlatform()) turned = lookInput(playerInput->getPlayerMouseAxis(), playerInput->getPlayerMouseMotion(), getDeltaTime());
    currentLookAngle = {clamp(currentLookAngle.x + turned.x, rangeAngleY.x, rangeAngleY.y), clamp(currentLookAngle.y - turned.y, rangeAngleX.x, rangeAngleX.y)};
    const float part = 1 - std::exp(-map3dRotationSpeed * getDeltaTime());
    mapSystemPivotTransform->setLocalRotation(slerp(mapSystemPivotTransform->localRotation(), rotation::fromEuler(0, currentLookAngle.x, 0), part));
    mapSystemCameraTransform->setLocalRotation(slerp(mapSystemCameraTransform->localRotation(), rotation::fromEuler(currentLookAngle.y, 0, 0), part));
}
/// A button brings it closer for as long as it is held, a notch of the wheel as much as a tenth of a second of that.
void mapSystem::zoom() {
    const float notches = static_cast<float>(std::exchange(wheelTicks, 0));
    if (notches != 0) cameraSizeRoutine.stop();        // it is still opening
    if (changingCameraSize) return;
    const float speed = mapViewIn2dActive ? zoomSpeed : zoomSpeed3d, time = getDeltaTime();
    const float way = ((zoomingOut ? 1.f : 0.f) - (zoomingIn ? 1.f : 0.f)) * time - notches * 0.1f;
    currentCameraSize = clamp(currentCameraSize + way * speed, lowestZoom(), highestZoom());
    float& applied = mapViewIn2dActive ? currentOrthographicSize : currentFieldOfView;
    applied = lerp(applied, currentCameraSize, 1 - std::exp(-speed * time));
    if (!zoomScrollbar || usingScrollbarZoom || maxZoom <= 0) return;
    showsZoom = true;
    zoomScrollbar->setValue(currentCameraSize / maxZoom);
    showsZoom = false;
}
