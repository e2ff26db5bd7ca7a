// On a fixed view one aims with a cursor on the screen.
#include "blocks/pointerTouches.h"
#include "blocks/screenPoint.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::setManualAimState(bool state) {
    setCurrentLockedCameraCursor(state && weaponsManager ? weaponsManager->cursorRectTransform : nullptr);
    setMaxDistanceToCameraCenter(true, 100);
    if (state && !isCameraTypeFree()) setLookAtTargetOnLockedCameraState();
    setLookAtTargetState(state, nullptr);
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(state);
}
void playerCamera::setCurrentLockedCameraCursor(ref<uiRect> currentCursor) {
    if (!currentCursor && currentLockedCameraCursor) currentLockedCameraCursor->setAnchoredPosition({});
    currentLockedCameraCursor = currentCursor;
}

// Between the screen, the player's part of it, and the cursor's canvas

vector2 playerCamera::getIconPosition(vector3 worldPosition) const {
    return screenPoint(worldPosition, mainCamera, currentLockedCameraCursor ? currentLockedCameraCursor->canvas() : nullptr).canvasPosition;
}
void playerCamera::inside::placeCursor(vector3 point) { if (rig.currentLockedCameraCursor) rig.currentLockedCameraCursor->setAnchoredPosition(rig.getIconPosition(point)); }
vector2 playerCamera::inside::cursorScreenPosition() const {
    const auto sheet = rig.currentLockedCameraCursor ? rig.currentLockedCameraCursor->canvas() : nullptr;
    if (!sheet || !rig.mainCamera) return {};
    const vector2 place = rig.currentLockedCameraCursor->anchoredPosition(), size = sheet->size();
    const camera::part part = rig.mainCamera->viewport;
    const vector2 share{place.x / size.x + 0.5f, place.y / size.y + 0.5f}, whole = rig.mainCamera->pixelSize();
    const vector2 screen{whole.x / part.width, whole.y / part.height};
    if (sheet->isDrawnByCamera()) return {part.x * screen.x + share.x * whole.x, part.y * screen.y + share.y * whole.y};
    return {share.x * screen.x, share.y * screen.y};
}
ray playerCamera::getCameraRaycastDirection() const {
    if (!isCameraTypeFree() && currentLockedCameraCursor) return mainCamera->screenRay(inner->cursorScreenPosition());
    return {mainCameraTransform->position(), mainCameraTransform->forward()};
}

vector2 playerCamera::inside::aimInput() const { return rig.lookingAtFixedTarget ? vector2() : fixedViewLookDelta(); }
/// Neither from the side nor from above: whatever lies under the cursor is aimed at.
void playerCamera::inside::aimAtCursor(vector2 lookDelta) {
    uiRect& cursor = *rig.currentLockedCameraCursor;
    if (rig.playerNavMeshEnabled) {
        if (rig.isUsable()) for (const touchRecord& finger : pointerTouches())
            if (!isTouchPlatform() || finger.phase == touchPhase::Began) cursor.setPosition({finger.position.x, finger.position.y, 0});
    } else {
        if (!std::exchange(setLookDirection, true)) startAimAtCursor();
        const auto sheet = cursor.canvas();
        constexpr float pixels = 100;                   // for each metre by which the other views move their aim
        const float speed = rig.currentLockedCameraAxisInfo->moveCameraCursorSpeed * pixels / (sheet ? sheet->scale() : 1);
        cursor.setAnchoredPosition(cursor.anchoredPosition() + lookDelta * speed);
    }
    if (const auto sheet = cursor.canvas()) {           // it stays in the player's part of the screen, whole
        const camera::part part = sheet->isDrawnByCamera() ? camera::part() : rig.mainCamera->viewport;
        const vector2 size = sheet->size(), own = cursor.actualSize(), place = cursor.anchoredPosition();
        const auto clampInside = [](float at, float from, float share, float whole, float margin) { return clamp(at, (from - 0.5f) * whole + margin, (from + share - 0.5f) * whole - margin); };
        cursor.setAnchoredPosition({clampInside(place.x, part.x, part.width, size.x, own.x), clampInside(place.y, part.y, part.height, size.y, own.y)});
    }
    const ray look = rig.mainCamera->screenRay(cursorScreenPosition());
    rayHit hit;
    const bool hits = findSolid(look.origin, look.direction, hit, endless, rig.layerToLook, {rig.character()});
    if (hits) rig.pointTargetPosition = hit.point;
    if (!std::exchange(aimsAtNothing, !hits) && !hits) logInformation("look at screen point in work position", &rig);
}
/// The cursor begins where the character looks.
void playerCamera::inside::startAimAtCursor() {
    if (!rig.targetToFollow) return;
    const transform& body = *rig.targetToFollow;
    rig.playerCameraTransform->setRotation(body.rotation());
    rig.pivotCameraTransform->setLocalRotation({});
    rig.lookAngle = {};
    if (rig.targetToLook) return;
    rayHit hit;
    const bool hits = findSolid(body.position() + body.up(), body.forward(), hit, endless, rig.layerToLook, {rig.character()}) && screenPoint(hit.point, rig.mainCamera, nullptr).isOnScreen;
    placeCursor(hits ? hit.point : body.position() + body.forward() * 3);
}
