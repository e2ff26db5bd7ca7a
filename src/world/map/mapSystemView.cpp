// Where a map looks from, and how it is drawn.
#include "blocks/glide.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollBar.h"
#include "world/map/mapCreator.h"
#include "world/map/mapSystem.h"

/// The share of a way that goes on at so much a second, at any frame rate.
static float share(float speed, float time) { return 1 - std::exp(-speed * time); }

// It goes with the player

vector3 mapSystem::getCameraPosition() const {
    const vector3 here = player ? player->transform.position() : vector3();
    switch (mapCameraMovementType) {
        case mapCameraMovement::XY: return {here.x, here.y, cameraOffset.z};
        case mapCameraMovement::XZ: return {here.x, here.y + cameraOffset.y, here.z};
        case mapCameraMovement::YZ: return {cameraOffset.x, here.y, here.z};
    }
    return here;
}
vector3 mapSystem::aheadOnPlan(const transform& who) {
    const vector3 ahead = who.forward(), seen = std::fabs(ahead.y) < 0.95f ? ahead : who.up() * -signOf(ahead.y);
    return normalized(vector3{seen.x, 0, seen.z});
}
void mapSystem::followPlayer() {
    if (!player || !mapCamera) return;
    transform& carrier = mapCamera->transform;
    if (!mapOpened) carrier.setPosition(lerp(carrier.position(), getCameraPosition(), share(playerIconMovementSpeed, getDeltaTime())));
    const vector3 ahead = aheadOnPlan(player->transform);
    const float yaw = std::atan2(ahead.x, ahead.z) * radiansToDegrees;
    const bool turns = rotateMap && !mapOpened;
    const rotation turned = turns ? rotation::fromEuler(0, yaw, 0) : rotation();
    carrier.setRotation(turns && smoothRotationMap ? slerp(carrier.rotation(), turned, share(rotationSpeed, getDeltaTime())) : turned);
    const float turnOfIcon = mapCameraMovementType == mapCameraMovement::YZ ? yaw - 90 : -yaw;
    mapCameraRotation = {0, 0, turns ? carrier.eulerAngles().y : turnOfIcon};
    if (playerMapIcon) playerMapIcon->object().transform.setLocalEulerAngles({0, 0, turns ? 0 : turnOfIcon});
}
void mapSystem::setMapOrientation(int mapCameraMovementTypeIndex, ref<transform> mapOrientationTransform) {
    const auto type = static_cast<mapCameraMovement>(mapCameraMovementTypeIndex);
    if (type == mapCameraMovementType || !mapOrientationTransform || !mapCamera) return;
    mapCameraMovementType = type;
    cameraOffset = mapOrientationTransform->position();
    mapCamera->transform.setPosition(getCameraPosition());
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(mapOrientationTransform->rotation());       // below a carrier that may turn with the player
    lensAtFirst = mainMapCamera ? mainMapCamera->object().transform.localRotation() : lensAtFirst;
}
void mapSystem::lookAtPlayer() {
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(lensAtFirst);
    if (mapViewIn2dActive) mapCamera->transform.setPosition(getCameraPosition());
    else if (mapSystemPivotTransform && player) mapSystemPivotTransform->setPosition(player->transform.position());
}
void mapSystem::recenterCameraPosition() {
    if (mapOpened && currentBuildingIndex != previousBuildingIndex) leafBuildings(previousBuildingIndex - currentBuildingIndex);
    else if (mapOpened) updateCurrentBuilding(currentBuildingIndex);
    if (mainMapCamera) mainMapCamera->object().transform.setLocalRotation(lensAtFirst);            // a house's own view may have turned it
    resetCameraPositionRoutine = recenter();
}
routine mapSystem::recenter() {
    const vector3 to = player->transform.position() + (mapViewIn2dActive ? vector3(0, cameraOffset.y, 0) : vector3());
    const ref<transform> who = mapViewIn2dActive || !mapSystemPivotTransform ? ref<transform>(&mapCamera->transform) : mapSystemPivotTransform;
    for (glide way = glide::atSpeed(1, recenterCameraSpeed); who && !way.isOver();) {
        co_await nextFrame();
        who->setPosition(lerp(who->position(), to, way.share(getDeltaTime())));
    }
}

// How much it sees

static float aspectOf(const ref<uiRect>& picture) { return picture && picture->height() > 0 ? picture->width() / picture->height() : 1; }
matrix4 mapSystem::orthographic(float size) const {
    const float wide = size * aspectOf(mapRender);
    return matrix4::orthographic(-wide, wide, -size, size, near, far);
}
matrix4 mapSystem::perspective(float degrees) const { return matrix4::perspective(degrees, aspectOf(mapRender), near, far); }
void mapSystem::setZoomByScrollBar(ref<uiScrollBar> mainZoomScrollbar) {
    if (mainZoomScrollbar && !showsZoom) currentCameraSize = clamp(mainZoomScrollbar->value() * maxZoom, lowestZoom(), highestZoom());
}
routine mapSystem::setCameraSizeRoutine(float value) {
    const whileRunning changes(changingCameraSize, cameraSizeRoutine);
    float& applied = mapViewIn2dActive ? currentOrthographicSize : currentFieldOfView;
    currentCameraSize = value;
    if (miniMapWindowEnabledInGame) for (glide way(1); !way.isOver();) {
        co_await nextFrame();
        applied = lerp(applied, value, way.share(getDeltaTime()));
    }
    applied = value;
}

// From above and from the side

void mapSystem::set2dOr3ddMapView(bool state) {
    if (!map3dEnabled || state == mapViewIn2dActive || !mapSystemPivotTransform || !mapSystemCameraTransform) return;
    cameraSizeRoutine.stop();
    resetCameraPositionRoutine.stop();
    if (!blended) blended = std::make_shared<matrix4>(mapViewIn2dActive ? orthographic(currentOrthographicSize) : perspective(currentFieldOfView));
    viewTo3dHasBeenActive = true;
    mapViewIn2dActive = state;
    if (state) {
        currentCameraSize = currentOrthographicSize = zoomWhenOpen;
        resetCameraPivotRotation({}, {}, true);
        updateCurrentFloorNumber();
    } else {
        currentCameraSize = currentFieldOfView = zoomWhenOpen3d;
        BlendToMatrix(perspective(zoomWhenOpen3d), maxTimeBetweenTransition);
    }
    if (!state && mapCreatorManager && player)
        if (const int here = mapCreatorManager->partAt(currentBuildingIndex, currentFloorIndex, player->transform.position()); here >= 0) currentMapPartIndex = here;
    colorRoom(!state);
    enableOrDisableAllFloorsFoundMapIcon(!state);
    if (use3dMeshForPlayer && player3dMesh) player3dMesh->setActive(!state);
}
/// Where he is. He may leaf through other houses meanwhile.
void mapSystem::colorRoom(bool state) {
    if (!setColorOnCurrent3dMapPart || !mapCreatorManager) return;
    if (state) coloredRoom = {currentBuildingIndex, currentFloorIndex, currentMapPartIndex};
    mapCreatorManager->set3dMapPartMeshColor(colorOnCurrent3dMapPart, !state, coloredRoom[0], coloredRoom[1], coloredRoom[2]);
}
void mapSystem::setQuick2dMap() {
    blended = nullptr;
    if (!mapViewIn2dActive) {
        colorRoom(false);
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
        mapCamera->transform.setParent(mapSystemPivotTransform->parent());             // it outlives neither more nor less than these
        mapCamera->transform.setRotation({});
    }
    mapSystemPivotTransform->setLocalRotation({});
    mapSystemCameraTransform->setLocalRotation({});
}
void mapSystem::BlendToMatrix(const matrix4& targetMatrix, float duration) {
    if (!blended) blended = std::make_shared<matrix4>(mainMapCamera->projection());
    cameraProjectionChangeRoutine = blend(*blended, targetMatrix, duration);
}
routine mapSystem::blend(matrix4 from, matrix4 to, float duration) {
    const whileRunning changes(changingCameraSize, cameraProjectionChangeRoutine);
    for (float time = 0; time < duration;) {
        co_await nextFrame();
        time += getDeltaTime() * transtionTo3dSpeed;
        *blended = MatrixLerp(from, to, time);
    }
    blended = nullptr;
    if (!mapViewIn2dActive) arriveIn3d();
}
/// From here on it turns about the point that it looked down on.
void mapSystem::arriveIn3d() {
    mapSystemPivotTransform->setPosition(mapCamera->transform.position() - vector3(0, cameraOffset.y, 0));
    mapCamera->transform.setParent(mapSystemCameraTransform);
    resetCameraPivotRotation({0, inital3dCameraRotation.y, 0}, {inital3dCameraRotation.x, 0, 0}, false);
}
void mapSystem::resetCameraPivotRotation(vector3 pivotEulerRotation, vector3 cameraEulerRotation, bool resetCameraValues) {
    if (!mapSystemPivotTransform || !mapSystemCameraTransform) return;
    currentLookAngle = {pivotEulerRotation.y, cameraEulerRotation.x};
    cameraPivotResetRotationRoutine = turnPivot(rotation::fromEuler(pivotEulerRotation), rotation::fromEuler(cameraEulerRotation), resetCameraValues);
}
routine mapSystem::turnPivot(rotation pivot, rotation arm, bool resets) {
    const whileRunning turning(resetingCameraPosition, cameraPivotResetRotationRoutine);
    glide way = glide::atSpeed(1, reset3dCameraSpeed);
    for (float time = 0; time < 0.5f || !way.isOver();) {
        co_await nextFrame();
        time += getDeltaTime();
        const float part = way.share(getDeltaTime());
        mapSystemPivotTransform->setLocalRotation(slerp(mapSystemPivotTransform->localRotation(), pivot, part));
        mapSystemCameraTransform->setLocalRotation(slerp(mapSystemCameraTransform->localRotation(), arm, part));
    }
    if (resets) resetMapCamera3dValues();
    if (mapViewIn2dActive) BlendToMatrix(orthographic(zoomWhenOpen), maxTimeBetweenTransition);
}

/// The plan lies in the scene, seen by maps alone.
void mapSystem::draw() {
    if (!mainMapCamera || !mapRender || !mapCreatorManager) return;
    const ref<canvas> sheet = mapRender->canvas();
    const float scale = sheet ? sheet->scale() : 1;
    const int width = std::max(static_cast<int>(mapRender->width() * scale), 1), height = std::max(static_cast<int>(mapRender->height() * scale), 1);
    if (!picture) picture = asset::make<texture>("map");
    if (picture->width() == 0 || (!moveMapRoutine.running() && (picture->width() != width || picture->height() != height))) picture->makeTarget(width, height);
    if (const auto shown = mapRender->object().get<uiRawImage>(); shown && !(shown->texture() == picture)) shown->setTexture(picture);
    mainMapCamera->target = picture;
    mainMapCamera->setProjection(blended ? *blended : mapViewIn2dActive ? orthographic(currentOrthographicSize) : perspective(currentFieldOfView));
    mapCreatorManager->showFor(*this);
    mainMapCamera->drawNow();
}
