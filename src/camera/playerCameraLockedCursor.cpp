// On a fixed view one aims with a cursor on the screen.
#include "blocks/pointerTouches.h"
#include "blocks/screenPoint.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "weapons/manager/playerWeaponsManager.h"

// Turns a cursor on the screen into a point in the world to aim at. setManualAimState takes the
// cursor from the weapons or lets it go; aimWithCursor then moves it, keeps it inside the player's
// part of the screen and leaves what the ray under it hits in pointTargetPosition. getIconPosition
// goes from the world to the canvas, cursorScreenPosition from the canvas to screen pixels, and
// rays are cast from the latter. currentLockedCameraCursor is shared by them all, and
// aimWithCursor needs it to be set.
void playerCamera::setManualAimState(bool state) {
    setCurrentLockedCameraCursor(state && weaponsManager ? weaponsManager->cursorRectTransform : nullptr);
    setMaxDistanceToCameraCenter(true, 100);
    if (state && !isCameraTypeFree()) setLookAtTargetOnLockedCameraState();
    setLookAtTargetState(state, nullptr);
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(state);
}

// Letting go of the cursor first puts it back to the middle of its canvas, so the next aim does
// not begin where the last one ended. Exchanging one cursor for another leaves the old one where
// it is.
void playerCamera::setCurrentLockedCameraCursor(ref<uiRect> currentCursor) {
    if (!currentCursor && currentLockedCameraCursor) currentLockedCameraCursor->setAnchoredPosition({});
    currentLockedCameraCursor = currentCursor;
}

// Between the screen, the player's part of it, and the cursor's canvas

vector2 playerCamera::getIconPosition(vector3 worldPosition) const {
    // The result is in units of the current cursor's canvas, which is why placeCursorOver can use
    // it directly as an anchored position.
    return screenPoint(worldPosition, mainCamera, currentLockedCameraCursor ? currentLockedCameraCursor->canvas() : nullptr).canvasPosition;
}

void playerCamera::internals::placeCursorOver(vector3 point) {
    if (rig.currentLockedCameraCursor) rig.currentLockedCameraCursor->setAnchoredPosition(rig.getIconPosition(point));
}

vector2 playerCamera::internals::cursorScreenPosition() const {
    const auto canvas = rig.currentLockedCameraCursor ? rig.currentLockedCameraCursor->canvas() : nullptr;
    if (!canvas || !rig.mainCamera) return {};
    const vector2 position = rig.currentLockedCameraCursor->anchoredPosition(), canvasSize = canvas->size();
    const camera::viewportRect viewport = rig.mainCamera->viewport;
    // Anchored positions count from the middle of the canvas, hence the half: 480 on a canvas 1920
    // wide is 0.75 of the way across.
    const vector2 canvasFraction{position.x / canvasSize.x + 0.5f, position.y / canvasSize.y + 0.5f},
            viewSize = rig.mainCamera->pixelSize();
    // The camera's pixels cover just its viewport, so dividing by the viewport's share gives the
    // whole screen: 960 pixels at a width of 0.5 make 1920.
    const vector2 screenExtent{viewSize.x / viewport.width, viewSize.y / viewport.height};
    // Such a canvas fills the viewport alone. In the right half of that screen, 0.75 lands at 960
    // + 720 = 1680; on a canvas over the whole screen it would be 1440.
    if (canvas->isDrawnByCamera())
        return {viewport.x * screenExtent.x + canvasFraction.x * viewSize.x, viewport.y * screenExtent.y + canvasFraction.y * viewSize.y};
    return {canvasFraction.x * screenExtent.x, canvasFraction.y * screenExtent.y};
}

ray playerCamera::getCameraRaycastDirection() const {
    // Without a cursor, or on a free camera, the ray goes straight ahead from the camera instead.
    if (!isCameraTypeFree() && currentLockedCameraCursor) return mainCamera->screenRay(inner->cursorScreenPosition());
    return {mainCameraTransform->position(), mainCameraTransform->forward()};
}

vector2 playerCamera::internals::aimDelta() const { return rig.lookingAtFixedTarget ? vector2() : fixedViewLookDelta(); }

/// For fixed views that are neither side views nor top-down views: aims at whatever lies under the cursor.
void playerCamera::internals::aimWithCursor(vector2 lookDelta) {
    uiRect& cursor = *rig.currentLockedCameraCursor;
    if (rig.playerNavMeshEnabled) {
        if (rig.isControllable())
            for (const touchRecord& finger : pointerTouches())
                if (!isTouchPlatform() || finger.phase == touchPhase::Began) cursor.setPosition({finger.position.x, finger.position.y, 0});
    } else {
        // The first call after setLookDirection was cleared places the cursor before the input
        // moves it.
        if (!std::exchange(setLookDirection, true)) placeAimAhead();
        const auto canvas = cursor.canvas();
        constexpr float pixelsPerMetre = 100;  // for each metre by which the other views move their aim
        const float speed = rig.currentLockedCameraAxisInfo->moveCameraCursorSpeed * pixelsPerMetre / (canvas ? canvas->scale() : 1);
        cursor.setAnchoredPosition(cursor.anchoredPosition() + lookDelta * speed);
    }
    if (const auto canvas = cursor.canvas()) {  // it stays in the player's part of the screen, whole
        // A canvas drawn by the camera already ends at the viewport, so cutting it down again
        // would shrink the range twice.
        const camera::viewportRect viewport = canvas->isDrawnByCamera() ? camera::viewportRect() : rig.mainCamera->viewport;
        const vector2 canvasSize = canvas->size(), cursorSize = cursor.actualSize(), position = cursor.anchoredPosition();
        // Turns a share of the canvas into coordinates from its middle. The right half of 1920
        // with a margin of 40 allows 40 to 920.
        const auto clampInside = [](float coordinate, float from, float extent, float fullSize, float margin) {
            return clamp(coordinate, (from - 0.5f) * fullSize + margin, (from + extent - 0.5f) * fullSize - margin);
        };
        cursor.setAnchoredPosition({clampInside(position.x, viewport.x, viewport.width, canvasSize.x, cursorSize.x),
                clampInside(position.y, viewport.y, viewport.height, canvasSize.y, cursorSize.y)});
    }
    // Cast after the clamp, so that the aim agrees with where the cursor is finally drawn.
    const ray cursorRay = rig.mainCamera->screenRay(cursorScreenPosition());
    rayHit hit;
    const bool hasHit = findSolid(cursorRay.origin, cursorRay.direction, hit, endless, rig.layerToLook, {rig.character()});
    // A miss keeps the last point, so the aim does not jump when the cursor crosses the sky.
    if (hasHit) rig.pointTargetPosition = hit.point;
    // Logs once when a run of misses begins, not on each call during it.
    if (!std::exchange(aimsAtNothing, !hasHit) && !hasHit) logInformation("look at screen point in work position", &rig);
}

/// The cursor begins where the character looks.
void playerCamera::internals::placeAimAhead() {
    if (!rig.targetToFollow) return;
    const transform& body = *rig.targetToFollow;
    // The camera faces the same way as the character before the point is projected, and the stored
    // look angle is cleared to match.
    rig.playerCameraTransform->setRotation(body.rotation());
    rig.pivotCameraTransform->setLocalRotation({});
    rig.lookAngle = {};
    if (rig.targetToLook) return;
    rayHit hit;
    // The ray starts one unit above the character's origin. A hit off the screen is no use for a
    // cursor, so a point three units ahead stands in for it.
    const bool hasHit = findSolid(body.position() + body.up(), body.forward(), hit, endless, rig.layerToLook, {rig.character()})
            && screenPoint(hit.point, rig.mainCamera, nullptr).isOnScreen;
    placeCursorOver(hasHit ? hit.point : body.position() + body.forward() * 3);
}
