// Where a map looks from, and how it is drawn.
#include "blocks/easedMove.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollBar.h"
#include "world/map/mapCreator.h"
#include "world/map/mapSystem.h"

/// Exponential smoothing, the same at any frame rate.
static float smoothingFactor(float speed, float time) { return 1 - std::exp(-speed * time); }

// It goes with the player

vector3 mapSystem::getCameraPosition() const {
    const vector3 playerPosition = player ? player->transform.position() : vector3();
    switch (mapCameraMovementType) {
    case mapCameraMovement::XY: return {playerPosition.x, playerPosition.y, cameraOffset.z};
    case mapCameraMovement::XZ: return {playerPosition.x, playerPosition.y + cameraOffset.y, playerPosition.z};
    case mapCameraMovement::YZ: return {cameraOffset.x, playerPosition.y, playerPosition.z};
    }
    return playerPosition;
}

vector3 mapSystem::headingOnMap(const transform& viewer) {
    const vector3 ahead = viewer.forward(), heading = std::fabs(ahead.y) < 0.95f ? ahead : viewer.up() * -signOf(ahead.y);
    return normalized(vector3{heading.x, 0, heading.z});
}

void mapSystem::trackPlayer() {
    if (!player || !mapCamera) return;
    transform& cameraRig = mapCamera->transform;
    if (!mapOpened)
        cameraRig.setPosition(lerp(cameraRig.position(), getCameraPosition(), smoothingFactor(playerIconMovementSpeed, getDeltaTime())));
    const vector3 ahead = headingOnMap(player->transform);
    const float yaw = std::atan2(ahead.x, ahead.z) * radiansToDegrees;
    const bool turnsWithPlayer = rotateMap && !mapOpened;
    const rotation targetRotation = turnsWithPlayer ? rotation::fromEuler(0, yaw, 0) : rotation();
    cameraRig.setRotation(turnsWithPlayer && smoothRotationMap
                    ? slerp(cameraRig.rotation(), targetRotation, smoothingFactor(rotationSpeed, getDeltaTime()))
                    : targetRotation);
    const float iconAngle = mapCameraMovementType == mapCameraMovement::YZ ? yaw - 90 : -yaw;
    mapCameraRotation = {0, 0, turnsWithPlayer ? cameraRig.eulerAngles().y : iconAngle};
    if (playerMapIcon) playerMapIcon->object().transform.setLocalEulerAngles({0, 0, turnsWithPlayer ? 0 : iconAngle});
}

void mapSystem::setMapOrientation(int mapCameraMovementTypeIndex, ref<transform> mapOrientationTransform) {
    const auto type = static_cast<mapCameraMovement>(mapCameraMovementTypeIndex);
    if (type == mapCameraMovementType || !mapOrientationTransform || !mapCamera) return;
    mapCameraMovementType = type;
    cameraOffset = mapOrientationTransform->position();
    mapCamera->transform.setPosition(getCameraPosition());
    // below `mapCamera`, which may turn with the player
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(mapOrientationTransform->rotation());
    defaultCameraRotation = mainMapCamera ? mainMapCamera->object().transform.localRotation() : defaultCameraRotation;
}

void mapSystem::centerOnPlayer() {
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(defaultCameraRotation);
    if (mapViewIn2dActive) mapCamera->transform.setPosition(getCameraPosition());
    else if (mapSystemPivotTransform && player) mapSystemPivotTransform->setPosition(player->transform.position());
}

void mapSystem::recenterCameraPosition() {
    if (mapOpened && currentBuildingIndex != previousBuildingIndex) changeBuildingBy(previousBuildingIndex - currentBuildingIndex);
    else if (mapOpened) updateCurrentBuilding(currentBuildingIndex);
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(defaultCameraRotation);  // a house's own view may have turned it
    resetCameraPositionRoutine = glideToPlayer();
}

routine mapSystem::glideToPlayer() {
    const vector3 target = mapViewIn2dActive ? getCameraPosition() : player->transform.position();
    const ref<transform> movedTransform =
            mapViewIn2dActive || !mapSystemPivotTransform ? ref<transform>(&mapCamera->transform) : mapSystemPivotTransform;
    for (easedMove ease = easedMove::atSpeed(1, recenterCameraSpeed); movedTransform && !ease.isOver();) {
        co_await nextFrame();
        movedTransform->setPosition(lerp(movedTransform->position(), target, ease.nextLerpFactor(getDeltaTime())));
    }
}

// Zoom

static float aspectOf(const ref<uiRect>& picture) { return picture && picture->height() > 0 ? picture->width() / picture->height() : 1; }

matrix4 mapSystem::orthographic(float halfHeight) const {
    const float halfWidth = halfHeight * aspectOf(mapRender);
    return matrix4::orthographic(-halfWidth, halfWidth, -halfHeight, halfHeight, near, far);
}

matrix4 mapSystem::perspective(float degrees) const { return matrix4::perspective(degrees, aspectOf(mapRender), near, far); }

void mapSystem::setZoomByScrollBar(ref<uiScrollBar> mainZoomScrollbar) {
    if (mainZoomScrollbar && !isUpdatingZoomBar)
        currentCameraSize = clamp(mainZoomScrollbar->value() * maxZoom, minCameraSize(), maxCameraSize());
}

routine mapSystem::setCameraSizeRoutine(float value) {
    const scopedFlag changes(changingCameraSize, cameraSizeRoutine);
    float& shownSize = mapViewIn2dActive ? currentOrthographicSize : currentFieldOfView;
    currentCameraSize = value;
    if (miniMapWindowEnabledInGame)
        for (easedMove ease(1); !ease.isOver();) {
            co_await nextFrame();
            shownSize = lerp(shownSize, value, ease.nextLerpFactor(getDeltaTime()));
        }
    shownSize = value;
}

// From above and from the side

void mapSystem::set2dOr3ddMapView(bool is2d) {
    if (!map3dEnabled || is2d == mapViewIn2dActive || !mapSystemPivotTransform || !mapSystemCameraTransform) return;
    cameraSizeRoutine.stop();
    resetCameraPositionRoutine.stop();
    if (!blendedProjection)
        blendedProjection =
                std::make_shared<matrix4>(mapViewIn2dActive ? orthographic(currentOrthographicSize) : perspective(currentFieldOfView));
    viewTo3dHasBeenActive = true;
    mapViewIn2dActive = is2d;
    if (is2d) {
        currentCameraSize = currentOrthographicSize = zoomWhenOpen;
        resetCameraPivotRotation({}, {}, true);
        updateCurrentFloorNumber();
    } else {
        currentCameraSize = currentFieldOfView = zoomWhenOpen3d;
        BlendToMatrix(perspective(zoomWhenOpen3d), maxTimeBetweenTransition);
    }
    if (!is2d && mapCreatorManager && player)
        if (const int playerRoom = mapCreatorManager->partIndexAt(currentBuildingIndex, currentFloorIndex, player->transform.position());
                playerRoom >= 0)
            currentMapPartIndex = playerRoom;
    setPlayerRoomColored(!is2d);
    enableOrDisableAllFloorsFoundMapIcon(!is2d);
    if (use3dMeshForPlayer && player3dMesh) player3dMesh->setActive(!is2d);
}

/// The room where the player is, even if he looks at another building meanwhile.
void mapSystem::setPlayerRoomColored(bool state) {
    if (!setColorOnCurrent3dMapPart || !mapCreatorManager) return;
    if (state) coloredRoom = {currentBuildingIndex, currentFloorIndex, currentMapPartIndex};
    mapCreatorManager->set3dMapPartMeshColor(colorOnCurrent3dMapPart, !state, coloredRoom[0], coloredRoom[1], coloredRoom[2]);
}

void mapSystem::setQuick2dMap() {
    blendedProjection = nullptr;
    if (!mapViewIn2dActive) {
        setPlayerRoomColored(false);
        enableOrDisableAllFloorsFoundMapIcon(false);
        if (use3dMeshForPlayer && player3dMesh) player3dMesh->setActive(false);
    }
    mapViewIn2dActive = true;
    resetMapCamera3dValues();
}

void mapSystem::resetMapCamera3dValues() {
    currentLookAngle = {};
    if (!mapSystemPivotTransform || !mapSystemCameraTransform || !mapCamera) return;
    if (mapCamera->transform.parent() == mapSystemCameraTransform) {
        mapCamera->transform.setParent(mapSystemPivotTransform->parent());  // so that it lives as long as these
        mapCamera->transform.setRotation({});
    }
    mapSystemPivotTransform->setLocalRotation({});
    mapSystemCameraTransform->setLocalRotation({});
}

void mapSystem::BlendToMatrix(const matrix4& targetMatrix, float duration) {
    if (!blendedProjection) blendedProjection = std::make_shared<matrix4>(mainMapCamera->projection());
    cameraProjectionChangeRoutine = blendProjection(*blendedProjection, targetMatrix, duration);
}

routine mapSystem::blendProjection(matrix4 from, matrix4 to, float duration) {
    const scopedFlag changes(changingCameraSize, cameraProjectionChangeRoutine);
    for (float time = 0; time < duration;) {
        co_await nextFrame();
        time += getDeltaTime() * transtionTo3dSpeed;
        *blendedProjection = MatrixLerp(from, to, time);
    }
    blendedProjection = nullptr;
    if (!mapViewIn2dActive) beginOrbit();
}

/// From here on it turns about the point that it looked down on.
void mapSystem::beginOrbit() {
    mapSystemPivotTransform->setPosition(mapCamera->transform.position() - vector3(0, cameraOffset.y, 0));
    mapCamera->transform.setParent(mapSystemCameraTransform);
    resetCameraPivotRotation({0, inital3dCameraRotation.y, 0}, {inital3dCameraRotation.x, 0, 0}, false);
}

void mapSystem::resetCameraPivotRotation(vector3 pivotEulerRotation, vector3 cameraEulerRotation, bool resetCameraValues) {
    if (!mapSystemPivotTransform || !mapSystemCameraTransform) return;
    currentLookAngle = {pivotEulerRotation.y, cameraEulerRotation.x};
    cameraPivotResetRotationRoutine =
            rotatePivot(rotation::fromEuler(pivotEulerRotation), rotation::fromEuler(cameraEulerRotation), resetCameraValues);
}

routine mapSystem::rotatePivot(rotation pivotRotation, rotation cameraRotation, bool leaves3dView) {
    const scopedFlag turning(resetingCameraPosition, cameraPivotResetRotationRoutine);
    easedMove ease = easedMove::atSpeed(1, reset3dCameraSpeed);
    for (float time = 0; time < 0.5f || !ease.isOver();) {
        co_await nextFrame();
        time += getDeltaTime();
        const float lerpFactor = ease.nextLerpFactor(getDeltaTime());
        mapSystemPivotTransform->setLocalRotation(slerp(mapSystemPivotTransform->localRotation(), pivotRotation, lerpFactor));
        mapSystemCameraTransform->setLocalRotation(slerp(mapSystemCameraTransform->localRotation(), cameraRotation, lerpFactor));
    }
    if (leaves3dView) resetMapCamera3dValues();
    if (mapViewIn2dActive) BlendToMatrix(orthographic(zoomWhenOpen), maxTimeBetweenTransition);
}

/// The plan lies in the scene, seen by maps alone.
void mapSystem::draw() {
    if (!mainMapCamera || !mapRender || !mapCreatorManager) return;
    const ref<canvas> parentCanvas = mapRender->canvas();
    const float scale = parentCanvas ? parentCanvas->scale() : 1;
    const int width = std::max(static_cast<int>(mapRender->width() * scale), 1),
              height = std::max(static_cast<int>(mapRender->height() * scale), 1);
    if (!renderTarget) renderTarget = asset::make<texture>("map");
    if (renderTarget->width() == 0 || (!moveMapRoutine.running() && (renderTarget->width() != width || renderTarget->height() != height)))
        renderTarget->makeRenderTarget(width, height);
    if (const auto image = mapRender->object().get<uiRawImage>(); image && !(image->texture() == renderTarget))
        image->setTexture(renderTarget);
    mainMapCamera->target = renderTarget;
    mainMapCamera->setProjection(blendedProjection ? *blendedProjection
                    : mapViewIn2dActive            ? orthographic(currentOrthographicSize)
                                                   : perspective(currentFieldOfView));
    mapCreatorManager->showPlanFor(*this);
    mainMapCamera->drawNow();
}
